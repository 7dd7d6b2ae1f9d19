import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { withEach, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { startingRole } from '@common/people/member-roles';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMembership, InternalChat } from '@common/protocol/chat-records';
import { EditableChatField, MemberUser } from '@common/protocol/chat-socket-events';
import { User } from '@common/protocol/people-records';

import { ChatStore } from '../chat-store';
import { AccessChange, MemberChanges } from '../members/member-changes';
import { isBrowsed, isJoining, isLiveMember } from '../members/members';
import { UnreadCounts } from '../reading/unread-counts';
import { withFields } from '../with-fields';
import { ChatLoader } from './chat-loader';
import { LeftChats } from './left-chats';

export type ChatSettings = Partial<Pick<InternalChat, EditableChatField | 'type'>>;

/** A socket message carries all of these fields, so one that it leaves out has been emptied. */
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

const membershipsOf = (internalChatId: string, users: readonly MemberUser[]): ChatMembership[] =>
  users.map(({ role, ...user }) => ({ user: { ...user, isActive: true }, internalChatId, role }));

/** What happens to chats and their members, told by the socket or by an own command that succeeded. */
export class ChatChanges extends MemberChanges<ChatMembership> {
  private readonly auth = inject(AuthFacade);

  constructor(
    private readonly store: ChatStore,
    private readonly loader: ChatLoader,
    private readonly unreads: UnreadCounts,
    private readonly left: LeftChats,
  ) {
    super();
  }

  readonly socketHandlers: ServerEventHandlers = {
    // Only threads are loaded here. Every other chat is announced by the event for its members.
    InternalChatCreated: ({ internalChatId, chatType }) =>
      chatType === ChatTypes.Thread ? this.loader.loadChannel(internalChatId) : undefined,
    InternalChatArchived: ({ internalChatId }) => {
      const chat = this.store.chat(internalChatId);
      const name = this.store.isBeingClosed(internalChatId) ? undefined : chat?.name;
      const wasBrowsed = isBrowsed(chat, this.auth.currentUserId());
      this.archived(internalChatId);
      this.store.raise('ChannelArchived', { channelId: internalChatId, name, wasBrowsed });
    },
    InternalChatMembersAdded: ({ internalChatId, chatType, users }) =>
      this.membersAdded(internalChatId, users, chatType),
    InternalChatMembersRemoved: ({ internalChatId, userIds }) => this.membersRemoved(internalChatId, userIds),
    InternalChatUpdated: ({ internalChatId, chatType, type: _event, ...settings }) => {
      this.updated(internalChatId, { ...EMPTY_SETTINGS, ...settings, type: chatType });
      return this.loader.loadChannel(internalChatId);
    },
    HalvioChannelMembershipRoleUpdated: ({ channelId, userId, role }) =>
      this.rolesChanged(channelId, [{ userId, role }]),
    HalvioChannelMembershipRolesUpdated: ({ channelId, roleChanges }) =>
      this.rolesChanged(channelId, roleChanges),
    HalvioChannelUserGroupsChanged: ({ channelId }) => this.loader.refreshChannel(channelId),
  };

  /** The chat leaves the store, the section that lists it, and the message that a thread hung on. */
  archived(chatId: string): void {
    const parentId = this.store.parentIdOf(chatId);
    if (parentId) {
      this.threadArchived(parentId, chatId);
    }
    this.store.forgetContents([chatId]);
    this.unreads.forgetChats([chatId]);
    this.store.removeChat(chatId);
    patchState(this.store.state, ({ sections }) => ({
      sections: withEach(sections, (section) =>
        section.chatIds.includes(chatId)
          ? { ...section, chatIds: section.chatIds.filter((id) => id !== chatId) }
          : section,
      ),
    }));
  }

  /** Removes a hidden chat with its unread messages. Its section remembers its place. */
  hidden(chatId: string): void {
    this.store.purgeMessages(chatId);
    this.unreads.forgetChats([chatId]);
    this.store.removeChat(chatId);
  }

  /** Lists a direct message that may have been hidden, and counts what is unread there. */
  readonly showAgain = (chatId: string): void => {
    const wasHidden = this.store.isHidden(chatId);
    this.store.setListed(chatId, true);
    if (wasHidden) {
      void this.unreads.getChannelUnreadCount(chatId);
    }
  };

  membersExpected(chatId: string, users: readonly User[]): void {
    this.expectMembers(
      chatId,
      membershipsOf(
        chatId,
        users.map((user) => ({ ...user, role: startingRole(user) })),
      ),
    );
  }

  membersAdded(chatId: string, users: readonly MemberUser[], channelType?: ChatTypes): void {
    const isNew = isJoining(this.store.chat(chatId)?.memberships, users, this.auth.currentUserId());
    this.addMembers(chatId, membershipsOf(chatId, users));
    if (isNew) {
      this.joined(chatId, channelType);
    }
  }

  /** Reads the chat again, since the person got no events while they weren't a member. */
  joined(chatId: string, channelType?: ChatTypes): void {
    this.store.setListed(chatId, true);
    void this.loader.refreshChannel(chatId);
    if (this.store.chat(chatId)) {
      void this.unreads.getChannelUnreadCount(chatId).catch(() => undefined);
    } else {
      this.store.raise('AddedToChannel', { channelId: chatId, channelType });
    }
  }

  /** When the person themselves was removed, the chat's record stays until every view has left it. */
  membersRemoved(chatId: string, userIds: readonly string[]): void {
    const userId = this.auth.currentUserId();
    const chat = this.store.chat(chatId);
    const isMember = !chat || isLiveMember(chat.memberships, userId);
    const isOwnDeed = this.store.isBeingClosed(chatId);
    this.removeMembers(chatId, userIds);
    if (!userId || !userIds.includes(userId)) {
      return;
    }
    // Needed after the person's own command as well: events from before it may have come in between.
    this.store.forgetContents([chatId]);
    this.unreads.forgetChats([chatId]);
    if (isMember) {
      this.left.add(chatId);
      this.store.raise('RemovedFromChannel', { channelId: chatId, isOwnDeed });
    }
  }

  updated(chatId: string, { autoMembership, ...settings }: ChatSettings): void {
    this.store.patchChat(chatId, (chat) =>
      withFields(chat, { ...settings, autoMembership: autoMembership ?? chat.autoMembership }),
    );
    const { name } = settings;
    const parentId = this.store.parentIdOf(chatId);
    if (parentId && name) {
      this.store.patchChannelState(parentId, ({ threadSummaries }) => ({
        threadSummaries: withReplaced(threadSummaries, chatId, (summary) => withFields(summary, { name })),
      }));
    }
  }

  protected override patchAccess(chatId: string, change: AccessChange<ChatMembership>): void {
    this.store.patchChat(chatId, (chat) => withFields(chat, change(chat)));
  }

  private threadArchived(parentId: string, threadId: string): void {
    const { messages } = this.store.channelState(parentId)();
    const messageId =
      this.store.chat(threadId)?.parentMessageId ??
      messages.entities.find(({ childThreadId }) => childThreadId === threadId)?.id;
    this.store.patchChannelState(parentId, ({ threadSummaries, pinnedMessages }) => ({
      threadSummaries: withoutIds(threadSummaries, [threadId]),
      pinnedMessages: withoutIds(
        pinnedMessages,
        pinnedMessages.entities.filter(({ chatId }) => chatId === threadId).map(({ id }) => id),
      ),
    }));
    if (messageId) {
      this.store.applyToMessages(parentId, {
        type: 'changed',
        messageId,
        change: (message) =>
          message.childThreadId === threadId ? { ...message, childThreadId: undefined } : message,
      });
    }
  }
}
