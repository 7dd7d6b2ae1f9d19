import { Service } from '@angular/core';
import { signalState } from '@ngrx/signals';

import { ScreenShareSource } from '@common/desktop/desktop-bridge';

import { Call, CallParticipant } from '../port/call-port';
import { NO_SCREEN_SHARERS, ScreenSharers } from './people/screen-sharers';

export interface CallStoreState extends ScreenSharers {
  readonly call: Call | undefined;
  readonly isJoiningCall: boolean;
  /** Whether the call shows in a window of its own. */
  readonly isPoppedOut: boolean;
  /** The chat of the call. Missing for people who were invited, since they needn't be in it. */
  readonly callChannelId: string | undefined;
  /** The call room whose call this is. */
  readonly callRoomId: string | undefined;
  /** The org in which the person was when they entered the call. */
  readonly callOrgId: string | undefined;
  /** The person's id in that org, or in the call for a visitor. */
  readonly ownUserId: string | undefined;
  /** Whether the person has no account and is in no org. */
  readonly isVisitor: boolean;
  readonly participants: readonly CallParticipant[];
  /** The sessions of others who have spoken, the last speaker at the end. */
  readonly recentSpeakers: readonly string[];
  /** The screens and windows to choose from, while the desktop app waits for a choice. */
  readonly screenShareSources: readonly ScreenShareSource[] | undefined;
  readonly isMicrophoneMuted: boolean;
  readonly isCameraOff: boolean;
  readonly isScreenSharing: boolean;
  readonly isHandRaised: boolean;
  /** The seconds until somebody who is alone leaves; nothing while no warning shows. */
  readonly aloneSeconds: number | undefined;
}

export const NO_CALL: CallStoreState = {
  ...NO_SCREEN_SHARERS,
  call: undefined,
  isJoiningCall: false,
  isPoppedOut: false,
  callChannelId: undefined,
  callRoomId: undefined,
  callOrgId: undefined,
  ownUserId: undefined,
  isVisitor: false,
  participants: [],
  recentSpeakers: [],
  screenShareSources: undefined,
  isMicrophoneMuted: true,
  isCameraOff: true,
  isScreenSharing: false,
  isHandRaised: false,
  aloneSeconds: undefined,
};

/** All that this window knows of its call. It outlives a switch of orgs, as the call does. */
@Service()
export class CallStore {
  readonly state = signalState(NO_CALL);
}
