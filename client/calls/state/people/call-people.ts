/*
 * Keeps the store up to date with the people of a call and derives from it who speaks and whose
 * screen shows. `follow` writes the participants, sharers and recent speakers into the shared
 * `CallStore`, and the computed signals read them from there. It also has the org's records of
 * these people loaded and announces arrivals and departures by sound and on the bus. Ending the
 * subscription it returns stops the updates but leaves the stored values as they are.
 */
import { Service, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';
import { Subscription, distinctUntilChanged, map, throttleTime } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { SoundType } from '@client/core/sounds/sound-type';
import { ObjectUtils } from '@client/core/utils/object-utils';

import { CallBusEvents, CallPresenceChange } from '../../events/call-bus-events';
import { Call, CallEventType, CallParticipant } from '../../port/call-port';
import { CallCues } from '../../sound/call-cues';
import { CallStore } from '../call-store';
import { CallOrg } from './call-org';
import { screenSharersAmong } from './screen-sharers';
import { activeSpeakerOf, speakerOrderOf, withSpeaker } from './speakers';

/** The pause between two updates of the view, since people move and speak all the time. */
const UPDATE_PAUSE_MS = 150;

/** Who is in the call, who speaks and who shares a screen. */
@Service()
export class CallPeople {
  private readonly state = inject(CallStore).state;
  private readonly bus = inject(ServiceBus);
  private readonly cues = inject(CallCues);
  private readonly org = inject(CallOrg);
  private readonly currentOrgId = inject(AuthFacade).currentOrgId;

  private readonly bySession = computed(
    () => new Map(this.state.participants().map((participant) => [participant.sessionId, participant])),
  );

  /** The records of those who are known in the current org. */
  readonly currentCallUsers = computed(
    () => {
      const users = this.org.usersMap();
      // Somebody with two sessions is listed once, and a user without a record is dropped by the
      // empty array.
      return [...new Set(this.state.participants().map(({ userId }) => userId))].flatMap(
        (userId) => users.get(userId) ?? [],
      );
    },
    { equal: ObjectUtils.deepEqual },
  );

  /**
   * The order is built anew at each update, so the comparison by content keeps dependents from
   * running when no rank has changed.
   */
  readonly speakerOrder = computed(
    () => speakerOrderOf(this.state.participants(), this.state.recentSpeakers()),
    { equal: ObjectUtils.deepEqual },
  );
  readonly activeSpeaker = computed(() =>
    activeSpeakerOf(this.state.participants(), this.state.recentSpeakers()),
  );

  /**
   * A pinned screen wins over the latest one. With neither, no screen is active and all sharers
   * count as unpinned.
   */
  private readonly activeSharerId = computed(
    () => this.state.selectedSharerId() ?? this.state.latestSharerId(),
  );
  readonly activeScreenSharer = computed(() => this.bySession().get(this.activeSharerId() ?? ''));
  readonly unpinnedScreenSharers = computed(
    () =>
      this.state
        .screenSharerIds()
        .filter((id) => id !== this.activeSharerId())
        .flatMap((id) => this.bySession().get(id) ?? []),
    { equal: ObjectUtils.deepEqual },
  );

  readonly pinScreenShare = (sessionId: string): void => {
    if (!this.bySession().has(sessionId)) {
      throw new Error('Participant not found to pin screen share');
    }
    // The choice lasts as long as that session shares; the next update of the participants drops
    // it otherwise.
    patchState(this.state, { selectedSharerId: sessionId });
  };

  /** Puts all screens among the other pictures. */
  readonly unpinScreenShare = (): void =>
    patchState(this.state, { selectedSharerId: undefined, latestSharerId: undefined });

  follow(call: Call): Subscription {
    // The first update passes at once and the last one of a pause at its end. With updates at 0,
    // 50 and 100 ms, those of 0 and 100 get through, the latter at 150. Without the trailing one,
    // the view could stay behind until somebody moved again.
    const participants$ = call.state.participants$.pipe(
      throttleTime(UPDATE_PAUSE_MS, undefined, { leading: true, trailing: true }),
    );
    // The new sharers are worked out from the previous ones, which hold the order of beginning.
    // One patch sets both, so sharers and participants agree.
    const following = participants$.subscribe((participants) =>
      patchState(this.state, (state) => ({ participants, ...screenSharersAmong(state, participants) })),
    );
    // Participants also change when they mute or share, so records are asked for only when the
    // list of user ids differs from the last.
    following.add(
      participants$
        .pipe(
          map((participants) => participants.map(({ userId }) => userId)),
          distinctUntilChanged<string[]>(ObjectUtils.deepEqual),
        )
        .subscribe((userIds) => this.loadUsers(userIds)),
    );
    following.add(
      call.state.dominantSpeaker$.subscribe((speaker) => {
        // Silence keeps the last speaker in place, and the person's own voice never enters the
        // list.
        if (speaker && !speaker.isLocalParticipant) {
          patchState(this.state, ({ recentSpeakers }) => ({
            recentSpeakers: withSpeaker(recentSpeakers, speaker.sessionId),
          }));
        }
      }),
    );
    // Taken without the pause, because the events below must be compared with the people present
    // now.
    let present: readonly CallParticipant[] = [];
    following.add(call.state.participants$.subscribe((participants) => (present = participants)));
    // Somebody may have the call open in several windows. Only the first one and the last one are news.
    const follow = (event: CallEventType, kind: CallPresenceChange['kind']) =>
      call.on(event, ({ participant: { userId, sessionId, name } }) => {
        // If a user with session A opens session B, A is found and nothing is told; the same holds
        // when A then leaves. The event's own session is left out, as the list may or may not
        // contain it at that moment.
        if (!present.some((one) => one.userId === userId && one.sessionId !== sessionId)) {
          this.tell(userId, name, kind);
        }
      });
    following.add(follow('call.session_participant_joined', 'Joined'));
    following.add(follow('call.session_participant_left', 'Left'));
    return following;
  }

  /** After a switch of orgs the call's people are strangers, and asking for them would call them deleted. */
  private loadUsers(userIds: readonly string[]): void {
    if (this.state.callOrgId() === this.currentOrgId()) {
      this.org.loadUsers(userIds);
    }
  }

  private tell(userId: string, name: string, kind: CallPresenceChange['kind']): void {
    // Compared by user and not by session, so the person's own other windows make no sound either.
    if (userId !== this.state.ownUserId()) {
      this.cues.play(kind === 'Joined' ? SoundType.CallParticipantEnter : SoundType.CallParticipantLeave);
      this.bus.publish(CallBusEvents.ReceivePresenceChange, { userId, name: name || 'Unknown', kind });
    }
  }
}
