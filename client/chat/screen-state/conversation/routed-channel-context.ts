import { Service, Signal, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, ActivatedRouteSnapshot, Params, Router } from '@angular/router';

import { PUTS_AWAY } from '@client/core/router-state/chosen-pages';
import { RouterStore } from '@client/core/router-state/router.store';

import { ChatAddresses } from '../navigation/chat-addresses';
import { ChannelContext, ChannelPanel } from './channel-context';

/** For the conversation in the window's main place: the address says what it shows. */
@Service({ autoProvided: false })
export class RoutedChannelContext extends ChannelContext {
  private readonly router = inject(Router);
  private readonly addresses = inject(ChatAddresses);
  private readonly route = inject(ActivatedRoute);
  private readonly routerStore = inject(RouterStore);

  override readonly isPrimary = true;

  /**
   * The route is read again at each change of the address, since the view stays when only parameters change.
   */
  private readonly snapshot = computed(() => {
    const url = this.routerStore.state.url();
    return { url, route: this.route.snapshot };
  });
  private readonly own = computed(() => this.snapshot().route.params);
  /** The parameters of the whole path down to the view, so that a thread knows its channel. */
  private readonly path = computed(() =>
    this.snapshot().route.pathFromRoot.reduce<Params>((all, { params }) => ({ ...all, ...params }), {}),
  );

  override readonly channelId = text(this.path, 'channelId');
  override readonly threadId = text(this.own, 'threadId');
  override readonly parentChannelId = text(this.own, 'parentChannelId');
  override readonly messageId = text(this.own, 'messageId');
  override readonly isChannelMode = computed(() => 'channelId' in this.own());
  override readonly isCreatingThread = computed(() => 'parentChannelId' in this.own());
  override readonly activePanel = computed(() => panelOf(this.snapshot().route));
  override readonly threadBackTarget = signal('Threads' as const).asReadonly();
  override readonly messageTarget = signal(undefined).asReadonly();
  override readonly mainViewLink = signal(undefined).asReadonly();

  override openPanel(panel: ChannelPanel): void {
    void this.go([panel]);
  }

  override closePanel(): void {
    void this.go(['./']);
  }

  /** People also close it by a click elsewhere, which may have opened what this must not close again. */
  override closeSidebar(): void {
    void this.router.navigate(['./'], { relativeTo: this.route, info: PUTS_AWAY });
  }

  override async openThread(threadId: string): Promise<void> {
    await this.go([this.isCreatingThread() ? '../../../threads' : 'threads', threadId]);
  }

  override closeThread(): void {
    void this.go([this.route.snapshot.url.map(() => '../').join('') || './']);
  }

  override backFromThread(): void {
    void this.go([this.isCreatingThread() ? '../../../threads' : '..']);
  }

  override createThread(channelId: string, messageId: string): void {
    void this.go(['create-thread', channelId, messageId]);
  }

  override goToChannel(chatId: string): void {
    void this.router.navigate(this.addresses.route(chatId));
  }

  override close(): void {
    // The main view can't be closed.
  }

  private go(commands: readonly string[]): Promise<boolean> {
    return this.router.navigate([...commands], { relativeTo: this.route });
  }
}

function text(params: Signal<Params>, name: string): Signal<string | undefined> {
  return computed(() => params()[name] as string | undefined);
}

function panelOf({ firstChild }: ActivatedRouteSnapshot): ChannelPanel | null {
  return (firstChild?.data['isPanel'] && firstChild.routeConfig?.path) || null;
}
