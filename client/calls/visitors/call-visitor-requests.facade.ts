/*
 * Keeps the requests of the active room in one map, which is filled from server events and from a
 * list read on entering, on return to the call's org and on each socket connection. Requests enter
 * through add and leave through forget or clear; forget also remembers the id, so that a late list
 * can't bring it back. Whoever is in another org sees a reduced list and can't answer. Work that
 * waits for the service checks afterwards that the room is still the same.
 */
import { Service, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { conflictCode, retryWhileBusy } from '@client/core/http/retry-while-busy';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { SoundType } from '@client/core/sounds/sound-type';
import { ObjectUtils } from '@client/core/utils/object-utils';
import { withoutKey } from '@client/core/utils/without-key';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { VisitorRequest } from '@common/protocol/call-room-records';

import { CallNotices } from '../pop-out/call-notices';
import { CallCues } from '../sound/call-cues';
import { CallStore } from '../state/call-store';
import { CallVisitors, VisitorDecision } from './call-visitors';
import { CallRoomAddress, VisitorRequestsApi } from './visitor-requests-api';

const FLAGS = [FeatureFlag.EnableCalls, FeatureFlag.EnableCallRooms, FeatureFlag.EnableCallVisitors];

/**
 * Maps a decision to the method of the API that sends it and to the message shown on failure.
 */
const ANSWERS = {
  Admit: { send: 'admitVisitor', failure: "Couldn't let the visitor in." },
  Decline: { send: 'declineVisitor', failure: "Couldn't decline the visitor." },
} as const;

/** The visitors who ask to join the call of a room, while this window is in that call. Everybody in it may answer. */
@Service()
export class CallVisitorRequestsFacade implements CallVisitors {
  private readonly call = inject(CallStore).state;
  private readonly api = inject(VisitorRequestsApi);
  private readonly currentOrgId = inject(AuthFacade).currentOrgId;
  private readonly orgs = inject(OrgsFacade);
  private readonly cues = inject(CallCues);
  private readonly notices = inject(CallNotices);
  private readonly logger = inject(LoggerService);
  private readonly flags = FLAGS.map((flag) => inject(LaunchDarklyFacade).hasFlag(flag));

  /** The room whose call the person is in. Undefined until the service has let them in. */
  private readonly activeRoom = computed(
    (): CallRoomAddress | undefined => {
      // Equal values keep the former object. The checks after an await rely on this, as they
      // compare rooms by identity.
      const [id, orgId] = [this.call.callRoomId(), this.call.callOrgId()];
      return this.call.call() && id && orgId && this.flags.every((flag) => flag())
        ? { id, orgId }
        : undefined;
    },
    { equal: ObjectUtils.deepEqual },
  );
  /**
   * False without a room, so it can't stand for "not in a call".
   */
  private readonly isElsewhere = computed(() => {
    const room = this.activeRoom();
    return room !== undefined && room.orgId !== this.currentOrgId();
  });
  readonly otherOrgName = computed(() =>
    this.isElsewhere()
      ? (this.orgs.orgsMap().get(this.activeRoom()?.orgId ?? '')?.name ?? "the call's organization")
      : undefined,
  );
  readonly canRemove = computed(() => this.activeRoom() !== undefined && !this.isElsewhere());

  private readonly waiting = signal<ReadonlyMap<string, VisitorRequest>>(new Map());
  /**
   * Counts just while the person is in another org; in the call's own org the full list is shown.
   */
  private readonly ignored = signal<ReadonlySet<string>>(new Set());
  /** Requests that were answered here or elsewhere. A list that was read before that may still have them. */
  private readonly answered = new Set<string>();

  /**
   * Compares the times as text, which matches their order in time as long as they share one ISO
   * format and time zone.
   */
  private readonly ordered = computed(() =>
    [...this.waiting().values()].sort((a, b) => (a.expiresAt < b.expiresAt ? -1 : 1)),
  );
  readonly requests = computed(() =>
    this.isElsewhere()
      ? this.ordered()
          .filter(({ requestId }) => !this.ignored().has(requestId))
          .map(({ requestId, expiresAt }) => ({ requestId, expiresAt }))
      : this.ordered(),
  );

  constructor() {
    inject(ServerEvents).on({
      CallRoomVisitorRequested: ({ callRoom, requestId, displayName, expiresAt }) => {
        if (this.isActive(callRoom)) {
          this.hear({ requestId, displayName, expiresAt });
        }
      },
      CallRoomVisitorRequestResolved: ({ callRoom, requestId }) => {
        if (this.isActive(callRoom)) {
          this.forget(requestId);
        }
      },
    });
    inject(ServiceBus)
      .on('SocketConnected')
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.load());
    // Reads the room to run again whenever it changes, leaving included, so requests don't carry
    // over into the next room.
    effect(() => {
      this.activeRoom();
      untracked(() => this.clear());
    });
    effect(() => {
      // Reads the requests when the person enters a room, also straight from another one.
      if (this.activeRoom() && this.canRemove()) {
        // Without untracked, the effect would depend on the waiting requests, which load reads
        // before its first await, and each change of the list would cause another read.
        untracked(() => {
          this.ignored.set(new Set());
          void this.load();
        });
      }
    });
    effect((onCleanup) => {
      // One timer is enough, for the request that lapses first. Forgetting it changes the order,
      // which runs this effect again for the next one. With requests of 2 and 5 minutes, the timer
      // is set to 120,000 ms.
      const [next] = this.ordered();
      if (next) {
        const timer = setTimeout(() => this.forget(next.requestId), timeLeft(next));
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  /** Answers a request. Its row disappears at once, and returns only if the service couldn't be told. */
  readonly respond = async (requestId: string, decision: VisitorDecision): Promise<void> => {
    const room = this.activeRoom();
    // Kept for a failure, since the map no longer has it by then. A second answer to the same
    // request finds nothing here and stops.
    const request = this.waiting().get(requestId);
    if (!room || !request || this.isElsewhere()) {
      return;
    }
    this.forget(requestId);
    const { send, failure } = ANSWERS[decision];
    const isDone = await this.attempt(() => this.api[send](room, requestId), failure);
    if (!isDone && this.activeRoom() === room) {
      // Has to come before add, which skips answered ids. A request that lapsed in the meantime
      // still stays away.
      this.answered.delete(requestId);
      this.add([request]);
    }
  };

  readonly removeVisitor = async (userId: string): Promise<void> => {
    const room = this.activeRoom();
    if (room && !this.isElsewhere()) {
      await this.attempt(() => this.api.removeVisitor(room, userId), "Couldn't remove the visitor.");
    }
  };

  /**
   * A snapshot of the ids: whoever knocks later is shown.
   */
  readonly ignore = (): void => this.ignored.set(new Set(this.waiting().keys()));

  /** Resolves to whether the request was answered, by this person or by somebody who was faster. */
  private async attempt(request: () => Promise<void>, failure: string): Promise<boolean> {
    try {
      await retryWhileBusy(request);
      return true;
    } catch (error) {
      const code = conflictCode(error);
      // A conflict other than Busy means that the matter is settled, so no error is shown and the
      // row stays away.
      if (code && code !== 'Busy') {
        return true;
      }
      this.logger.warn(`[CallVisitorRequestsFacade] ${failure}`, error);
      this.notices.showError(failure);
      return false;
    }
  }

  private isActive({ id, orgId }: { readonly id: string; readonly orgId?: string }): boolean {
    // Takes just the two ids, so further fields of the event's room don't spoil the comparison.
    // Without an active room nothing matches.
    return ObjectUtils.deepEqual(this.activeRoom(), { id, orgId });
  }

  private hear(request: VisitorRequest): void {
    // Has to be read before add. The second check keeps the sound back when add refused the
    // request as answered or lapsed.
    const isNews = !this.waiting().has(request.requestId);
    this.add([request]);
    if (isNews && this.waiting().has(request.requestId)) {
      this.cues.play(SoundType.CallVisitorKnock);
    }
  }

  /** Reads the requests. Those that come meanwhile stay; those that are missing in the answer were dealt with. */
  private async load(): Promise<void> {
    const room = this.activeRoom();
    if (!room || this.isElsewhere()) {
      return;
    }
    // If A and B are known, C knocks during the read and the answer holds just B, then A is
    // forgotten while B and C stay.
    const before = [...this.waiting().keys()];
    try {
      const requests = await this.api.getPendingVisitorRequests(room);
      // An answer for a room that was left meanwhile is dropped.
      if (this.activeRoom() === room) {
        const present = new Set(requests.map(({ requestId }) => requestId));
        before.filter((id) => !present.has(id)).forEach((id) => this.forget(id));
        this.add(requests);
      }
    } catch (error) {
      this.logger.warn('[CallVisitorRequestsFacade] Loading waiting visitors failed', error);
    }
  }

  private add(requests: readonly VisitorRequest[]): void {
    // Every way in passes this check, so neither answered nor lapsed requests get listed. A known
    // id is overwritten and stays one row.
    const waiting = requests.filter((one) => !this.answered.has(one.requestId) && timeLeft(one) > 0);
    this.waiting.update(
      (known) => new Map([...known, ...waiting.map((one) => [one.requestId, one] as const)]),
    );
  }

  /**
   * Also marks ids that aren't listed yet, so a request resolved while the list is being read
   * doesn't turn up with it.
   */
  private forget(requestId: string): void {
    this.answered.add(requestId);
    this.waiting.update((known) => withoutKey(known, requestId));
  }

  private clear(): void {
    this.answered.clear();
    this.waiting.set(new Map());
    this.ignored.set(new Set());
  }
}

/**
 * Milliseconds by this device's clock, zero or less once the request has lapsed.
 */
const timeLeft = ({ expiresAt }: VisitorRequest) => Date.parse(expiresAt) - Date.now();
