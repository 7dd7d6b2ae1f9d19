import { Service, computed, inject, signal } from '@angular/core';

import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';

import { CallLayout } from '../dock/call-layout';
import { CallHelpers } from '../events/call-helpers';
import { StreamApiService } from '../kit/stream-api.service';
import { CallPopOut } from '../pop-out/call-pop-out';
import { PopOutLink } from '../pop-out/pop-out-link';
import { CallSettings } from '../settings/call-settings.service';
import { AloneWatch } from './alone-watch';
import { CallInvitations } from './call-invitations';
import { CallLifecycle } from './call-lifecycle';
import { CallPeople } from './people/call-people';
import { CallReactions } from './call-reactions';
import { CallStore } from './call-store';
import { CallToggles } from './call-toggles';
import { CallDevices } from './choices/call-devices';
import { CallFilter } from './choices/call-filter';
import { ScreenChoice } from './choices/screen-choice';
import { SteeredCall } from './steered-call';

/** The call of this window, for everything that shows it or acts on it. */
@Service()
export class CallFacade implements SteeredCall {
  private readonly state = inject(CallStore).state;
  private readonly stream = inject(StreamApiService);
  private readonly lifecycle = inject(CallLifecycle);
  private readonly people = inject(CallPeople);
  private readonly toggles = inject(CallToggles);
  private readonly reactions = inject(CallReactions);
  private readonly aloneWatch = inject(AloneWatch);
  private readonly background = inject(CallFilter);
  private readonly devices = inject(CallDevices);
  private readonly invitations = inject(CallInvitations);
  private readonly window = inject(CallPopOut);
  private readonly layout = inject(CallLayout);

  readonly call = this.state.call;
  readonly isJoiningCall = this.state.isJoiningCall;
  /** In the call, with the first devices chosen. */
  readonly isCallInitialized = this.stream.isCallInitialized;
  readonly callChannelId = this.state.callChannelId;
  readonly callRoomId = this.state.callRoomId;
  readonly callOrgId = this.state.callOrgId;
  readonly isAudioOnly = computed(() => CallHelpers.isAudioOnlyCall(this.call()));

  readonly startCall = this.lifecycle.startCall;
  readonly joinCall = this.lifecycle.joinCall;
  readonly joinInvitedCall = this.lifecycle.joinInvitedCall;
  readonly joinCallRoom = this.lifecycle.joinCallRoom;
  readonly leaveCall = this.lifecycle.leaveCall;
  readonly stopOutgoingRingtone = this.lifecycle.stopOutgoingRingtone;

  readonly canInvite = this.invitations.canInvite;
  readonly inviteCandidates = this.invitations.inviteCandidates;
  readonly inviteOrgMismatch = this.invitations.inviteOrgMismatch;
  readonly loadInviteCandidates = this.invitations.loadInviteCandidates;
  readonly switchToCallOrg = this.invitations.switchToCallOrg;
  readonly inviteToCall = this.invitations.inviteToCall;
  readonly declineCall = this.invitations.declineCall;
  readonly declineInvitedCall = this.invitations.declineInvitedCall;

  readonly participants = this.state.participants;
  readonly currentCallUsers = this.people.currentCallUsers;
  readonly speakerOrder = this.people.speakerOrder;
  readonly activeSpeaker = this.people.activeSpeaker;
  readonly activeScreenSharer = this.people.activeScreenSharer;
  readonly unpinnedScreenSharers = this.people.unpinnedScreenSharers;
  readonly pinScreenShare = this.people.pinScreenShare;
  readonly unpinScreenShare = this.people.unpinScreenShare;

  readonly isMicrophoneMuted = this.state.isMicrophoneMuted;
  readonly isCameraOff = this.state.isCameraOff;
  readonly isScreenSharing = this.state.isScreenSharing;
  readonly toggleMicrophone = this.toggles.toggleMicrophone;
  readonly toggleCamera = this.toggles.toggleCamera;
  readonly toggleScreenShare = this.toggles.toggleScreenShare;
  readonly screenShareSources = this.state.screenShareSources;
  readonly selectScreenShareSource = inject(ScreenChoice).selectScreenShareSource;
  readonly muteUser = this.toggles.muteUser;

  readonly isHandRaised = this.state.isHandRaised;
  readonly sendReaction = this.reactions.sendReaction;
  readonly raiseHand = this.reactions.raiseHand;

  readonly filter = this.background.filter;
  readonly updateFilter = this.background.updateFilter;
  readonly selectedCameraId = this.devices.selectedCameraId;
  readonly selectedMicrophoneId = this.devices.selectedMicrophoneId;
  readonly selectedSpeakerId = this.devices.selectedSpeakerId;
  readonly updateCameraSource = this.devices.updateCameraSource;
  readonly updateMicrophoneSource = this.devices.updateMicrophoneSource;
  readonly updateSpeakerSource = this.devices.updateSpeakerSource;

  readonly showAloneWarning = this.aloneWatch.showAloneWarning;
  readonly aloneWarningSecondsRemaining = this.aloneWatch.aloneWarningSecondsRemaining;
  readonly stayInCall = this.aloneWatch.stayInCall;

  readonly isPoppedOut = this.state.isPoppedOut;
  readonly popOut = this.window.popOut;
  readonly dockCall = this.window.dockCall;
  readonly selectedLayoutMode = this.layout.selectedLayoutMode;
  readonly updateLayout = this.layout.updateLayout;
  readonly theme = this.layout.theme;
  readonly settings = signal(inject(CallSettings)).asReadonly();
  readonly customEmojis = inject(CustomEmojisFacade).packEmojis;

  constructor() {
    inject(PopOutLink).connect(this);
  }

  resetReaction(sessionId: string): void {
    this.stream.resetReaction(sessionId);
  }

  pinParticipant(sessionId: string): void {
    this.stream.pinParticipant(sessionId);
  }

  removePinParticipant(sessionId: string): void {
    this.stream.removePinParticipant(sessionId);
  }
}
