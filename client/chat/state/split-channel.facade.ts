import { Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import '@client/core/bus/core-bus-events';
import { RightPanelId } from '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { HalvioFacade } from '../store/halvio-facade';

const PANEL: RightPanelId = 'split-channel';
const VISIBLE_KEY = 'split-channel-visible';
const CHANNEL_KEY = 'split-channel-id';

/** The second chat, in the panel at the right. */
@Service()
export class SplitChannelFacade {
  private readonly bus = inject(ServiceBus);

  private readonly wantsToShow = signal(BrowserStorageService.getLocalStorageItem(VISIBLE_KEY) === 'true');
  private readonly shownChannelId = signal(
    BrowserStorageService.getLocalStorageItem(CHANNEL_KEY) || undefined,
  );
  private readonly shownThreadId = signal<string | undefined>(undefined);

  readonly channelId = this.shownChannelId.asReadonly();
  readonly threadId = this.shownThreadId.asReadonly();
  readonly isVisible = computed(() => this.wantsToShow() && Boolean(this.channelId()));

  constructor() {
    this.bus
      .on('right-panel:opened')
      .pipe(takeUntilDestroyed())
      .subscribe((panel) => {
        if (panel !== PANEL) {
          this.hide();
        }
      });
    inject(HalvioFacade)
      .events.pipe(takeUntilDestroyed())
      .subscribe(({ type, payload }) => {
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
    this.remember(true);
    this.bus.publish('right-panel:opened', PANEL);
  }

  hide(): void {
    this.shownThreadId.set(undefined);
    this.remember(false);
  }

  toggleVisibility(): void {
    if (this.isVisible()) {
      this.hide();
    } else {
      this.show();
    }
  }

  private choose(chatId: string | undefined): void {
    this.shownChannelId.set(chatId);
    this.shownThreadId.set(undefined);
    BrowserStorageService.setLocalStorageItem(CHANNEL_KEY, chatId ?? '');
  }

  private remember(isVisible: boolean): void {
    this.wantsToShow.set(isVisible);
    BrowserStorageService.setLocalStorageItem(VISIBLE_KEY, String(isVisible));
  }
}
