import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { ReadInformation } from '@client/chat/store/reading/read-information';
import { ShownChat, ShownThread } from '@client/chat/store/shown-records';
import { Icon } from '@client/ui-kit/icons';
import { ChatTypes } from '@common/protocol/chat-enums';

import { OtherOrg } from '../right-nav/other-orgs';

/** One place that the switcher leads to. */
export interface GoToItem {
  readonly key: string;
  readonly name: string;
  readonly description: string;
  readonly action: 'OpenChannel' | 'OpenSpace' | 'SwitchToOrg' | 'OpenDestination';
  /** The id of the chat, space or org; none for the direct messages. */
  readonly actionData?: string;
  /** A text behind the name. */
  readonly detail?: string;
  /** More words that find it. */
  readonly keywords?: readonly string[];
  readonly icon?: Icon;
  readonly iconColor?: number;
  readonly avatarUrl?: string;
  readonly avatarVersion?: number;
  readonly isDirect?: boolean;
  readonly isMuted?: boolean;
  readonly unreadMentionsOrDMs?: number;
  readonly hasUnreadMessages?: boolean;
  /** The chat to which a thread belongs. */
  readonly parentChannelId?: string;
  /** Set for an item of a feature. */
  readonly run?: () => void;
}

export interface Chats {
  readonly channels: readonly ShownChat[];
  readonly channelMap: ReadonlyMap<string, ShownChat>;
  readonly threads: readonly ShownThread[];
  readonly unreads: ReadonlyMap<string, ReadInformation>;
}

const isThread = ({ type }: ShownChat) => type === ChatTypes.Thread;

function chatItem(id: string, name: string, { unreads }: Chats): GoToItem {
  const { unreadMentionCount = 0, unreadMessageCount = 0 } = unreads.get(id) ?? {};
  return {
    key: `chat ${id}`,
    name,
    description: 'Go to Channel',
    action: 'OpenChannel',
    actionData: id,
    unreadMentionsOrDMs: unreadMentionCount,
    hasUnreadMessages: unreadMessageCount > 0,
  };
}

/** All chats: threads last, each once, whether it is known by itself or only from the list of its channel. */
export function chatItems(chats: Chats): readonly GoToItem[] {
  const { channels, channelMap, threads } = chats;
  const items = channels
    .filter((chat) => !isThread(chat))
    .map(({ id, name, type, isMuted = false }) => ({
      ...chatItem(id, name, chats),
      description: type === ChatTypes.Direct ? 'Go to Message' : 'Go to Channel',
      isDirect: type === ChatTypes.Direct,
      isMuted,
    }));

  const threadItem = (id: string, name: string, parentChannelId: string | undefined, isMuted = false) => {
    const parent = channelMap.get(parentChannelId ?? '');
    return {
      ...chatItem(id, name, chats),
      description: 'Go to Thread',
      parentChannelId,
      iconColor: parent?.channelColor ?? 0,
      isMuted: Boolean(parent?.isMuted) || isMuted,
    };
  };
  const byId = new Map<string, GoToItem>();
  threads.forEach(({ id, name, channelId }) => byId.set(id, threadItem(id, name, channelId)));
  channels
    .filter(isThread)
    .forEach(({ id, name, parentChannelId, isMuted }) =>
      byId.set(id, threadItem(id, name, parentChannelId, isMuted)),
    );
  return [...items, ...byId.values()];
}

export const spaceItem = ({ id, name }: ViewSpace): GoToItem => ({
  key: `space ${id ?? ''}`,
  name,
  description: 'Go to Space',
  action: 'OpenSpace',
  actionData: id,
});

export const orgItem = (org: OtherOrg): GoToItem => ({
  key: `org ${org.id}`,
  name: org.name,
  description: 'Switch to Organization',
  action: 'SwitchToOrg',
  actionData: org.id,
  avatarUrl: org.logoUrl,
  avatarVersion: org.logoVersion,
  iconColor: org.avatarColor,
  unreadMentionsOrDMs: org.unreadMentions,
  hasUnreadMessages: org.unreadMessages > 0,
});

/** Puts those first that wait for the person: direct messages, then mentions, then everything else that is unread. */
export function highPriority(items: readonly GoToItem[]): readonly GoToItem[] {
  const urgencyOf = ({ isDirect, unreadMentionsOrDMs, hasUnreadMessages }: GoToItem) =>
    unreadMentionsOrDMs ? (isDirect ? 3 : 2) : hasUnreadMessages ? 1 : 0;
  return items
    .filter((item) => !item.isMuted && urgencyOf(item) > 0)
    .sort((a, b) => urgencyOf(b) - urgencyOf(a));
}

/** How well a name fits a text: it begins with it, one of its words does, or it contains it. Lower is better. */
function rankOf(name: string, wanted: string): number | undefined {
  const place = name.toLowerCase().indexOf(wanted);
  if (place <= 0) {
    return place < 0 ? undefined : 0;
  }
  return /[\p{L}\p{N}]/u.test(name.charAt(place - 1)) ? 2 : 1;
}

/** The items that contain the text, those with the best names first, since Enter opens the first one. */
export function matchingItems(items: readonly GoToItem[], text: string): readonly GoToItem[] {
  const wanted = text.trim().toLowerCase();
  if (!wanted) {
    return [];
  }
  return items
    .flatMap((item) => {
      const others = [item.description, item.detail ?? '', ...(item.keywords ?? [])];
      const isOther = others.some((other) => other.toLowerCase().includes(wanted));
      const rank = rankOf(item.name, wanted) ?? (isOther ? 3 : undefined);
      return rank === undefined ? [] : [{ item, rank }];
    })
    .sort((a, b) => a.rank - b.rank)
    .map(({ item }) => item);
}
