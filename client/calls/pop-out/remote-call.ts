/*
 * Gives the call's own window a call to show, without running one. Plain values arrive as messages
 * and land in `info`; live objects arrive as function calls from the main window and land in
 * writable signals. Actions such as muting are posted as commands and change nothing here: the new
 * value shows once the main window reports it. The constructor gets ready to receive on both paths
 * before it asks for the state.
 */
import { ApplicationRef, Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { patchState, signalState } from '@ngrx/signals';
import { fromEvent, take } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { Call, CallParticipant } from '../port/call-port';
import type { CallSettingsSource } from '../settings/call-choices';
import { SteeredCall } from '../state/steered-call';
import { CallLayoutMode } from '../view/call-layout-mode';
import { CallVisitors } from '../visitors/call-visitors';
import { CALL_EVENTS, CallCommand, CallInfo, INFO_CHANGES, changedBy } from './call-messages';
import { CallWindow, POP_OUT_CLOSED } from './call-window';
import { CallMessage, CallsBroadcastChannel } from './calls-broadcast-channel';

/** The message that tells of leaving needs a moment to get out. */
const LEAVE_MS = 100;

/**
 * Shown until the first 'receive-call-info' arrives. The undefined fields are spelled out because
 * `signalState` makes signals only for the keys it is given.
 */
const NOTHING_KNOWN: CallInfo = {
  isCallInitialized: false,
  isMicrophoneMuted: false,
  isCameraOff: false,
  isScreenSharing: false,
  screenShareSources: undefined,
  isHandRaised: false,
  layout: CallLayoutMode.Auto,
  theme: 'default',
  callUsers: [],
  speakerOrder: {},
  showAloneWarning: false,
  aloneWarningSecondsRemaining: 0,
  customEmojis: [],
  canInvite: false,
  inviteOrgName: undefined,
  candidates: [],
  visitorRequests: [],
  visitorsOrgName: undefined,
  canRemoveVisitors: false,
};

/** The main window's call as the call's own window has it: it shows what it is told, and passes on what is done. */
@Service({ autoProvided: false })
export class RemoteCall implements SteeredCall {
  private readonly page = inject(WindowToken);
  private readonly channel = inject(CallsBroadcastChannel);
  private readonly bus = inject(ServiceBus);
  private readonly logger = inject(LoggerService);
  private readonly notifications = inject(NotificationService);

  /**
   * Written only by `receive`. The signals below are its fields, some under the name that
   * `SteeredCall` uses, such as `layout` as `selectedLayoutMode`.
   */
  private readonly info = signalState(NOTHING_KNOWN);
  readonly isCallInitialized = this.info.isCallInitialized;
  readonly isMicrophoneMuted = this.info.isMicrophoneMuted;
  readonly isCameraOff = this.info.isCameraOff;
  readonly isScreenSharing = this.info.isScreenSharing;
  readonly screenShareSources = this.info.screenShareSources;
  readonly isHandRaised = this.info.isHandRaised;
  readonly selectedLayoutMode = this.info.layout;
  readonly theme = this.info.theme;
  readonly currentCallUsers = this.info.callUsers;
  readonly speakerOrder = this.info.speakerOrder;
  readonly showAloneWarning = this.info.showAloneWarning;
  readonly aloneWarningSecondsRemaining = this.info.aloneWarningSecondsRemaining;
  readonly customEmojis = this.info.customEmojis;
  readonly canInvite = this.info.canInvite;
  readonly inviteCandidates = this.info.candidates;
  /**
   * Only the name of the org is sent, so the object is built again here. Undefined means no
   * mismatch.
   */
  readonly inviteOrgMismatch = computed(() => {
    const orgName = this.info.inviteOrgName();
    return orgName === undefined ? undefined : { orgName };
  });

  /**
   * Exists even if the main window's call has no `visitors`. The link then sends an empty list,
   * and ignores these commands.
   */
  readonly visitors: CallVisitors = {
    requests: this.info.visitorRequests,
    otherOrgName: this.info.visitorsOrgName,
    canRemove: this.info.canRemoveVisitors,
    respond: (requestId, decision) => this.post({ type: 'respond-to-visitor-request', requestId, decision }),
    ignore: () => this.post({ type: 'ignore-visitor-requests' }),
    removeVisitor: (userId) => this.post({ type: 'remove-visitor', userId }),
  };

  readonly controls = 'Member';
  readonly isPoppedOut = signal(true);
  /**
   * This and the signals after it are filled by the functions of `acceptLiveObjects`, since live
   * objects can't go through the channel.
   */
  readonly call = signal<Call | undefined>(undefined);
  readonly participants = signal<readonly CallParticipant[]>([]);
  readonly activeScreenSharer = signal<CallParticipant | undefined>(undefined);
  readonly unpinnedScreenSharers = signal<readonly CallParticipant[]>([]);
  readonly settings = signal<CallSettingsSource | undefined>(undefined);
  readonly activeSpeaker = signal<CallParticipant | undefined>(undefined);

  constructor() {
    // Has to come before the request: the main window takes this page as ready only if it finds
    // `acceptParticipants` on it, and would otherwise hand over no objects.
    this.acceptLiveObjects();
    this.channel.messages$.pipe(takeUntilDestroyed()).subscribe((message) => this.receive(message));
    // Has to come before `post`, which does nothing without an open channel. The id must be the
    // one the main window used: for 'c1' both open 'halvio-call-c1'.
    this.channel.init(inject(ActivatedRoute).snapshot.params['callId']);
    this.post({ type: 'request-call-info' });

    const app = inject(ApplicationRef);
    // Also happens when the page loads again. The main window then counts the call as docked until
    // the new page asks for it.
    fromEvent(this.page, 'pagehide')
      .pipe(take(1))
      .subscribe(() => {
        // Lets go of the pictures. Otherwise the main window would go on playing them for this one.
        app.destroy();
        // The main window recognises the sender by the event's `source`. The message carries
        // nothing but its type.
        this.page.opener?.postMessage(POP_OUT_CLOSED, '*');
      });
  }

  /**
   * Closing leads to 'pagehide', which tells the main window. The call goes on there.
   */
  readonly dockCall = (): void => this.page.close();
  /** Does nothing, since the call is in its own window already. */
  readonly popOut = (): void => undefined;

  /**
   * Unlike `dockCall`, this ends the call in the main window too. The promise resolves before that
   * has happened.
   */
  readonly leaveCall = async (): Promise<void> => {
    this.post({ type: 'leave-call' });
    setTimeout(() => this.page.close(), LEAVE_MS);
  };

  /**
   * A click sends the command, the main window toggles, and 'microphone-status-changed' with
   * `isMuted: true` comes back and sets `isMicrophoneMuted`.
   */
  readonly toggleMicrophone = () => this.post({ type: 'toggle-microphone' });
  readonly toggleCamera = () => this.post({ type: 'toggle-camera' });
  readonly toggleScreenShare = () => this.post({ type: 'toggle-screen-share' });
  /**
   * No source, or an empty one, means that the person has canceled the choice.
   */
  readonly selectScreenShareSource = (source?: string) =>
    this.post(
      source ? { type: 'screen-share-source-selected', source } : { type: 'screen-share-source-canceled' },
    );
  readonly pinScreenShare = (participantSessionId: string) =>
    this.post({ type: 'pin-screen-share', participantSessionId });
  readonly unpinScreenShare = () => this.post({ type: 'unpin-screen-share' });
  readonly pinParticipant = (participantSessionId: string) =>
    this.post({ type: 'pin-participant', participantSessionId });
  readonly removePinParticipant = (participantSessionId: string) =>
    this.post({ type: 'remove-pin-participant', participantSessionId });
  /**
   * The same type goes both ways: as a command from here, and as the report of the new layout from
   * there. That makes no loop, since `receive` posts nothing.
   */
  readonly updateLayout = (layoutMode: CallLayoutMode) =>
    this.post({ type: 'layout-mode-changed', layoutMode });
  readonly muteUser = (userId: string) => this.post({ type: 'mute-user', userId });
  readonly sendReaction = (emojiCode: string) => this.post({ type: 'send-reaction', emojiCode });
  readonly resetReaction = (participantSessionId: string) =>
    this.post({ type: 'reset-reaction', participantSessionId });
  readonly raiseHand = () => this.post({ type: 'send-raise-hand' });
  readonly stayInCall = () => this.post({ type: 'stay-in-call' });
  /**
   * Also makes the main window start to send the candidates, which arrive in `inviteCandidates`.
   * `inviteToCall` stops that.
   */
  readonly loadInviteCandidates = () => this.post({ type: 'request-invite-candidates' });
  readonly inviteToCall = (userIds: readonly string[]) => this.post({ type: 'invite-to-call', userIds });
  readonly switchToCallOrg = () => this.post({ type: 'switch-to-call-org' });

  /**
   * The channel takes any message with a type. The parameter's type is what holds commands to
   * those that `obey` knows.
   */
  private post(command: CallCommand): void {
    this.channel.postMessage(command);
  }

  private acceptLiveObjects(): void {
    // Declared as `CallWindow` so that the compiler notices a function that is left out, which
    // `Object.assign` wouldn't.
    const functions: CallWindow = {
      acceptParticipants: (call, participants) => {
        this.call.set(call);
        this.participants.set(participants);
      },
      acceptScreenShareData: (primarySharer, otherSharers) => {
        this.activeScreenSharer.set(primarySharer);
        this.unpinnedScreenSharers.set(otherSharers);
      },
      acceptActiveSpeaker: (speaker) => this.activeSpeaker.set(speaker),
      acceptSettings: (settings) => this.settings.set(settings),
      showError: (message) => this.notifications.showError(message),
    };
    // The main window reaches these through the reference it got on opening this one. It looks
    // only for `acceptParticipants`, so all of them have to be put there together.
    Object.assign(this.page, functions);
  }

  /**
   * The full state already has the names of `CallInfo` and is taken as it is. A single change is
   * translated first: `{ isMuted: true }` becomes `{ isMicrophoneMuted: true }`.
   */
  private receive({ type, ...fields }: CallMessage): void {
    if (type === 'receive-call-info') {
      patchState(this.info, fields);
    } else if (isKeyOf(INFO_CHANGES, type)) {
      patchState(this.info, changedBy(INFO_CHANGES[type], fields));
    } else if (isKeyOf(CALL_EVENTS, type)) {
      const { event, field } = CALL_EVENTS[type];
      // Published on this window's own bus, so that listeners here get the event just as those in
      // the main window do.
      this.bus.publish(event, fields[field] as never);
    } else {
      // The main window may have been open for long, and be of another version.
      this.logger.warn('Unknown call event type:', type);
    }
  }
}

/**
 * `hasOwn` rather than `in`, because the type comes from outside: 'constructor' is in every plain
 * object by inheritance and would pass as a known message.
 */
const isKeyOf = <Table extends object>(table: Table, key: PropertyKey): key is keyof Table =>
  Object.hasOwn(table, key);
