import { Service, inject } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

import { HalvioFacade } from '../../store/halvio-facade';
import { HalvioDataState } from '../halvio-data-state';
import { MessageTarget } from '../message-list-events';
import { ChannelContext } from './channel-context';
import { InMemoryChannelContext } from './in-memory-channel-context';

/**
 * Leads from one message of a conversation to another. A conversation inside another screen scrolls there by itself, if
 * the message is one of its own. Everything else opens in the main view.
 */
@Service()
export class MessageJumps {
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly logger = inject(LoggerService);
  private count = 0;

  async jump(context: ChannelContext, target: MessageTarget): Promise<void> {
    const parentId = this.store.channelMap().get(target.chatId)?.parentChannelId;
    if (context instanceof InMemoryChannelContext && context.channelId() === (parentId ?? target.chatId)) {
      await this.jumpInside(context, target, parentId !== undefined);
    } else {
      await this.chats.jumpToMessageInChat(target.chatId, target.messageId);
    }
  }

  private async jumpInside(
    context: InMemoryChannelContext,
    target: MessageTarget,
    isInThread: boolean,
  ): Promise<void> {
    const { chatId, messageId } = target;
    if (!this.store.channelSignalState(chatId)().messages.entityMap.has(messageId)) {
      try {
        await this.store.loadPageForMessage(chatId, messageId);
      } catch (error) {
        this.logger.warn('[MessageJumps] Could not load the page for the message', error);
        return;
      }
    }
    if (!isInThread) {
      context.closeSidebar();
    } else if (context.threadId() !== chatId) {
      await context.openThread(chatId);
    }
    context.setMessageTarget({ ...target, token: ++this.count });
  }
}
