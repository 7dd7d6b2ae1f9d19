import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { FacadeEvent } from '@client/core/facade/base-facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../store/halvio-facade';
import { HalvioFacadeEvents } from '../../store/halvio-facade-events';
import { LastChannel } from '../last-channel';
import { MessageHeights } from '../message-heights';
import { CurrentSpace } from '../spaces/current-space';
import { AddressedChat, ChatNavigation } from './chat-navigation';
import { OpenDialogs } from './open-dialogs';

/** Follows what the store tells: goes to new chats, and leaves what has been taken away. */
export class StoreFollower {
  private readonly store = inject(HalvioFacade);
  private readonly logger = inject(LoggerService);

  readonly channelDialogs = new OpenDialogs();
  readonly spaceDialogs = new OpenDialogs();

  constructor(
    private readonly shown: AddressedChat,
    private readonly navigation: ChatNavigation,
    private readonly currentSpace: CurrentSpace,
    private readonly lastChannel: LastChannel,
    private readonly heights: MessageHeights,
  ) {
    this.store.events.pipe(takeUntilDestroyed()).subscribe((event) => this.handleFacadeEvent(event));
  }

  private handleFacadeEvent({ type, payload }: FacadeEvent<HalvioFacadeEvents>): void {
    switch (type) {
      case 'AddedToChannel':
        return void this.loadNewChat(payload.channelId);
      case 'AddedToSpace':
        return void this.store.loadSpace(payload.spaceId);
      case 'RemovedFromChannel':
      case 'ChannelArchived':
        return this.leaveChat(payload.channelId);
      case 'RemovedFromSpace':
        return this.leaveSpace(payload.spaceId);
      case 'ChannelCreated':
        return payload.channelType === ChatTypes.Thread ? undefined : this.navigation.go(payload.channelId);
      case 'ReloadCurrentChannelMessages':
        return this.reloadShownChats();
    }
  }

  /** An answer in a thread also brings back the direct message that it belongs to. */
  private async loadNewChat(chatId: string): Promise<void> {
    await this.store.loadChannel(chatId);
    const parentId = this.store.channelMap().get(chatId)?.parentChannelId;
    if (parentId) {
      await this.store.loadChannel(parentId);
      this.store.showAgain(parentId);
    }
  }

  private leaveChat(chatId: string): void {
    if (chatId === this.shown.threadId()) {
      this.navigation.go(this.shown.channelId() ?? '', 'threads');
    } else if (chatId === this.shown.channelId()) {
      this.navigation.goToDefaultChannel();
    }
    this.channelDialogs.close(chatId);
    this.closeChannelDialogs(({ parentChannelId }) => parentChannelId === chatId);
  }

  private leaveSpace(spaceId: string): void {
    const shownSpaceId = this.store.channelMap().get(this.shown.channelId() ?? '')?.spaceId;
    if (shownSpaceId === spaceId) {
      this.lastChannel.forget();
      this.currentSpace.set(undefined);
      this.navigation.go();
    } else if (this.currentSpace.id() === spaceId) {
      this.currentSpace.set(shownSpaceId);
    }
    this.spaceDialogs.close(spaceId);
    this.closeChannelDialogs((chat) => chat.spaceId === spaceId);
  }

  private closeChannelDialogs(isGone: (chat: InternalChat) => boolean): void {
    this.store
      .channels()
      .filter(isGone)
      .forEach(({ id }) => this.channelDialogs.close(id));
  }

  private reloadShownChats(): void {
    this.heights.clear();
    const [channelId, threadId] = [this.shown.channelId(), this.shown.threadId()];
    this.logger.debug(
      `[HalvioDataState] Reloading current channel messages, channelId: ${channelId}, threadId: ${threadId}`,
    );
    const chatIds = new Set([channelId ?? '', threadId ?? '', ...this.store.shownChatIds()]);
    chatIds.delete('');
    chatIds.forEach((chatId) => void this.reload(chatId));
  }

  private async reload(chatId: string): Promise<void> {
    await this.store.loadChannel(chatId);
    await this.store.refreshConversation(chatId);
  }
}
