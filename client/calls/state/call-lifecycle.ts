import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState } from '@ngrx/signals';
import { Subscription, filter, takeWhile } from 'rxjs';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatTypes } from '@client/core/records/chat-enums';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { SoundType } from '@client/core/sounds/sound-type';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { CallAddress } from '../api/calls-api';
import { JoinOptions, StreamApiService, VisitorCredentials } from '../kit/stream-api.service';
import { Call } from '../port/call-port';
import { CallAudio } from '../sound/call-audio';
import { CallCues } from '../sound/call-cues';
import { CallStatistics } from '../statistics/call-statistics';
import { AloneWatch } from './alone-watch';
import { isAlone } from './call-company';
import { lossOf } from './call-loss';
import { CallRoomJoinError } from './call-room-join-error';
import { CallPeople } from './people/call-people';
import { CallReactions } from './call-reactions';
import { CallStore, NO_CALL } from './call-store';
import { CallToggles } from './call-toggles';
import { CallDevices } from './choices/call-devices';
import { CallFilter } from './choices/call-filter';
import { ScreenChoice } from './choices/screen-choice';

/** One way into a call. */
interface Entrance {
  /** The chat, the room, or the call to which the person was invited. */
  readonly target: string;
  readonly channelId?: string;
  readonly roomId?: string;
  readonly join: () => Promise<Call | undefined>;
  readonly failure: string;
  /** The person hears a tone until somebody comes. */
  readonly rings?: boolean;
  /** The id under which a visitor is in the call. */
  readonly visitorId?: string;
}

/** Leads into a call and out of it. A window is in one call at most. */
@Service()
export class CallLifecycle {
  private readonly state = inject(CallStore).state;
  private readonly stream = inject(StreamApiService);
  private readonly auth = inject(AuthFacade);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly sounds = inject(SoundNotificationService);
  private readonly cues = inject(CallCues);
  private readonly notifications = inject(NotificationService);
  private readonly logger = inject(LoggerService);
  private readonly aloneWatch = inject(AloneWatch);
  private readonly devices = inject(CallDevices);
  private readonly followers = [
    inject(CallPeople),
    inject(CallToggles),
    inject(CallReactions),
    inject(ScreenChoice),
    inject(CallAudio),
    inject(CallFilter),
    inject(CallStatistics),
    this.devices,
  ];

  /** Where the person is, or is about to be. */
  private place: { readonly target: string; entered: Promise<void> } | undefined;
  private following = new Subscription();

  constructor() {
    inject(ServiceBus)
      .on('Logout')
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.leaveQuietly());
  }

  /** Starts a call in a chat, or joins the one that runs there. */
  readonly startCall = (chat: ChatReference, skipRingtone = false): Promise<void> =>
    this.enter({
      target: chat.id,
      channelId: chat.id,
      join: () => this.stream.startCall(chat, { devices: this.devices.choice }),
      failure: 'Failed to start call',
      rings: chat.type === ChatTypes.Direct && !skipRingtone,
    });

  /** Joins the running call of a chat. */
  readonly joinCall = (chat: ChatReference, address?: CallAddress): Promise<void> =>
    this.enter({
      target: chat.id,
      channelId: chat.id,
      join: () => this.stream.joinCall(chat, { ...address, devices: this.devices.choice }),
      failure: 'Failed to join call',
    });

  readonly joinInvitedCall = (callId: string): Promise<void> =>
    this.enter({
      target: callId,
      join: () => this.stream.joinInvitedCall(callId, { devices: this.devices.choice }),
      failure: 'Failed to join call',
    });

  /** Rejects with a `CallRoomJoinError`. */
  readonly joinCallRoom = (roomId: string): Promise<void> =>
    this.enter({
      target: roomId,
      roomId,
      join: () => this.stream.joinCallRoom(roomId, { devices: this.devices.choice }),
      failure: 'Failed to join call room',
    }).catch(({ cause }: Error) => {
      throw new CallRoomJoinError(roomId, cause);
    });

  /** Whoever calls this follows the call's connection, since nobody else tells a visitor how it ends. */
  readonly joinAsVisitor = (
    credentials: VisitorCredentials,
    media: NonNullable<JoinOptions['media']>,
  ): Promise<void> =>
    this.enter({
      target: credentials.callId,
      visitorId: credentials.user.id,
      join: async () => this.stream.joinWithCredentials(credentials, { devices: this.devices.choice, media }),
      failure: 'Failed to join as a visitor',
    });

  /** Does all that belongs to leaving, even if one step fails, and rejects afterwards. */
  readonly leaveCall = async (): Promise<void> => {
    if (!this.place) {
      return;
    }
    const wasInCall = this.state.call() !== undefined;
    this.place = undefined;
    patchState(this.state, NO_CALL);
    const steps: (() => unknown)[] = [
      () => this.following.unsubscribe(),
      () => this.desktop.callEnd(),
      () => this.sounds.stopLoop(),
    ];
    if (wasInCall) {
      steps.push(
        () => this.cues.play(SoundType.CallEnd),
        () => this.stream.leaveCall(),
      );
    }
    const results = await Promise.allSettled(steps.map(async (step) => step()));
    const failed = results.find((result) => result.status === 'rejected');
    if (failed) {
      throw failed.reason;
    }
  };

  readonly stopOutgoingRingtone = (): void => this.sounds.stopLoop();

  private enter(entrance: Entrance): Promise<void> {
    const { target, failure } = entrance;
    if (this.place && [this.place.target, this.state.call()?.id].includes(target)) {
      return this.place.entered;
    }
    if (this.state.isJoiningCall()) {
      return Promise.reject(new Error(failure));
    }
    const left = this.leaveQuietly();
    const place = { target, entered: Promise.resolve() };
    this.place = place;
    place.entered = this.goThrough(entrance, left, () => this.place === place);
    return place.entered;
  }

  private async goThrough(entrance: Entrance, left: Promise<void>, isWanted: () => boolean): Promise<void> {
    this.sounds.stop();
    this.desktop.callStart();
    patchState(this.state, {
      isJoiningCall: true,
      callChannelId: entrance.channelId,
      callRoomId: entrance.roomId,
      ...(entrance.visitorId
        ? { ownUserId: entrance.visitorId, isVisitor: true }
        : { callOrgId: this.auth.currentOrgId(), ownUserId: this.auth.currentUserId() }),
    });
    try {
      await left;
      const call = await entrance.join();
      if (!isWanted()) {
        await this.stream.leaveCall();
      }
      if (!call || !isWanted()) {
        throw new Error('No call to initialize');
      }
      this.follow(call, entrance.rings);
    } catch (cause) {
      if (isWanted()) {
        await this.leaveQuietly();
      }
      throw new Error(entrance.failure, { cause });
    }
  }

  private follow(call: Call, rings = false): void {
    patchState(this.state, { call, isJoiningCall: false });
    const following = new Subscription();
    this.following = following;
    this.followers.forEach((follower) => following.add(follower.follow(call)));
    following.add(this.aloneWatch.watch(call).subscribe(() => void this.leaveQuietly()));
    following.add(
      call.state.connection$.pipe(filter((state) => state === 'lost')).subscribe(() => this.onLost(call)),
    );
    if (rings) {
      following.add(
        isAlone(call)
          .pipe(takeWhile(Boolean, true))
          .subscribe((alone) =>
            alone ? this.sounds.playLoop(SoundType.OutgoingRingtone) : this.sounds.stopLoop(),
          ),
      );
    }
  }

  private onLost(call: Call): void {
    if (!this.state.isVisitor()) {
      this.notifications.showError(lossOf(call, this.stream.isCallInitialized()));
    }
    void this.leaveQuietly();
  }

  private leaveQuietly(): Promise<void> {
    return this.leaveCall().catch((error: unknown) =>
      this.logger.warn('[CallFacade] Failed to leave the call cleanly', error),
    );
  }
}
