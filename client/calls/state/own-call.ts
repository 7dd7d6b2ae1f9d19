/*
 * Gathers the state and the actions of a running call into one object for the screen that shows
 * it. It holds no state itself: signals are handed on from the store and from the services that
 * derive them, and actions go straight to the service that carries them out. Subclasses add the
 * settings and can reach the store and the lifecycle. Since the fields call `inject`, an instance
 * has to be created within an injection context.
 */
import { Signal, inject } from '@angular/core';

import { CallLayout } from '../dock/call-layout';
import { StreamApiService } from '../kit/stream-api.service';
import { CallSettingsSource } from '../settings/call-choices';
import { AloneWatch } from './alone-watch';
import { CallLifecycle } from './call-lifecycle';
import { CallReactions } from './call-reactions';
import { CallStore } from './call-store';
import { CallToggles } from './call-toggles';
import { ScreenChoice } from './choices/screen-choice';
import { CallOrg } from './people/call-org';
import { CallPeople } from './people/call-people';

/** What the calls of members and visitors have in common, for the window that takes part. */
export abstract class OwnCall {
  /**
   * The injected fields stand first because initializers run from top to bottom, and the ones
   * below read from them.
   */
  protected readonly state = inject(CallStore).state;
  protected readonly lifecycle = inject(CallLifecycle);
  private readonly stream = inject(StreamApiService);
  private readonly people = inject(CallPeople);
  private readonly toggles = inject(CallToggles);
  private readonly reactions = inject(CallReactions);
  private readonly aloneWatch = inject(AloneWatch);
  private readonly layout = inject(CallLayout);

  /**
   * Left to the subclass, since members and visitors may have different things to choose.
   */
  abstract readonly settings: Signal<CallSettingsSource>;

  readonly call = this.state.call;
  /** Whether the person is in the call, with the first devices chosen. */
  readonly isCallInitialized = this.stream.isCallInitialized;
  readonly leaveCall = this.lifecycle.leaveCall;

  readonly participants = this.state.participants;
  readonly currentCallUsers = this.people.currentCallUsers;
  readonly speakerOrder = this.people.speakerOrder;
  readonly activeSpeaker = this.people.activeSpeaker;
  /**
   * The screen the person has pinned, or else the one that shows by itself.
   */
  readonly activeScreenSharer = this.people.activeScreenSharer;
  readonly unpinnedScreenSharers = this.people.unpinnedScreenSharers;
  /**
   * Handing on the bare function works because `CallPeople` defines it as an arrow function, which
   * keeps its own `this`. An ordinary method would lose it here.
   */
  readonly pinScreenShare = this.people.pinScreenShare;
  readonly unpinScreenShare = this.people.unpinScreenShare;

  readonly isMicrophoneMuted = this.state.isMicrophoneMuted;
  readonly isCameraOff = this.state.isCameraOff;
  readonly isScreenSharing = this.state.isScreenSharing;
  readonly toggleMicrophone = this.toggles.toggleMicrophone;
  readonly toggleCamera = this.toggles.toggleCamera;
  readonly toggleScreenShare = this.toggles.toggleScreenShare;
  /**
   * Set when the desktop app sends its sources, and undefined again as soon as the person answers
   * or cancels.
   */
  readonly screenShareSources = this.state.screenShareSources;
  readonly selectScreenShareSource = inject(ScreenChoice).selectScreenShareSource;
  readonly muteUser = this.toggles.muteUser;

  readonly isHandRaised = this.state.isHandRaised;
  readonly sendReaction = this.reactions.sendReaction;
  readonly raiseHand = this.reactions.raiseHand;

  readonly showAloneWarning = this.aloneWatch.showAloneWarning;
  readonly aloneWarningSecondsRemaining = this.aloneWatch.aloneWarningSecondsRemaining;
  readonly stayInCall = this.aloneWatch.stayInCall;

  readonly selectedLayoutMode = this.layout.selectedLayoutMode;
  readonly updateLayout = this.layout.updateLayout;
  readonly theme = this.layout.theme;
  /**
   * An empty list for visitors, for whom `CallOrg` doesn't create the emoji store.
   */
  readonly customEmojis = inject(CallOrg).customEmojis;

  /**
   * Wrapped in a method, as are the two below, so that the service is called with its own `this`.
   */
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
