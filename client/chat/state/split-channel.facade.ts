import { Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { RightPanel } from '@client/core/shell-state/right-panel';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { HalvioFacade } from '../store/halvio-facade';

const CHANNEL_KEY = 'split-channel-id';

/** The second chat, which the panel at the right shows. */
@Service()
export class SplitChannelFacade {
  private readonly panel = new RightPanel('split-channel', 'split-channel-visible', () =>
    this.shownThreadId.set(undefined),
  );
  private readonly shownChannelId = signal(
    BrowserStorageService.getLocalStorageItem(CHANNEL_KEY) || undefined,
  );
  private readonly shownThreadId = signal<string | undefined>(undefined);

  readonly channelId = this.shownChannelId.asReadonly();
  readonly threadId = this.shownThreadId.asReadonly();
  readonly isVisible = computed(() => this.panel.isOpen() && Boolean(this.channelId()));

  constructor() {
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
    this.shownChannelId.set(chatId);
    this.shownThreadId.set(undefined);
    BrowserStorageService.setLocalStorageItem(CHANNEL_KEY, chatId ?? '');
  }
}
