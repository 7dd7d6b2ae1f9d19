import { Service, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { parseDelta } from '@common/messages/delta';
import { extractMentions, withoutCode } from '@common/messages/mentions';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMembership, InternalChat } from '@common/protocol/chat-records';

import { ChannelMentionGroupsFacade } from '../mentions/channel-mention-groups.facade';

/** Somebody whom a message would reach, but who has snoozed notifications. */
export interface SnoozedRecipient {
  readonly userId: string;
  readonly displayName: string;
  readonly avatarColor: number;
  readonly avatarSrc?: string | null;
  readonly avatarSrcVersion?: number | string | null;
}

/** Finds out who would be disturbed by a message. */
@Service()
export class DndCheckService {
  private readonly auth = inject(AuthFacade);
  private readonly presences = inject(HalvioOnlineUserFacade);
  private readonly users = inject(UsersFacade);
  private readonly groups = inject(UserGroupsFacade);
  private readonly channelGroups = inject(ChannelMentionGroupsFacade);

  /** `type` stands in for that of the chat while a thread is being started in a channel. */
  checkDndUsers(
    text: string,
    chat: InternalChat,
    memberships: readonly ChatMembership[],
    type = chat.type,
  ): readonly SnoozedRecipient[] {
    const others = memberships.filter(
      ({ user, endedDateTime }) =>
        !endedDateTime && user.isActive !== false && user.id !== this.auth.currentUserId(),
    );
    const status = this.presences.onlineStatus();
    const recipientIds =
      type === ChatTypes.Direct ? others.map(({ user }) => user.id) : this.mentionedIds(text, chat, others);
    return recipientIds.filter((id) => status.get(id)?.isSnoozed).map((id) => this.toRecipient(id));
  }

  private mentionedIds(text: string, chat: InternalChat, others: readonly ChatMembership[]): string[] {
    const mentions = extractMentions(parseDelta(text) ?? withoutCode(text));
    const otherIds = others.map(({ user }) => user.id);
    if (mentions.hasChannelMention) {
      return otherIds;
    }
    if (mentions.hasHereMention) {
      const status = this.presences.onlineStatus();
      return otherIds.filter((id) => status.get(id)?.isOnline);
    }
    const inGroups = mentions.groupIds.flatMap((id) => this.membersOf(id, chat, others));
    const mentioned = new Set([...mentions.userIds, ...inGroups]);
    mentioned.delete(this.auth.currentUserId() ?? '');
    return [...mentioned];
  }

  /** The members of the chat whom a mention of this group reaches, as far as one of the sources knows them. */
  private membersOf(groupId: string, chat: InternalChat, others: readonly ChatMembership[]): string[] {
    const channelId = chat.parentChannelId ?? chat.id;
    const inChannel = this.channelGroups
      .channelGroupsMap()
      .get(channelId)
      ?.groups.find(({ id }) => id === groupId);
    const ids = new Set([
      ...(inChannel?.representedMemberUserIds ?? []),
      ...(this.groups.groupMembershipsMap().get(groupId)?.memberships ?? []).map(({ userId }) => userId),
    ]);
    return others
      .filter(
        ({ user, viaUserGroups }) => ids.has(user.id) || viaUserGroups?.some(({ id }) => id === groupId),
      )
      .map(({ user }) => user.id);
  }

  private toRecipient(userId: string): SnoozedRecipient {
    const user = this.users.usersMap().get(userId);
    return {
      userId,
      displayName: user?.displayName || user?.fullName || user?.email || 'Unknown User',
      avatarColor: user?.avatarColor ?? 0,
      avatarSrc: user?.photoUrl,
      avatarSrcVersion: user?.photoVersion,
    };
  }
}
