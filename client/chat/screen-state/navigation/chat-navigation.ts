import { Signal, inject } from '@angular/core';
import { Router } from '@angular/router';

import { ServiceBus } from '@client/core/bus/service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../store/halvio-facade';
import { LastChannel } from '../last-channel';
import '../message-list-events';
import { ChatAddresses } from './chat-addresses';

/** The chat and the thread that the address shows. */
export interface AddressedChat {
  readonly channelId: Signal<string | undefined>;
  readonly threadId: Signal<string | undefined>;
}

/** Moves the main view from chat to chat, and to single messages. */
export class ChatNavigation {
  private readonly store = inject(HalvioFacade);
  private readonly addresses = inject(ChatAddresses);
  private readonly router = inject(Router);
  private readonly bus = inject(ServiceBus);
  private readonly logger = inject(LoggerService);

  constructor(
    private readonly shown: AddressedChat,
    private readonly lastChannel: LastChannel,
    private readonly initialChannel: Signal<InternalChat | null>,
  ) {}

  /**
   * Leads away from an address that shows nothing. It replaces the address, so that "back" doesn't end there
   * again.
   */
  readonly goToDefaultChannel = (): void => {
    this.logger.debug('[HalvioDataState] Redirecting to default channel');
    this.lastChannel.forget();
    const chat = this.addresses.hasDefaultChat() ? this.initialChannel() : null;
    if (chat) {
      this.logger.debug(`[HalvioDataState] Redirecting to default channel ${chat.id}`);
    } else {
      this.logger.debug('[HalvioDataState] No default channel found, redirecting to home');
    }
    // At the empty address the parameters are kept, since somebody still has to read them.
    const isAtHome = /^\/?(\?|$)/.test(this.router.url);
    void this.router.navigate(this.addresses.route(...(chat ? [chat.id] : [])), {
      queryParamsHandling: isAtHome ? 'preserve' : 'replace',
      replaceUrl: true,
    });
  };

  /** Loads what surrounds the message, then shows its chat, unless the person has gone to another one meanwhile. */
  readonly navigateToMessage = async (chatId: string, messageId: string): Promise<void> => {
    const start = this.shown.channelId();
    // A search or a link may lead to a chat that no list has brought.
    await this.store.loadChannel(chatId);
    await this.store.loadPageForMessage(chatId, messageId);
    const chat = this.store.channelMap().get(chatId);
    if (!chat || this.isShown(chat)) {
      return;
    }
    if (start === undefined || start === this.shown.channelId()) {
      void this.router.navigate(this.addresses.routeOf(chat));
    } else {
      this.store.completeMessageJump(chatId);
    }
  };

  readonly jumpToMessageInChat = async (chatId: string, messageId: string): Promise<void> => {
    const isLoaded = this.store.channelSignalState(chatId)().messages.entityMap.has(messageId);
    const chat = this.store.channelMap().get(chatId);
    if (isLoaded && chat && this.isShown(chat)) {
      this.store.setQuickScrollTarget(chatId, messageId);
      this.bus.publish('ScrollToMessage', { chatId, messageId });
      return;
    }
    if (!isLoaded) {
      this.logger.debug(
        `[HalvioDataState] Jump to message ${messageId} not found in channel ${chatId}, retrieving page for message.`,
      );
    }
    this.bus.publish('JumpToMessage', { chatId, messageId });
    // A toast tells of a failure.
    await this.navigateToMessage(chatId, messageId).catch(() => undefined);
  };

  /** Shows a chat, or what lies below it; without a part, the place where chats open. */
  go(...parts: readonly string[]): void {
    void this.router.navigate(this.addresses.route(...parts));
  }

  private isShown({ id, type }: InternalChat): boolean {
    return id === (type === ChatTypes.Thread ? this.shown.threadId() : this.shown.channelId());
  }
}
