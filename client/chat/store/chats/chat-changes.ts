import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { withEach, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { ChatTypes } from '@client/core/records/chat-enums';
import { ChatMembership, InternalChat } from '@client/core/records/chat-records';
import { EditableChatField, MemberUser } from '@client/core/records/chat-socket-events';

import { ChatStore } from '../chat-store';
import { AccessChange, MemberChanges } from '../members/member-changes';
import { isLiveMember } from '../members/members';
import { UnreadCounts } from '../reading/unread-counts';
import { ChatSocketHandlers } from '../socket/chat-socket';
import { withFields } from '../with-fields';
import { ChatLoader } from './chat-loader';

export type ChatSettings = Partial<Pick<InternalChat, EditableChatField | 'type'>>;

/** A socket message names them all: what it leaves out was emptied. */
const EMPTY_SETTINGS: Record<Exclude<EditableChatField, 'name' | 'autoMembership'>, undefined> = {
  purpose: undefined,
  channelColor: undefined,
  areReactionsEnabled: undefined,
  isMandatory: undefined,
  groupsThatCanPost: undefined,
  userIdsThatCanPost: undefined,
  userGroupIdsThatCanPost: undefined,
  groupsThatCanPin: undefined,
  userIdsThatCanPin: undefined,
  userGroupIdsThatCanPin: undefined,
  groupsThatCanPostInThreads: undefined,
  userIdsThatCanPostInThreads: undefined,
  userGroupIdsThatCanPostInThreads: undefined,
};

/** What happens to chats and their members, told by the socket or by an own command that succeeded. */
export class ChatChanges extends MemberChanges<ChatMembership> {
  private readonly auth = inject(AuthFacade);

  constructor(
    private readonly store: ChatStore,
    private readonly loader: ChatLoader,
    private readonly unreads: UnreadCounts,
  ) {
    super();
  }

  readonly socketHandlers: ChatSocketHandlers = {
    // Everything but threads is announced by its members.
    InternalChatCreated: ({ internalChatId, chatType }) =>
      chatType === ChatTypes.Thread ? this.loader.loadChannel(internalChatId) : undefined,
    InternalChatArchived: ({ internalChatId }) => {
      this.archived(internalChatId);
      this.store.raise('ChannelArchived', { channelId: internalChatId });
    },
    InternalChatMembersAdded: ({ internalChatId, chatType, users }) =>
      this.membersAdded(internalChatId, users, chatType),
    InternalChatMembersRemoved: ({ internalChatId, userIds }) => this.membersRemoved(internalChatId, userIds),
    InternalChatUpdated: ({ internalChatId, chatType, type: _event, ...settings }) => {
      if (!this.store.chat(internalChatId)) {
        return this.loader.loadChannel(internalChatId);
      }
      return this.updated(internalChatId, { ...EMPTY_SETTINGS, ...settings, type: chatType });
    },
    HalvioChannelMembershipRoleUpdated: ({ channelId, userId, role }) =>
      this.rolesChanged(channelId, [{ userId, role }]),
    HalvioChannelMembershipRolesUpdated: ({ channelId, roleChanges }) =>
      this.rolesChanged(channelId, roleChanges),
    HalvioChannelUserGroupsChanged: ({ channelId }) => this.loader.refreshChannel(channelId),
  };

  /** The chat leaves the store, the section that lists it, and the message that a thread hung on. */
  archived(chatId: string): void {
    const chat = this.store.chat(chatId);
    if (chat?.type === ChatTypes.Thread && chat.parentChannelId) {
      this.threadArchived(chat.parentChannelId, chat);
    }
    this.unreads.forgetChats([chatId]);
    this.store.updateChats((chats) => withoutIds(chats, [chatId]));
    patchState(this.store.state, ({ sections }) => ({
      sections: withEach(sections, (section) =>
        section.chatIds.includes(chatId)
          ? { ...section, chatIds: section.chatIds.filter((id) => id !== chatId) }
          : section,
      ),
    }));
  }

  /** With what waits there; its section keeps the place. */
  hidden(chatId: string): void {
    this.store.purgeMessages(chatId);
    this.unreads.forgetChats([chatId]);
    this.store.updateChats((chats) => withoutIds(chats, [chatId]));
  }

  membersAdded(chatId: string, users: readonly MemberUser[], channelType?: ChatTypes): void {
    if (!this.store.chat(chatId)) {
      if (users.some(({ id }) => id === this.auth.currentUserId())) {
        this.store.raise('AddedToChannel', { channelId: chatId, channelType });
      }
      return;
    }
    this.addMembers(
      chatId,
      users.map(({ role, ...user }) => ({ user: { ...user, isActive: true }, internalChatId: chatId, role })),
    );
  }

  /** The chat stays in the store: whoever shows it leaves it first. */
  membersRemoved(chatId: string, userIds: readonly string[]): void {
    const userId = this.auth.currentUserId();
    const chat = this.store.chat(chatId);
    const isLeaving =
      userId !== undefined && userIds.includes(userId) && (!chat || isLiveMember(chat.memberships, userId));
    this.removeMembers(chatId, userIds);
    if (isLeaving) {
      this.unreads.forgetChats([chatId]);
      this.store.raise('RemovedFromChannel', { channelId: chatId });
    }
  }

  updated(chatId: string, { autoMembership, ...settings }: ChatSettings): void {
    this.store.patchChat(chatId, (chat) =>
      withFields(chat, { ...settings, autoMembership: autoMembership ?? chat.autoMembership }),
    );
    const { parentChannelId, name } = this.store.chat(chatId) ?? {};
    if (parentChannelId && name) {
      this.store.patchChannel(parentChannelId, ({ threadSummaries }) => ({
        threadSummaries: withReplaced(threadSummaries, chatId, (summary) => withFields(summary, { name })),
      }));
    }
  }

  protected override patchAccess(chatId: string, change: AccessChange<ChatMembership>): void {
    this.store.patchChat(chatId, (chat) => withFields(chat, change(chat)));
  }

  private threadArchived(parentId: string, { id, parentMessageId }: InternalChat): void {
    this.store.patchChannel(parentId, ({ threadSummaries }) => ({
      threadSummaries: withoutIds(threadSummaries, [id]),
    }));
    if (parentMessageId) {
      this.store.applyToMessages(parentId, {
        type: 'changed',
        messageId: parentMessageId,
        change: (message) =>
          message.childThreadId === id ? { ...message, childThreadId: undefined } : message,
      });
    }
  }
}
