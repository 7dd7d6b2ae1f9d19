import { inject } from '@angular/core';

import { isChannel } from '@client/core/api/chat/chat-paths';
import { ChannelMembersApi } from '@client/core/api/chat/channel-members-api';
import { ChatsApi, NewChat, NewThread } from '@client/core/api/chat/chats-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Whereabouts } from '@client/ui-kit/dialog/whereabouts';
import { InternalChatMemberRole } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { AssignedGroup } from '../members/members';
import { ThreadStarts } from '../messages/posting/thread-starts';
import { ThreadSummaries } from '../messages/thread-summaries';
import { withTrimmedName } from '../trimmed-name';
import { withNews } from '../with-news';
import { ChatChanges, ChatSettings } from './chat-changes';
import { ChatLoader } from './chat-loader';

export interface ChatRoleChange {
  readonly chatId: string;
  readonly userId: string;
  readonly role: InternalChatMemberRole;
}

export interface ChatGroups {
  readonly chatId: string;
  readonly userGroups: readonly AssignedGroup[];
}

export interface ChatGroup {
  readonly chatId: string;
  readonly userGroupId: string;
  readonly userGroupName: string;
}

export interface ChatGroupRole {
  readonly chatId: string;
  readonly userGroupId: string;
  readonly role: InternalChatMemberRole;
}

/** What people do with whole chats: channels, threads and direct messages. */
export class ChatCommands {
  private readonly api = inject(ChatsApi);
  private readonly members = inject(ChannelMembersApi);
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
    const send = () =>
      isChannel(chat)
        ? this.commands.create({
            post: () => this.api.createChannel(chat),
            known: this.store.state.channels().entities,
            readAll: (context) => this.api.getMyChannels(context),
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

  readonly addMembers = (chatId: string, users: readonly User[]): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) =>
        this.members.addChatMembers(
          chat,
          users.map(({ id }) => id),
        ),
      success: 'Members added successfully.',
      failure: 'There was an error adding members to the chat.',
      done: () => this.changes.membersExpected(chatId, users),
    });

  readonly removeUser = ({ chat, user }: { chat: InternalChat; user: User }): Promise<void> => {
    const isSelf = user.id === this.auth.currentUserId();
    const name = user.fullName || user.email;
    return this.store.closing.during(isSelf ? [chat.id] : [], () =>
      this.commands.runOnChat(chat.id, {
        send: (stored) => this.members.removeChatMember(stored, user.id),
        success: isSelf
          ? `Successfully left ${chat.name}.`
          : `Successfully removed ${name} from ${chat.name}.`,
        failure: isSelf
          ? `There was an error leaving ${chat.name}.`
          : `There was an error removing ${name} from ${chat.name}.`,
        done: () => this.changes.membersRemoved(chat.id, [user.id]),
      }),
    );
  };

  readonly setMembershipRole = ({ chatId, userId, role }: ChatRoleChange): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.members.updateRole(chat, userId, role),
      success: 'Successfully updated the membership role.',
      failure: 'There was an error updating the membership role.',
      done: () => this.changes.rolesChanged(chatId, [{ userId, role }]),
    });

  readonly assignChannelUserGroups = ({ chatId, userGroups }: ChatGroups): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) =>
        this.members.assignChannelUserGroups(
          chat,
          userGroups.map(({ id }) => id),
        ),
      success: userGroups.length === 1 ? 'Group added successfully.' : 'Groups added successfully.',
      failure: 'There was an error adding groups to the channel.',
      done: () => this.changes.groupsAssigned(chatId, userGroups),
    });

  readonly removeChannelUserGroup = ({ chatId, userGroupId, userGroupName }: ChatGroup): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.members.removeChannelUserGroup(chat, userGroupId),
      success: `Successfully removed ${userGroupName}.`,
      failure: `There was an error removing ${userGroupName} from the channel.`,
      done: () => this.changes.groupRemoved(chatId, userGroupId),
    });

  readonly setChannelUserGroupRole = ({ chatId, userGroupId, role }: ChatGroupRole): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.members.setChannelUserGroupRole(chat, userGroupId, role),
      success: "Successfully updated the group's role.",
      failure: "There was an error updating the group's role.",
      done: () => this.changes.groupRoleChanged(chatId, userGroupId, role),
    });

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
    send: () => Promise<string | undefined>,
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
