import { Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { RightPanel } from '@client/core/shell-state/right-panel';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { HalvioFacade } from '../store/halvio-facade';

const CHANNEL_KEY = 'split-channel-id';
const OWNER_KEY = 'split-channel-owner';

const stored = (key: string) => BrowserStorageService.getLocalStorageItem(key) || undefined;

/** The second chat, which the panel at the right shows. */
@Service()
export class SplitChannelFacade {
  private readonly auth = inject(AuthFacade);
  private readonly store = inject(HalvioFacade);
  private readonly panel = new RightPanel('split-channel', 'split-channel-visible', () =>
    this.shownThreadId.set(undefined),
  );
  /** The person and the org that a choice holds for: the browser may be used by somebody else tomorrow. */
  private readonly owner = computed(() => `${this.auth.currentOrgId()} ${this.auth.currentUserId()}`);
  private readonly choice = signal({ chatId: stored(CHANNEL_KEY), owner: stored(OWNER_KEY) });
  private readonly shownThreadId = signal<string | undefined>(undefined);

  readonly channelId = computed(() => {
    const { chatId, owner } = this.choice();
    return owner === this.owner() ? chatId : undefined;
  });
  readonly threadId = this.shownThreadId.asReadonly();
  /** After a reload the panel comes with the person's chats, as long as the chosen one is still among them. */
  readonly isVisible = computed(
    () => this.panel.isOpen() && this.store.channelMap().has(this.channelId() ?? ''),
  );

  constructor() {
    this.store.events.pipe(takeUntilDestroyed()).subscribe(({ type, payload }) => {
      const isGone = type === 'RemovedFromChannel' || type === 'ChannelArchived';
      if (isGone && payload.channelId === this.channelId()) {
        this.choose(undefined);
        this.hide();
      }
    });
  }

  setChannel(chatId: string): void {
    this.choose(chatId);
    this.show();
  }

  setThreadId(threadId: string | undefined): void {
    this.shownThreadId.set(threadId);
  }

  show(): void {
    this.panel.open();
  }

  hide(): void {
    this.panel.close();
  }

  toggleVisibility(): void {
    if (this.isVisible()) {
      this.hide();
    } else {
      this.show();
    }
  }

  private choose(chatId: string | undefined): void {
    const owner = this.owner();
    this.choice.set({ chatId, owner });
    this.shownThreadId.set(undefined);
    BrowserStorageService.setLocalStorageItem(CHANNEL_KEY, chatId ?? '');
    BrowserStorageService.setLocalStorageItem(OWNER_KEY, owner);
  }
}
