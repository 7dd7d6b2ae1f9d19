import { CollectionState, newCollection } from '@client/core/facade/collection-state';
import { CallSession } from '@common/protocol/call-records';
import {
  Announcement,
  ChatSection,
  ExternalUnread,
  GlobalHalvioUserSettings,
  GlobalNotificationSettings,
  HalvioRequest,
  HalvioUserSettings,
  Space,
} from '@common/protocol/chat-records';
import { SlashCommand } from '@common/protocol/org-records';

import { ReadInformation } from './reading/read-information';
import { ShownChat, ShownMessage } from './shown-records';

/** The chats of the current org, apart from what belongs to a single chat. */
export interface HalvioFacadeState {
  readonly spaces: CollectionState<Space>;
  readonly channels: CollectionState<ShownChat>;
  /** The ids of all muted chats, also of those that the store doesn't hold. */
  readonly mutedChatIds: ReadonlySet<string>;
  /**
   * The ids of the person's chats as the service lists them, and of those that they have opened or heard of since. Others
   * are direct messages that they have hidden, and that are held since activity, say, has named them.
   */
  readonly listedChatIds: ReadonlySet<string>;
  readonly sections: CollectionState<ChatSection>;
  /** Messages shown as the target of a reply. */
  readonly referenceMessages: CollectionState<ShownMessage>;
  readonly globalNotificationSettings: Partial<GlobalNotificationSettings>;
  readonly isRemovingChannelNotificationOverrides: boolean;
  readonly globalHalvioUserSettings: Partial<GlobalHalvioUserSettings>;
  readonly orgHalvioUserSettings: Partial<HalvioUserSettings>;
  /** Addresses of uploaded space icons. */
  readonly spaceIcons: Readonly<Record<string, string>>;
  readonly halvioRequests: CollectionState<HalvioRequest>;
  readonly externalUnreads: CollectionState<ExternalUnread>;
  readonly unreads: CollectionState<ReadInformation>;
  readonly hasLoadedChannels: boolean;
  readonly announcements: CollectionState<Announcement>;
  readonly callSessions: CollectionState<CallSession>;
  /** The commands that apps offer, by the id of the chat. Those of the whole org have an empty id. */
  readonly slashCommands: ReadonlyMap<string, readonly SlashCommand[]>;
}

export const initialFacadeState: HalvioFacadeState = {
  spaces: newCollection(),
  channels: newCollection(),
  mutedChatIds: new Set(),
  listedChatIds: new Set(),
  sections: newCollection(),
  referenceMessages: newCollection(),
  globalNotificationSettings: {},
  isRemovingChannelNotificationOverrides: false,
  globalHalvioUserSettings: {},
  orgHalvioUserSettings: {},
  spaceIcons: {},
  halvioRequests: newCollection(),
  externalUnreads: newCollection({ idKey: 'orgId' }),
  unreads: newCollection(),
  hasLoadedChannels: false,
  announcements: newCollection(),
  callSessions: newCollection(),
  slashCommands: new Map(),
};
