import { Service, computed, signal } from '@angular/core';

import { ChannelContext, ChannelPanel, ContextMessageTarget, MainViewLink } from './channel-context';

/** The context of a conversation inside another screen, which provides it and says what is shown. */
@Service({ autoProvided: false })
export class InMemoryChannelContext extends ChannelContext {
  override readonly isPrimary = false;

  private readonly shownChannelId = signal<string | undefined>(undefined);
  private readonly shownThreadId = signal<string | undefined>(undefined);
  private readonly panel = signal<ChannelPanel | null>(null);
  private readonly creatingThread = signal<{ channelId: string; messageId: string } | undefined>(undefined);
  /** The panel to which the way back from the thread leads. */
  private readonly threadOriginPanel = signal<ChannelPanel | null>(null);
  private readonly target = signal<ContextMessageTarget | undefined>(undefined);
  private readonly link = signal<MainViewLink | undefined>(undefined);

  override readonly channelId = this.shownChannelId.asReadonly();
  override readonly threadId = this.shownThreadId.asReadonly();
  override readonly activePanel = this.panel.asReadonly();
  override readonly messageTarget = this.target.asReadonly();
  override readonly mainViewLink = this.link.asReadonly();
  override readonly parentChannelId = computed(() => this.creatingThread()?.channelId);
  override readonly messageId = computed(() => this.creatingThread()?.messageId);
  override readonly isCreatingThread = computed(() => this.creatingThread() !== undefined);
  override readonly isChannelMode = computed(() => !this.threadId() && !this.isCreatingThread());
  override readonly threadBackTarget = computed(() =>
    this.threadOriginPanel() === 'threads' ? 'Threads' : 'Channel',
  );

  /** Set by the screen around the view. */
  onClose: (() => void) | undefined;

  setChannel(chatId: string | undefined): void {
    this.shownChannelId.set(chatId);
    this.target.set(undefined);
    this.closeSidebar();
  }

  setMessageTarget(target: ContextMessageTarget | undefined): void {
    this.target.set(target);
  }

  setMainViewLink(link: MainViewLink | undefined): void {
    this.link.set(link);
  }

  override close(): void {
    this.onClose?.();
  }

  override openPanel(panel: ChannelPanel): void {
    this.show({ panel });
  }

  override closePanel(): void {
    this.panel.set(null);
  }

  override closeSidebar(): void {
    this.show({});
  }

  override async openThread(threadId: string): Promise<void> {
    const origin = this.panel();
    this.show({ threadId });
    this.threadOriginPanel.set(origin);
  }

  override createThread(channelId: string, messageId: string): void {
    const origin = this.panel();
    this.show({ creatingThread: { channelId, messageId } });
    this.threadOriginPanel.set(origin);
  }

  override closeThread(): void {
    this.show({ panel: this.panel() });
  }

  override backFromThread(): void {
    this.show({ panel: this.threadOriginPanel() });
  }

  override goToChannel(chatId: string): void {
    this.setChannel(chatId);
  }

  /** Shows a panel, a thread or the start of a thread; the others close. */
  private show({
    panel = null,
    threadId,
    creatingThread,
  }: {
    panel?: ChannelPanel | null;
    threadId?: string;
    creatingThread?: { channelId: string; messageId: string };
  }): void {
    this.panel.set(panel);
    this.shownThreadId.set(threadId);
    this.creatingThread.set(creatingThread);
    this.threadOriginPanel.set(null);
  }
}
