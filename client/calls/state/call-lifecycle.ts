/*
 * Takes a window into a call by several ways and out again, and ties what runs alongside the call
 * to its lifetime. Each way in is described as an `Entrance` and handed to `enter`, which settles
 * duplicates and conflicts, and then to `goThrough`, which joins and calls `follow`. `place` is
 * set before the join and `state.call` after it has succeeded; a join whose `place` has been
 * replaced or cleared is no longer wanted. Leaving clears `place` first and then cleans up in
 * `endCall`.
 */
import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState } from '@ngrx/signals';
import { Subscription, filter, map, merge, takeWhile, timer } from 'rxjs';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { SoundType } from '@client/core/sounds/sound-type';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { ChatTypes } from '@common/protocol/chat-enums';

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

/** After this time nobody's window rings any more. */
const LONGEST_TONE_MS = 45_000;

/** One way into a call. */
interface Entrance {
  /** The id of the chat, the room, or the call to which the person was invited. */
  readonly target: string;
  /** Missing for a call that doesn't run yet. */
  readonly callId?: string;
  readonly channelId?: string;
  readonly roomId?: string;
  readonly join: (options: Pick<JoinOptions, 'devices' | 'isWanted'>) => Promise<Call | undefined>;
  readonly failure: string;
  /** Whether the person hears a tone until somebody comes. */
  readonly rings?: boolean;
  /** The id under which a visitor is in the call. */
  readonly visitorId?: string;
}

interface Place {
  readonly target: string;
  entered: Promise<void>;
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
  /**
   * Each gets the call in `follow` and hands back what has to be undone when the call ends.
   */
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

  /** The call that the person is in, or about to enter. */
  private place: Place | undefined;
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
      join: (options) => this.stream.startCall(chat, options),
      failure: 'Failed to start call',
      rings: chat.type === ChatTypes.Direct && !skipRingtone,
    });

  /** Joins the running call of a chat. */
  readonly joinCall = (chat: ChatReference, address?: CallAddress): Promise<void> =>
    this.enter({
      target: chat.id,
      callId: address?.callId,
      channelId: chat.id,
      join: (options) => this.stream.joinCall(chat, { ...address, ...options }),
      failure: 'Failed to join call',
    });

  readonly joinInvitedCall = (callId: string): Promise<void> =>
    this.enter({
      target: callId,
      join: (options) => this.stream.joinInvitedCall(callId, options),
      failure: 'Failed to join call',
    });

  /** Rejects with a `CallRoomJoinError`. */
  readonly joinCallRoom = (roomId: string): Promise<void> =>
    this.enter({
      target: roomId,
      roomId,
      join: (options) => this.stream.joinCallRoom(roomId, options),
      failure: 'Failed to join call room',
    }).catch(({ cause }: Error) => {
      // `goThrough` wraps the real error as `cause`, and this takes it out again. It is undefined
      // if `enter` refused because another join was under way.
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
      join: async ({ devices }) => this.stream.joinWithCredentials(credentials, { devices, media }),
      failure: 'Failed to join as a visitor',
    });

  /** Does all that belongs to leaving, even if one step fails, and rejects afterwards. */
  readonly leaveCall = async (): Promise<void> => {
    if (this.place) {
      // Cleared before the first wait, so that a join still under way finds itself unwanted and a
      // second `leaveCall` does nothing.
      this.place = undefined;
      await this.endCall();
    }
  };

  readonly stopOutgoingRingtone = (): void => this.sounds.stopLoop();

  /**
   * Cleans up without touching `place`, so that a change of calls can end the old one while the
   * new one stays wanted. Use `leaveCall` to give up the place as well.
   */
  private async endCall(): Promise<void> {
    // Must be read before the state is reset. A join that was given up plays no closing sound.
    const wasInCall = this.state.call() !== undefined;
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
    // The `async` wrapper turns a step that throws at once into a rejection, so the later steps
    // still run. They start in order but don't wait for each other, and the first failure in the
    // list is the one thrown.
    const results = await Promise.allSettled(steps.map(async (step) => step()));
    const failed = results.find((result) => result.status === 'rejected');
    if (failed) {
      throw failed.reason;
    }
  }

  private enter(entrance: Entrance): Promise<void> {
    const { target, callId, failure } = entrance;
    const here = this.state.call()?.id;
    // Asking for the same target again returns the join that is under way or done. Call ids are
    // compared too: in call `c1`, entered through a chat, an invitation to `c1` changes nothing.
    // The check of `here` keeps an undefined id from matching an entrance without `callId`.
    if (this.place && (this.place.target === target || (here && [target, callId].includes(here)))) {
      return this.place.entered;
    }
    // Comes after the check above, so that repeating the pending request is no conflict, while a
    // different target is refused.
    if (this.state.isJoiningCall()) {
      return Promise.reject(new Error(failure));
    }
    const before = this.place;
    const place = { target, entered: Promise.resolve() };
    // Set before `goThrough` is called, because its code up to the first `await` runs at once and
    // `isWanted` compares against this very object.
    this.place = place;
    place.entered = this.goThrough(entrance, place, before);
    return place.entered;
  }

  /** Enters a call. Until the service lets the person in, they stay in the call that they are in. */
  private async goThrough(entrance: Entrance, place: Place, before: Place | undefined): Promise<void> {
    const running = this.state.call();
    // Compares objects, not targets: whoever leaves and enters the same chat again has a new
    // place, and the earlier attempt stays unwanted.
    const isWanted = () => this.place === place;
    this.sounds.stop();
    patchState(this.state, { isJoiningCall: true });
    if (!running) {
      this.setOut(entrance);
    }
    try {
      const call = await entrance.join({
        devices: this.devices.choice,
        // In a change of calls, this is the moment at which the old call ends. The person may
        // leave during that wait, so the wish is checked again before the state is filled for the
        // new call, and once more for the answer.
        isWanted: async () => {
          if (running && isWanted()) {
            await this.quietly(this.endCall());
            if (isWanted()) {
              this.setOut(entrance);
            }
          }
          return isWanted();
        },
      });
      if (call) {
        this.follow(call, entrance.rings);
      } else if (isWanted()) {
        throw new Error('No call to initialize');
      }
    } catch (cause) {
      // Doesn't tell people who have left meanwhile.
      if (!isWanted()) {
        return;
      }
      // If the old call has not been ended yet, it goes on and gets its place back. Otherwise
      // there is nothing to return to, and the half-made state is cleaned up.
      if (running && this.state.call() === running) {
        this.place = before;
        patchState(this.state, { isJoiningCall: false });
      } else {
        await this.leaveQuietly();
      }
      throw new Error(entrance.failure, { cause });
    }
  }

  private setOut({ channelId, roomId, visitorId }: Entrance): void {
    this.desktop.callStart();
    patchState(this.state, {
      isJoiningCall: true,
      callChannelId: channelId,
      callRoomId: roomId,
      ...(visitorId
        ? { ownUserId: visitorId, isVisitor: true }
        : { callOrgId: this.auth.currentOrgId(), ownUserId: this.auth.currentUserId() }),
    });
  }

  private follow(call: Call, rings = false): void {
    patchState(this.state, { call, isJoiningCall: false });
    const following = new Subscription();
    // Stored before anything subscribes, because a follower may end the call at once. The closed
    // subscription then undoes whatever is added to it afterwards.
    this.following = following;
    this.followers.forEach((follower) => following.add(follower.follow(call)));
    following.add(this.aloneWatch.watch(call).subscribe(() => void this.leaveQuietly()));
    following.add(
      call.state.connection$.pipe(filter((state) => state === 'lost')).subscribe(() => this.onLost(call)),
    );
    // Being alone starts the tone. Company or the 45 s timer yields false, which stops it, and the
    // inclusive `takeWhile` ends the stream there, so it doesn't ring again when the others leave
    // later.
    if (rings) {
      following.add(
        merge(isAlone(call), timer(LONGEST_TONE_MS).pipe(map(() => false)))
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
    // Whoever is entering another call goes on with that.
    void this.quietly(this.state.isJoiningCall() ? this.endCall() : this.leaveCall());
  }

  private leaveQuietly(): Promise<void> {
    return this.quietly(this.leaveCall());
  }

  /**
   * Logs a failed clean-up and resolves, so that callers with `void` leave no unhandled rejection
   * and a change of calls goes on.
   */
  private quietly(leaving: Promise<void>): Promise<void> {
    return leaving.catch((error: unknown) =>
      this.logger.warn('[CallFacade] Failed to leave the call cleanly', error),
    );
  }
}
