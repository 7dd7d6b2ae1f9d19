/*
 * Gathers what can be seen and done in this window's call behind one object. It keeps no state of
 * the call itself: the signals come from the shared call store, and the actions belong to the
 * lifecycle, the invitations and the pop-out, so both are passed on as they are.
 */
import { Service, computed, inject, signal } from '@angular/core';

import { CallHelpers } from '../events/call-helpers';
import { CallPopOut } from '../pop-out/call-pop-out';
import { PopOutLink } from '../pop-out/pop-out-link';
import { MemberCallSettings } from '../settings/member-call-settings.service';
import { CallVisitorRequestsFacade } from '../visitors/call-visitor-requests.facade';
import { CallInvitations } from './call-invitations';
import { OwnCall } from './own-call';
import { SteeredCall } from './steered-call';

/** The call of this window, for everything that shows it or acts on it. */
@Service()
export class CallFacade extends OwnCall implements SteeredCall {
  private readonly invitations = inject(CallInvitations);
  /**
   * Hides nothing global, but inside this class `this.window` is the pop-out and not the browser's
   * window.
   */
  private readonly window = inject(CallPopOut);

  readonly controls = 'Member';
  readonly isJoiningCall = this.state.isJoiningCall;
  readonly callChannelId = this.state.callChannelId;
  readonly callRoomId = this.state.callRoomId;
  readonly callOrgId = this.state.callOrgId;
  readonly isAudioOnly = computed(() => CallHelpers.isAudioOnlyCall(this.call()));
  readonly settings = signal(inject(MemberCallSettings)).asReadonly();

  /**
   * These are references, not wrappers, so they run with the facade as `this` when called on it.
   * What is passed on like this must be a function that keeps its own `this`, such as an arrow
   * function.
   */
  readonly startCall = this.lifecycle.startCall;
  readonly joinCall = this.lifecycle.joinCall;
  readonly joinInvitedCall = this.lifecycle.joinInvitedCall;
  readonly joinCallRoom = this.lifecycle.joinCallRoom;
  readonly stopOutgoingRingtone = this.lifecycle.stopOutgoingRingtone;

  readonly canInvite = this.invitations.canInvite;
  readonly inviteCandidates = this.invitations.inviteCandidates;
  readonly inviteOrgMismatch = this.invitations.inviteOrgMismatch;
  readonly loadInviteCandidates = this.invitations.loadInviteCandidates;
  readonly switchToCallOrg = this.invitations.switchToCallOrg;
  readonly inviteToCall = this.invitations.inviteToCall;
  readonly declineCall = this.invitations.declineCall;
  readonly declineInvitedCall = this.invitations.declineInvitedCall;

  readonly visitors = inject(CallVisitorRequestsFacade);

  readonly isPoppedOut = this.state.isPoppedOut;
  readonly popOut = this.window.popOut;
  readonly dockCall = this.window.dockCall;

  constructor() {
    super();
    // Comes last, since the fields above are set right after `super()`. The link thus receives a
    // facade that is complete.
    inject(PopOutLink).connect(this);
  }
}
