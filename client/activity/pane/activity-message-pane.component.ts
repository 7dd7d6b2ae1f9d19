import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { MessageSkeletonComponent } from '@client/chat/conversation/list/message-skeleton.component';
import { InMemoryChannelContext } from '@client/chat/screen-state/conversation/in-memory-channel-context';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatAddresses } from '@client/chat/screen-state/navigation/chat-addresses';
import { goneBy } from '@client/chat/store/chats/gone-chats';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { RouterStore } from '@client/core/router-state/router.store';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

/** The message that the address names. */
interface Target {
  readonly channelId: string;
  readonly threadId?: string;
  readonly messageId: string;
  /** The entry that was chosen. Another one about the same message leads to that message again. */
  readonly entryId?: string;
}

const isSameTarget = (a: Target | undefined, b: Target | undefined) =>
  a?.channelId === b?.channelId &&
  a?.threadId === b?.threadId &&
  a?.messageId === b?.messageId &&
  a?.entryId === b?.entryId;

/** The conversation of the chosen entry, at its message. */
@Component({
  selector: 'halvio-activity-message-pane',
  imports: [ButtonComponent, ChannelComponent, MessageSkeletonComponent],
  template: `
    @if (context.channelId()) {
      <halvio-channel [attr.inert]="status() === 'loading' ? '' : null" />
    }
    @if (status() === 'loading') {
      <halvio-message-skeleton />
    } @else if (status() === 'failed') {
      <div class="message" role="alert">
        <p>This message couldn't be loaded.</p>
        <button class="vyn-button vyn-secondary" (click)="openAgain()">Try again</button>
      </div>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      height: 100%;
    }

    // Covers the conversation that is shown until the next one is ready.
    halvio-message-skeleton {
      position: absolute;
      z-index: 2;
      inset: 0;
      padding: 20px;
      background: var(--color-surface-flat);
    }

    .message {
      display: flex;
      flex-direction: column;
      gap: 12px;
      align-items: center;
      justify-content: center;
      height: 100%;
      color: var(--color-text-secondary);
    }

    p {
      margin: 0;
    }
  `,
  providers: [InMemoryChannelContext],
})
export class ActivityMessagePaneComponent {
  protected readonly context = inject(InMemoryChannelContext);
  private readonly store = inject(HalvioFacade);
  private readonly chats = inject(HalvioDataState).channelMap;
  private readonly addresses = inject(ChatAddresses);
  private readonly logger = inject(LoggerService);
  private readonly route = inject(RouterStore).state;

  private readonly target = computed(
    (): Target | undefined => {
      const { channelId, threadId, messageId } = this.route.params();
      return channelId && messageId
        ? { channelId, threadId, messageId, entryId: this.route.queryParams()['entry'] }
        : undefined;
    },
    { equal: isSameTarget },
  );
  protected readonly status = signal<'loading' | 'there' | 'failed'>('loading');
  private applySequence = 0;

  constructor() {
    const router = inject(Router);
    this.context.onClose = () => void router.navigate(['/activity']);
    this.store.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      const isGone = goneBy(event);
      const shownIds = [this.context.channelId(), this.context.threadId()];
      if (shownIds.some((id) => id && isGone?.(this.chats().get(id) ?? { id }))) {
        this.context.close();
      }
    });
    effect(() => {
      const target = this.target();
      untracked(() => target && void this.applyTarget(target));
    });
  }

  /** Leads to the message once more: after a failure, or when the reader has left it. */
  openAgain(): void {
    const target = this.target();
    if (target) {
      void this.applyTarget(target);
    }
  }

  /** Shows the message, unless another one has been chosen by the time it is loaded. */
  private async applyTarget(target: Target): Promise<void> {
    const sequence = ++this.applySequence;
    this.status.set('loading');
    const isLoaded = await this.load(target);
    if (sequence !== this.applySequence) {
      return;
    }
    if (isLoaded) {
      this.show(target, sequence);
    } else {
      // Shows nothing until then, so that nothing is written to the conversation that was shown before.
      this.context.setChannel(undefined);
    }
    this.status.set(isLoaded ? 'there' : 'failed');
  }

  private async load({ channelId, threadId, messageId }: Target): Promise<boolean> {
    const chatId = threadId ?? channelId;
    await this.store.loadChannel(channelId);
    await this.store.loadChannel(chatId);
    if (!this.chats().has(chatId)) {
      this.logger.warn('[ActivityMessagePane] chat not found', chatId);
      return false;
    }
    if (this.store.channelSignalState(chatId)().messages.entityMap.has(messageId)) {
      return true;
    }
    return this.store.loadPageForMessage(chatId, messageId, { isQuiet: true }).then(
      () => true,
      () => false,
    );
  }

  private show({ channelId, threadId, messageId }: Target, token: number): void {
    const { context } = this;
    if (context.channelId() !== channelId) {
      context.setChannel(channelId);
    }
    if (!threadId) {
      context.closeSidebar();
    } else if (context.threadId() !== threadId) {
      void context.openThread(threadId);
    }
    context.setMessageTarget({ chatId: threadId ?? channelId, messageId, token });
    context.setMainViewLink(
      threadId
        ? { commands: this.addresses.route(channelId, 'threads', threadId) }
        : { commands: this.addresses.route(channelId), queryParams: { jumpToMessageId: messageId } },
    );
  }
}
