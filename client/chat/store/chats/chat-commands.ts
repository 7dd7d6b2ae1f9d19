import { inject } from '@angular/core';

import { isChannel } from '@client/core/api/chat/chat-paths';
import { ChatsApi, NewChat, NewThread } from '@client/core/api/chat/chats-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { AsSender } from '@client/core/http/senders';
import { Whereabouts } from '@client/ui-kit/dialog/whereabouts';
import { InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { ThreadStarts } from '../messages/posting/thread-starts';
import { ThreadSummaries } from '../messages/thread-summaries';
import { withTrimmedName } from '../trimmed-name';
import { withNews } from '../with-news';
import { ChatChanges, ChatSettings } from './chat-changes';
import { ChatLoader } from './chat-loader';

/** What people do with whole chats: channels, threads and direct messages. */
export class ChatCommands {
  private readonly api = inject(ChatsApi);
  private readonly auth = inject(AuthFacade);
  private readonly whereabouts = inject(Whereabouts);
  private readonly commands: StoreCommands;
  private readonly threadStarts: ThreadStarts;

  constructor(
    private readonly store: ChatStore,
    private readonly changes: ChatChanges,
    private readonly loader: ChatLoader,
    private readonly threads: ThreadSummaries,
  ) {
    this.commands = new StoreCommands(store);
    this.threadStarts = new ThreadStarts(store);
  }

  /** Resolves to the new chat's id when the chat is in the store. */
  readonly createChannel = (asked: NewChat): Promise<string | undefined> => {
    const chat = withTrimmedName(asked);
    const me = this.auth.currentUserId();
    const send = (asSender: AsSender) =>
      isChannel(chat)
        ? this.commands.create(asSender, {
            post: () => this.api.createChannel(chat),
            known: this.store.state.channels().entities,
            readAll: () => this.api.getMyChannels(),
            isMeant: ({ name, spaceId, createdByUserId }) =>
              name === chat.name && spaceId === chat.spaceId && createdByUserId === me,
          })
        : // The same people have only one conversation.
          this.api.directMessages.post(chat);
    return this.create(chat, send, 'There was an error creating the channel.');
  };

  readonly createThread = async (thread: NewThread, isSentAgain?: boolean): Promise<string | undefined> => {
    const id = await this.create(
      thread,
      () => this.threadStarts.start(withTrimmedName(thread), isSentAgain),
      'There was an error creating the thread.',
    );
    if (id) {
      void this.threads.ensureThreadSummary(thread.parentChannelId, id);
    }
    return id;
  };

  /** The new membership arrives through the socket. */
  readonly joinChannel = (chatId: string): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.api.joinChannel(chat),
      success: 'Successfully joined the channel.',
      failure: 'There was an error joining the channel.',
    });

  readonly leaveChannel = (chatId: string): Promise<void> =>
    this.store.closing.during([chatId], () =>
      this.commands.runOnChat(chatId, {
        send: (chat) => this.api.leaveChannel(chat),
        success: 'Successfully left the channel.',
        failure: 'There was an error leaving the channel.',
        done: () => this.changes.membersRemoved(chatId, [this.auth.currentUserId() ?? '']),
      }),
    );

  /** Changes the named fields; all others stay as they are. */
  readonly updateChannelDetails = (change: ChatSettings & { id: string }): Promise<void> => {
    const { id, ...settings } = withTrimmedName(change);
    const before = this.store.chat(id);
    const name = settings.name ?? before?.name;
    return this.commands.runOnChat(id, {
      send: (chat) =>
        isChannel(chat) ? this.api.updateChannel(chat, settings) : this.api.threads.patch(id, settings),
      success: `Successfully updated channel ${name}.`,
      failure: 'There was an error updating the channel details.',
      // Events may have brought a later change of somebody else before this answer.
      done: () => this.changes.updated(id, withNews<ChatSettings>(settings, this.store.chat(id), before)),
    });
  };

  readonly archiveChat = ({ id }: InternalChat): Promise<void> =>
    this.store.closing.during([id], () =>
      this.commands.runOnChat(id, {
        send: (chat) => this.api.archiveChat(chat),
        failure: 'There was an error archiving the chat.',
        done: () => this.changes.archived(id),
      }),
    );

  /** Hides a direct message until somebody writes there again. */
  readonly hideDirectMessage = ({ id }: InternalChat): Promise<void> =>
    this.commands.runOnChat(id, {
      send: () => this.api.hideDirectChat(id),
      failure: 'There was an error hiding the chat.',
      done: () => this.changes.hidden(id),
    });

  private async create(
    { type }: NewChat | NewThread,
    send: (asSender: AsSender) => Promise<string | undefined>,
    failure: string,
  ): Promise<string | undefined> {
    const belongs = this.store.generation.ofCommand();
    const isStillThere = this.whereabouts.remember();
    const id = await this.commands.run({ send, failure });
    if (id && belongs()) {
      if (isStillThere()) {
        this.store.raise('ChannelCreated', { channelId: id, channelType: type });
      }
      await this.loader.loadChannel(id);
    }
    return id;
  }
}
