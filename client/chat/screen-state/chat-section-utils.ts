import { ChatTypes, ConversationKind, SpacePermissionGroup } from '@common/protocol/chat-enums';
import { ChatSection, Space } from '@common/protocol/chat-records';
import { ExternalConnection } from '@common/protocol/org-records';
import { User, UserType } from '@common/protocol/people-records';

import { isLiveMember } from '../store/members/members';
import { ReadInformation, UnreadSums } from '../store/reading/read-information';
import { isAppsSection, isCatchAllDefaultSection } from '../store/sections/section-rules';
import { ShownChat } from '../store/shown-records';

/** A section with the chats that it shows. */
export interface SectionView extends ChatSection {
  readonly channels: readonly ShownChat[];
}

/** A space as the left bar shows it. The one for direct messages has no id. */
export interface ViewSpace extends Omit<Space, 'id'> {
  readonly id?: string;
  readonly sections: readonly SectionView[];
  readonly unreadCount: number;
  readonly mentionCount: number;
  readonly displayOrder: number;
}

/** The sections of each space by its id; those of direct messages have the empty text. */
export type SectionIndex = ReadonlyMap<string, readonly SectionView[]>;

export interface Unreads {
  readonly byChat: ReadonlyMap<string, ReadInformation>;
  /** What is unread in the threads of each chat, by the chat's id. */
  readonly inThreads: ReadonlyMap<string, UnreadSums>;
}

type UnreadTotals = Pick<ViewSpace, 'unreadCount' | 'mentionCount'>;

/**
 * The id of the space that lists a chat, empty for direct messages. Nothing for threads and for chats that
 * the person doesn't belong to.
 */
function placeOf({ type, spaceId, memberships }: ShownChat, userId: string | undefined): string | undefined {
  if (!isLiveMember(memberships, userId)) {
    return undefined;
  }
  return type === ChatTypes.Public || type === ChatTypes.Private
    ? spaceId
    : type === ChatTypes.Direct
      ? ''
      : undefined;
}

const sectionPlace = ({ type, spaceId }: ChatSection) =>
  type === ConversationKind.DM ? '' : (spaceId ?? '');

function byName({ name: a }: ShownChat, { name: b }: ShownChat): number {
  const [left, right] = [a.toUpperCase(), b.toUpperCase()];
  return left < right ? -1 : Number(left > right);
}

/** Sorts all chats into the sections of all spaces at once. */
export function indexSections(
  sections: readonly ChatSection[],
  chats: readonly ShownChat[],
  userId: string | undefined,
): SectionIndex {
  const chatsByPlace = Map.groupBy(chats, (chat) => placeOf(chat, userId));
  const listed = new Set(sections.flatMap(({ chatIds }) => chatIds));
  const views = sections.map((section): SectionView => {
    const isDm = section.type === ConversationKind.DM;
    const candidates = chatsByPlace.get(sectionPlace(section)) ?? [];
    const isCatchAll = isCatchAllDefaultSection(section);
    const own = new Set(section.chatIds);
    const channels = candidates.filter(({ id }) => (isCatchAll ? !listed.has(id) : own.has(id)));
    const shown = new Set(channels.map(({ id }) => id));
    return {
      ...section,
      name: isCatchAll
        ? isDm
          ? 'People'
          : 'Channels'
        : section.name || (isAppsSection(section) ? 'Apps' : ''),
      chatIds: isCatchAll ? [] : section.chatIds.filter((id) => shown.has(id)),
      channels: channels.sort(byName),
    };
  });
  views.sort((a, b) => a.displayOrder - b.displayOrder);
  return Map.groupBy(views, sectionPlace);
}

/** How chats are grouped in the left bar. */
export class ChatSectionUtils {
  static readonly isAppsSection = isAppsSection;
  static readonly isCatchAllDefaultSection = isCatchAllDefaultSection;

  static isAppDMChannel(
    { type }: Pick<ShownChat, 'type'>,
    otherUserId: string | undefined,
    usersMap: ReadonlyMap<string, User>,
  ): boolean {
    return type === ChatTypes.Direct && usersMap.get(otherUserId ?? '')?.userType === UserType.IntegrationBot;
  }

  /** The sections of one space, or those of direct messages when no id is given. */
  static buildSpaceSections(
    spaceId: string | undefined,
    sections: readonly ChatSection[],
    chats: readonly ShownChat[],
    userId: string | undefined,
    includeEmptyApps = true,
  ): readonly SectionView[] {
    const views = indexSections(sections, chats, userId).get(spaceId ?? '') ?? [];
    return includeEmptyApps ? views : this.withoutEmptyApps(views);
  }

  static withoutEmptyApps(sections: readonly SectionView[]): readonly SectionView[] {
    return sections.filter((section) => !isAppsSection(section) || section.channels.length > 0);
  }

  /** Sums what is unread in a space; muted chats don't count. */
  static calculateSpaceUnreadCounts(
    sections: readonly SectionView[],
    { byChat, inThreads }: Unreads,
  ): UnreadTotals {
    let [unreadCount, mentionCount] = [0, 0];
    for (const { channels } of sections) {
      for (const { id, isMuted } of channels) {
        const own = isMuted ? undefined : byChat.get(id);
        const threads = isMuted ? undefined : inThreads.get(id);
        unreadCount += (own?.unreadMessageCount ?? 0) + (threads?.messages ?? 0);
        mentionCount += (own?.unreadMentionCount ?? 0) + (threads?.mentions ?? 0);
      }
    }
    return { unreadCount, mentionCount };
  }

  /** Direct messages, in the form of a space. */
  static createDMPseudoSpace(sections: readonly SectionView[], unreads: Unreads): ViewSpace {
    return {
      name: 'Messages',
      purpose: '',
      sections,
      groupsThatCanBrowsePublicChannels: SpacePermissionGroup.Everyone,
      groupsThatCanCreateChannels: SpacePermissionGroup.Everyone,
      userIdsThatCanBrowsePublicChannels: [],
      userIdsThatCanCreateChannels: [],
      iconColor: 6,
      iconEmoji: 'direct-message',
      hasIconImage: false,
      iconImageVersion: 0,
      memberships: [],
      ...this.calculateSpaceUnreadCounts(sections, unreads),
      displayOrder: -1,
      isMandatory: false,
      autoMembership: false,
    };
  }

  /** People of connected orgs may write to each other where a connection of theirs allows it. */
  static canSendUserDM(
    me: User | undefined,
    other: User | undefined,
    connections: readonly ExternalConnection[],
  ): boolean {
    if (!me || !other || other.userType === UserType.IntegrationBot) {
      return false;
    }
    const mayWrite = (user: User) =>
      !user.isConnectedUser ||
      connectionsOf(user, connections).some(({ allowDirectMessages }) => allowDirectMessages);
    return mayWrite(me) && mayWrite(other);
  }
}

/** The active connections through which somebody of another org is here. */
export function connectionsOf(
  { connectedUserAssociations = [] }: User,
  connections: readonly ExternalConnection[],
): ExternalConnection[] {
  return connectedUserAssociations.flatMap(
    ({ externalConnectionId }) => connections.find(({ id }) => id === externalConnectionId) ?? [],
  );
}
