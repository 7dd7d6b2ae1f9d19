import { InjectionToken, Signal } from '@angular/core';

import { ScreenShareSource } from '@common/desktop/desktop-bridge';

import { AudienceEntry } from '@client/orgs/audience/audience-entry';
import { OrgUser } from '@client/orgs/users/org-user';
import { CustomEmoji } from '@client/ui-kit/emoji/emoji-record';

import { Call, CallParticipant } from '../port/call-port';
import type { CallSettingsSource } from '../settings/call-choices';
import { CallVisitors } from '../visitors/call-visitors';
import { CallControls } from '../view/call-controls';
import { CallLayoutMode } from '../view/call-layout-mode';
import { CallTheme } from '../view/call-theme';

/**
 * The call as its screen shows and steers it. `CallFacade` is the one of the main window; the call's own window has
 * one that passes everything on to there, and a visitor's page one without an org.
 */
export interface SteeredCall {
  /** Visitors can neither mute others nor move the call into another window. */
  readonly controls: CallControls;
  readonly call: Signal<Call | undefined>;
  /** Whether the call has a window of its own. */
  readonly isPoppedOut: Signal<boolean>;
  readonly isCallInitialized: Signal<boolean>;
  readonly participants: Signal<readonly CallParticipant[]>;
  readonly currentCallUsers: Signal<readonly OrgUser[]>;
  readonly speakerOrder: Signal<Readonly<Record<string, number>>>;
  readonly activeSpeaker: Signal<CallParticipant | undefined>;
  readonly activeScreenSharer: Signal<CallParticipant | undefined>;
  readonly unpinnedScreenSharers: Signal<readonly CallParticipant[]>;
  readonly selectedLayoutMode: Signal<CallLayoutMode>;
  readonly theme: Signal<CallTheme>;
  /** What the person can choose for the call. */
  readonly settings: Signal<CallSettingsSource | undefined>;
  readonly isMicrophoneMuted: Signal<boolean>;
  readonly isCameraOff: Signal<boolean>;
  readonly isScreenSharing: Signal<boolean>;
  /** Set while the desktop app waits for the person to choose what to share. */
  readonly screenShareSources: Signal<readonly ScreenShareSource[] | undefined>;
  readonly isHandRaised: Signal<boolean>;
  readonly showAloneWarning: Signal<boolean>;
  readonly aloneWarningSecondsRemaining: Signal<number>;
  /** The org's own emoji. */
  readonly customEmojis: Signal<readonly CustomEmoji[]>;
  readonly canInvite: Signal<boolean>;
  /** The org of the call, if that isn't the open one. */
  readonly inviteOrgMismatch: Signal<{ readonly orgName: string } | undefined>;
  readonly inviteCandidates: Signal<readonly AudienceEntry[]>;
  /** The visitors who want to join. Missing for visitors themselves. */
  readonly visitors?: CallVisitors;

  leaveCall(): Promise<void>;
  /** Moves the call into a window of its own. Browsers allow it only right after a click. */
  popOut(): void;
  /** Brings the call back into the main window. */
  dockCall(): void;
  toggleMicrophone(): unknown;
  toggleCamera(): unknown;
  toggleScreenShare(): unknown;
  /** Without an id the person has cancelled. */
  readonly selectScreenShareSource: (sourceId?: string) => void;
  pinScreenShare(sessionId: string): void;
  unpinScreenShare(): void;
  pinParticipant(sessionId: string): void;
  removePinParticipant(sessionId: string): void;
  updateLayout(mode: CallLayoutMode): void;
  muteUser(userId: string): unknown;
  sendReaction(emojiCode: string): unknown;
  resetReaction(sessionId: string): void;
  raiseHand(): unknown;
  stayInCall(): void;
  loadInviteCandidates(): void;
  /** Called after each choice of people, also if nobody was chosen. */
  inviteToCall(userIds: readonly string[]): unknown;
  switchToCallOrg(): void;
}

export const STEERED_CALL = new InjectionToken<SteeredCall>('STEERED_CALL');
