import { BusEvents } from '@client/core/bus/service-bus';
import { AudienceEntry } from '@client/orgs/audience/audience-entry';
import { OrgUser } from '@client/orgs/users/org-user';
import { CustomEmoji } from '@client/ui-kit/emoji/emoji-record';
import { ScreenShareSource } from '@common/desktop/desktop-bridge';
import { VisitorRequest } from '@common/protocol/call-room-records';

import '../events/call-bus-events';
import { CallLayoutMode } from '../view/call-layout-mode';
import { CallTheme } from '../view/call-theme';
import { VisitorDecision } from '../visitors/call-visitors';
import { CallMessage } from './calls-broadcast-channel';

/** All that the call's own window shows, besides the people in the call and their pictures. */
export interface CallInfo {
  readonly isCallInitialized: boolean;
  readonly isMicrophoneMuted: boolean;
  readonly isCameraOff: boolean;
  readonly isScreenSharing: boolean;
  readonly screenShareSources: readonly ScreenShareSource[] | undefined;
  readonly isHandRaised: boolean;
  readonly layout: CallLayoutMode;
  readonly theme: CallTheme;
  readonly callUsers: readonly OrgUser[];
  readonly speakerOrder: Readonly<Record<string, number>>;
  readonly showAloneWarning: boolean;
  readonly aloneWarningSecondsRemaining: number;
  readonly customEmojis: readonly CustomEmoji[];
  readonly canInvite: boolean;
  /** The org of the call, if that isn't the open one. */
  readonly inviteOrgName: string | undefined;
  /** The people who can be invited, while the person chooses among them. */
  readonly candidates: readonly AudienceEntry[];
  /** The visitors who wait, without their names while another org is open. */
  readonly visitorRequests: readonly VisitorRequest[];
  readonly visitorsOrgName: string | undefined;
  readonly canRemoveVisitors: boolean;
}

/** The messages that change a part of `CallInfo`. For each of their fields it names the field of the state. */
export const INFO_CHANGES = {
  'is-call-initialized': { isInitialized: 'isCallInitialized' },
  'microphone-status-changed': { isMuted: 'isMicrophoneMuted' },
  'camera-status-changed': { isOff: 'isCameraOff' },
  'screen-share-status-changed': { isActive: 'isScreenSharing' },
  'screen-share-sources-retrieved': { sources: 'screenShareSources' },
  'raise-hand-status-changed': { isRaised: 'isHandRaised' },
  'layout-mode-changed': { layoutMode: 'layout' },
  'theme-changed': { theme: 'theme' },
  'call-users-changed': { users: 'callUsers' },
  'speaker-order-changed': { speakerOrder: 'speakerOrder' },
  'alone-warning-changed': {
    isVisible: 'showAloneWarning',
    secondsRemaining: 'aloneWarningSecondsRemaining',
  },
  'custom-emojis-changed': { customEmojis: 'customEmojis' },
  'can-invite-changed': { canInvite: 'canInvite', inviteOrgName: 'inviteOrgName' },
  'invite-candidates-changed': { candidates: 'candidates' },
  'visitor-requests-changed': {
    requests: 'visitorRequests',
    orgName: 'visitorsOrgName',
    canRemoveVisitors: 'canRemoveVisitors',
  },
} as const satisfies Record<string, Fields>;

type Fields = Readonly<Record<string, keyof CallInfo>>;

/** The fields of such a message, filled from the state. */
export const changeOf = (fields: Fields, info: CallInfo) =>
  Object.fromEntries(Object.entries(fields).map(([field, name]) => [field, info[name]]));

/** The changes of the state that a message tells of: `changeOf` backwards. */
export const changedBy = (fields: Fields, message: Omit<CallMessage, 'type'>): Partial<CallInfo> =>
  Object.fromEntries(Object.entries(fields).map(([field, name]) => [name, message[field]]));

/** The events of the main window's bus that go to the call's own window, with the field that carries each. */
export const CALL_EVENTS = {
  'receive-reaction': { event: 'ReceiveReaction', field: 'reaction' },
  'receive-raise-hand': { event: 'ReceiveRaiseHand', field: 'reaction' },
  'receive-lower-hand': { event: 'ReceiveLowerHand', field: 'userId' },
  'receive-presence-change': { event: 'ReceivePresenceChange', field: 'change' },
} as const satisfies Record<string, { readonly event: keyof BusEvents; readonly field: string }>;

/** The commands that the call's own window sends to the main one. */
export type CallCommand =
  | {
      readonly type:
        | 'request-call-info'
        | 'leave-call'
        | 'toggle-microphone'
        | 'toggle-camera'
        | 'toggle-screen-share'
        | 'unpin-screen-share'
        | 'screen-share-source-canceled'
        | 'send-raise-hand'
        | 'stay-in-call'
        | 'request-invite-candidates'
        | 'switch-to-call-org'
        | 'ignore-visitor-requests';
    }
  | {
      readonly type: 'pin-screen-share' | 'pin-participant' | 'remove-pin-participant' | 'reset-reaction';
      readonly participantSessionId: string;
    }
  | { readonly type: 'screen-share-source-selected'; readonly source: string }
  | { readonly type: 'layout-mode-changed'; readonly layoutMode: CallLayoutMode }
  | { readonly type: 'invite-to-call'; readonly userIds: readonly string[] }
  | { readonly type: 'mute-user' | 'remove-visitor'; readonly userId: string }
  | {
      readonly type: 'respond-to-visitor-request';
      readonly requestId: string;
      readonly decision: VisitorDecision;
    }
  | { readonly type: 'send-reaction'; readonly emojiCode: string };
