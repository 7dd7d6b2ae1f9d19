import { CollectionState, newCollection } from '@client/core/facade/collection-state';
import {
  ChatMessage,
  ChatSection,
  ExternalUnread,
  GlobalHalvioUserSettings,
  GlobalNotificationSettings,
  HalvioRequest,
  HalvioUserSettings,
  InternalChat,
  Space,
} from '@client/core/records/chat-records';

import { ReadInformation } from './reading/read-information';

/** The chats of the current org, apart from what belongs to a single chat. */
export interface HalvioFacadeState {
  readonly spaces: CollectionState<Space>;
  readonly channels: CollectionState<InternalChat>;
  /** Of all chats, also of those that the store doesn't hold. */
  readonly mutedChatIds: ReadonlySet<string>;
  /** Chats that are being fetched one by one. */
  readonly pendingChannelIds: readonly string[];
  readonly sections: CollectionState<ChatSection>;
  /** Messages shown as the target of a reply. */
  readonly referenceMessages: CollectionState<ChatMessage>;
  readonly referenceMessageIdsLoading: readonly string[];
  readonly globalNotificationSettings: Partial<GlobalNotificationSettings>;
  readonly isRemovingChannelNotificationOverrides: boolean;
  readonly globalHalvioUserSettings: Partial<GlobalHalvioUserSettings>;
  readonly orgHalvioUserSettings: Partial<HalvioUserSettings>;
  /** Addresses of uploaded space icons, and the version that was asked for. */
  readonly spaceIcons: Readonly<Record<string, string>>;
  readonly requestedSpaceIcons: Readonly<Record<string, number | undefined>>;
  readonly halvioRequests: CollectionState<HalvioRequest>;
  readonly externalUnreads: CollectionState<ExternalUnread>;
  readonly unreads: CollectionState<ReadInformation>;
  readonly hasLoadedChannels: boolean;
  readonly hasLoadedLeftNavData: boolean;
  readonly hasLoadedRightNavData: boolean;
  readonly hasLoadedHalvioRequests: boolean;
  readonly hasLoadedOrgHalvioUserSettings: boolean;
}

export const initialFacadeState: HalvioFacadeState = {
  spaces: newCollection(),
  channels: newCollection(),
  mutedChatIds: new Set(),
  pendingChannelIds: [],
  sections: newCollection(),
  referenceMessages: newCollection(),
  referenceMessageIdsLoading: [],
  globalNotificationSettings: {},
  isRemovingChannelNotificationOverrides: false,
  globalHalvioUserSettings: {},
  orgHalvioUserSettings: {},
  spaceIcons: {},
  requestedSpaceIcons: {},
  halvioRequests: newCollection(),
  externalUnreads: newCollection({ idKey: 'orgId' }),
  unreads: newCollection(),
  hasLoadedChannels: false,
  hasLoadedLeftNavData: false,
  hasLoadedRightNavData: false,
  hasLoadedHalvioRequests: false,
  hasLoadedOrgHalvioUserSettings: false,
};
