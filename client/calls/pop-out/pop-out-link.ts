/*
 * Runs in the main window and mirrors its call into the call's own window on two paths: live
 * objects go by function calls on `readyWindow`, plain values as messages on the channel. `update`
 * posts only the groups of values that differ from the last round. Commands from the other window
 * go through `obey`, and an update follows each of them. The full state is sent only as the answer
 * to 'request-call-info'.
 */
import { Service, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { watchState } from '@ngrx/signals';

import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LoggerService } from '@client/core/logging/logger.service';

import { callAttempts } from '../state/call-attempts';
import { CallStore } from '../state/call-store';
import type { SteeredCall } from '../state/steered-call';
import { CALL_EVENTS, CallCommand, CallInfo, INFO_CHANGES, changeOf } from './call-messages';
import { CallPopOut } from './call-pop-out';
import { CallMessage, CallsBroadcastChannel } from './calls-broadcast-channel';

/**
 * One shared array, because `update` compares with `!==`: a new `[]` each time would count as a
 * change and be posted at every update. The same goes for `NO_REQUESTS`.
 */
const NOBODY: CallInfo['candidates'] = [];
const NO_REQUESTS: CallInfo['visitorRequests'] = [];

/** Keeps the call's own window up to date, and does here what the person asks for there. */
@Service()
export class PopOutLink {
  private readonly state = inject(CallStore).state;
  private readonly popOut = inject(CallPopOut);
  private readonly channel = inject(CallsBroadcastChannel);
  private readonly bus = inject(ServiceBus);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly logger = inject(LoggerService);
  private readonly succeeds = callAttempts();

  /**
   * The values as of the last update, undefined before the first. It is kept when the window
   * closes.
   */
  private sent: CallInfo | undefined;
  /**
   * True from 'request-invite-candidates' until 'invite-to-call'. Only in between do the
   * candidates go to the window.
   */
  private readonly isInviting = signal(false);

  /** Call it once, in a constructor. */
  connect(calls: SteeredCall): void {
    // Untracked, since a state watcher can run inside somebody else's effect, which would
    // otherwise come to depend on all that `update` reads.
    const updateNow = () => untracked(() => this.update(calls));
    // `obey` runs the command before it returns its promise, so what changes at once is already in
    // the update that follows. Later results come through the effect or the state watcher.
    this.channel.messages$.pipe(takeUntilDestroyed()).subscribe((message) => {
      void this.succeeds(this.obey(message as CallCommand, calls));
      updateNow();
    });
    // Catches the signals that aren't part of the store's state, which `watchState` doesn't see.
    effect(() => this.update(calls));
    // Effects are late in a window that nobody sees, because browsers slow its timers.
    watchState(this.state, updateNow);
    // A 'ReceiveLowerHand' with the payload 'ben' goes out as `{ type: 'receive-lower-hand',
    // userId: 'ben' }`. Events that come while the call is docked are dropped.
    for (const [type, { event, field }] of Object.entries(CALL_EVENTS)) {
      this.bus
        .on(event)
        .pipe(takeUntilDestroyed())
        .subscribe((payload) => calls.isPoppedOut() && this.channel.postMessage({ type, [field]: payload }));
    }
  }

  private update(calls: SteeredCall): void {
    const call = calls.call();
    if (!call || !calls.isPoppedOut()) {
      return;
    }
    // Read before the calls below, not within them: `readyWindow?.` skips its arguments while
    // there is no window, and the effect would then not depend on these signals.
    const participants = calls.participants();
    const [sharer, otherSharers] = [calls.activeScreenSharer(), calls.unpinnedScreenSharers()];
    const [speaker, settings] = [calls.activeSpeaker(), calls.settings()];
    // Undefined while the page is loading. Nothing is lost by that, because the page asks for the
    // call once it is ready, and the update after that request hands over the objects.
    const { readyWindow } = this.popOut;
    readyWindow?.acceptParticipants(call, participants);
    readyWindow?.acceptScreenShareData(sharer, otherSharers);
    readyWindow?.acceptActiveSpeaker(speaker);
    if (settings) {
      readyWindow?.acceptSettings(settings);
    }

    const [info, before] = [this.infoOf(calls), this.sent];
    this.sent = info;
    for (const [type, fields] of Object.entries(INFO_CHANGES)) {
      // One changed field sends its whole group: when the seconds go from 10 to 9, `isVisible` is
      // sent along. With nothing to compare to, nothing is posted.
      if (before && Object.values(fields).some((name: keyof CallInfo) => info[name] !== before[name])) {
        this.channel.postMessage({ type, ...changeOf(fields, info) });
      }
    }
  }

  /**
   * As it is `async`, an error thrown by a command becomes a rejected promise for `succeeds`, and
   * the update after it still runs.
   */
  private async obey(message: CallCommand, calls: SteeredCall): Promise<unknown> {
    switch (message.type) {
      case 'request-call-info':
        // Comes first, since a window that loads again has said goodbye before and counts as
        // docked. `update` would return early and the window would get no participants.
        this.popOut.welcome();
        // Uses the field names of `CallInfo` itself, unlike the messages for single changes, which
        // have names of their own.
        return this.channel.postMessage({ type: 'receive-call-info', ...this.infoOf(calls) });
      case 'leave-call':
        return calls.leaveCall();
      case 'toggle-microphone':
        return calls.toggleMicrophone();
      case 'toggle-camera':
        return calls.toggleCamera();
      case 'toggle-screen-share':
        return calls.toggleScreenShare();
      case 'screen-share-source-selected':
        return calls.selectScreenShareSource(message.source);
      case 'screen-share-source-canceled':
        return calls.selectScreenShareSource();
      case 'pin-screen-share':
        return calls.pinScreenShare(message.participantSessionId);
      case 'unpin-screen-share':
        return calls.unpinScreenShare();
      case 'pin-participant':
        return calls.pinParticipant(message.participantSessionId);
      case 'remove-pin-participant':
        return calls.removePinParticipant(message.participantSessionId);
      case 'reset-reaction':
        return calls.resetReaction(message.participantSessionId);
      case 'layout-mode-changed':
        return calls.updateLayout(message.layoutMode);
      case 'mute-user':
        return calls.muteUser(message.userId);
      case 'send-reaction':
        return calls.sendReaction(message.emojiCode);
      case 'send-raise-hand':
        return calls.raiseHand();
      case 'stay-in-call':
        return calls.stayInCall();
      case 'request-invite-candidates':
        this.isInviting.set(true);
        return calls.loadInviteCandidates();
      case 'invite-to-call':
        this.isInviting.set(false);
        return calls.inviteToCall(message.userIds);
      case 'switch-to-call-org':
        this.desktop.focusWindow();
        return calls.switchToCallOrg();
      case 'respond-to-visitor-request':
        return calls.visitors?.respond(message.requestId, message.decision);
      case 'ignore-visitor-requests':
        return calls.visitors?.ignore();
      case 'remove-visitor':
        return calls.visitors?.removeVisitor(message.userId);
      default:
        return this.logger.warn('Unknown call event type:', (message as CallMessage).type);
    }
  }

  /**
   * The values cross a `BroadcastChannel`, so they have to be ones that can be copied. Without
   * `visitors` there are no requests and no right to remove anybody.
   */
  private infoOf(calls: SteeredCall): CallInfo {
    return {
      isCallInitialized: calls.isCallInitialized(),
      isMicrophoneMuted: calls.isMicrophoneMuted(),
      isCameraOff: calls.isCameraOff(),
      isScreenSharing: calls.isScreenSharing(),
      screenShareSources: calls.screenShareSources(),
      isHandRaised: calls.isHandRaised(),
      layout: calls.selectedLayoutMode(),
      theme: calls.theme(),
      callUsers: calls.currentCallUsers(),
      speakerOrder: calls.speakerOrder(),
      showAloneWarning: calls.showAloneWarning(),
      aloneWarningSecondsRemaining: calls.aloneWarningSecondsRemaining(),
      customEmojis: calls.customEmojis(),
      canInvite: calls.canInvite(),
      inviteOrgName: calls.inviteOrgMismatch()?.orgName,
      candidates: this.isInviting() ? calls.inviteCandidates() : NOBODY,
      visitorRequests: calls.visitors?.requests() ?? NO_REQUESTS,
      visitorsOrgName: calls.visitors?.otherOrgName(),
      canRemoveVisitors: calls.visitors?.canRemove() ?? false,
    };
  }
}
