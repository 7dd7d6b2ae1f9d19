import { Service, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { PerfLogger } from '@client/core/logging/perf-logger';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { findChatMembership } from '../../screen-state/conversation/chat-permissions';
import { ViewState } from '../../screen-state/conversation/view-state';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import { isOlderPage } from '../../store/messages/history/message-cache';
import { ShownMessage } from '../../store/shown-records';
import { withFirstUnread } from './first-unread';

/** What one conversation view shows: a chat, one of its threads, or the start of a thread. */
@Service({ autoProvided: false })
export class ShownConversation {
  private readonly context = inject(ChannelContext);
  private readonly view = inject(ViewState);
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly perf = inject(PerfLogger);

  readonly isChannelMode = this.context.isChannelMode;
  readonly isCreatingThread = this.context.isCreatingThread;
  /** The channel of a thread that is being created. */
  readonly parentChannelId = computed(() => this.context.parentChannelId() ?? '');
  readonly parentMessageId = computed(() => this.context.messageId() ?? '');

  /** The chat or thread that is shown; undefined while a thread is being created. */
  readonly chat = computed(() => {
    if (this.isChannelMode()) {
      return this.view.currentChannel();
    }
    return this.isCreatingThread() ? undefined : this.view.currentThread();
  });
  readonly chatId = computed(() => this.chat()?.id);
  readonly parentChannel = computed(() => {
    const id = this.parentChannelId() || this.chat()?.parentChannelId;
    return id ? this.chats.channelMap().get(id) : undefined;
  });
  readonly isMember = computed(() => Boolean(findChatMembership(this.chat(), this.userId())));

  /** The key under which the composer's text is kept. */
  readonly draftKey = computed(
    () => this.chatId() ?? (this.isCreatingThread() ? this.parentMessageId() : ''),
  );

  /** Tells what the composer writes for. A thread goes on with what was begun before it was there. */
  readonly textId = computed(() => this.chat()?.parentMessageId ?? this.draftKey());

  readonly messages = computed((): readonly ShownMessage[] => {
    const chatId = this.chatId();
    if (!chatId) {
      return [];
    }
    const messages = this.isChannelMode()
      ? this.view.currentChannelMessages()
      : this.view.currentThreadMessages();
    const readUntil = this.chats.unreadsMap().get(chatId)?.lastReadDateTime;
    return this.perf.track('[Channel] compute messages with unread', () =>
      withFirstUnread(messages, readUntil),
    );
  });
  readonly loadedAllMessages = computed(() =>
    this.isChannelMode()
      ? this.view.loadedAllCurrentChannelMessages()
      : this.view.loadedAllCurrentThreadMessages(),
  );
  /** Nothing can be shown yet, because the messages are being loaded. */
  readonly isLoading = computed(
    () =>
      this.messages().length === 0 &&
      !this.loadedAllMessages() &&
      !this.hasFailed() &&
      !this.isCreatingThread() &&
      (this.chat() === undefined || this.isMember()),
  );
  /** The newest messages couldn't be loaded, or those before the loaded ones. */
  readonly hasFailed = computed(() => {
    const page = this.store.channelSignalState(this.chatId() ?? '')().failedPage;
    return page !== undefined && (this.messages().length === 0 || isOlderPage(page));
  });
  readonly hasNewerMessages = computed(() => this.chats.hasNewerMessagesToLoad(this.chatId() ?? '')());
  /** Grows whenever other messages take the place of all that were loaded. */
  readonly generation = computed(() => this.store.channelSignalState(this.chatId() ?? '')().cacheGeneration);
  readonly isRenewing = computed(() => this.chats.isRenewing(this.chatId() ?? '')());
}
