/*
 * Takes a visitor through looking up the room, registering, knocking, waiting and joining, and
 * publishes the progress as one signal state. While waiting, a socket message or a timer leads to
 * a status question, and only the answer to that question can open the call. The current visit
 * object is the shared key: code that resumes after an await compares its own visit with it and
 * drops its result if they differ. init has to accept a room before askToJoin does anything.
 */
import { DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState, signalState } from '@ngrx/signals';
import { Subscription, first, fromEvent } from 'rxjs';

import { Call } from '@client/calls/port/call-port';
import { WindowToken } from '@client/core/environment/window-token';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { conflictCode, retryWhileBusy } from '@client/core/http/retry-while-busy';
import { LoggerService } from '@client/core/logging/logger.service';
import { isValidCallRoomId } from '@common/desktop/deep-links';
import { CallType } from '@common/protocol/call-records';
import { CallRoomOrg, VisitorRequestStatus } from '@common/protocol/call-room-records';

import { CallRoomsApi } from '../api/call-rooms-api';
import { VisitorCall } from './visitor-call';
import { VisitorCallApi } from './visitor-call-api';
import { VisitorDevicePreview } from './visitor-device-preview';
import { VisitorEndReason, visitorOutcomeEndReasons } from './visitor-end-copy';
import { VisitorAnswer, VisitorSocket } from './visitor-socket';

export type VisitorCallPhase = 'Loading' | 'Entry' | 'Waiting' | 'Joining' | 'InCall' | 'Ended';

interface VisitorCallState {
  readonly phase: VisitorCallPhase;
  readonly endReason: VisitorEndReason | undefined;
  readonly orgName: string | undefined;
  readonly displayName: string;
  readonly nameError: string | undefined;
  readonly isSubmitting: boolean;
}

/**
 * One request to join. Whoever waits for an answer keeps it, and drops the answer if another one is current by then.
 */
interface Visit {
  /**
   * The object is filled in place and compared by reference, so replacing it with a copy would
   * make the visit look outdated.
   */
  userId: string;
  /**
   * The visitor's own token, not the one for the call. renewToken replaces it when an answer
   * brings a newer one.
   */
  token: string;
  /** The id of the request; empty until the service has taken it. */
  requestId: string;
}

/** The pause between two questions while the socket is up. It tells at once, so they are only for when it doesn't. */
const SLOW_POLL_MS = 15_000;
/**
 * Used while the socket is down, after a question that failed for a passing reason, and when an
 * admission still lacks its token or call id.
 */
const FAST_POLL_MS = 3000;

/** Leads a visitor from a room's link into its call, and out again. It ends with the page. */
@Service({ autoProvided: false })
export class VisitorCallFacade {
  private readonly rooms = inject(CallRoomsApi);
  private readonly api = inject(VisitorCallApi);
  private readonly socket = inject(VisitorSocket);
  private readonly preview = inject(VisitorDevicePreview);
  private readonly call = inject(VisitorCall);
  private readonly logger = inject(LoggerService);

  readonly state = signalState<VisitorCallState>({
    phase: 'Loading',
    endReason: undefined,
    orgName: undefined,
    displayName: '',
    nameError: undefined,
    isSubmitting: false,
  });

  private roomId = '';
  private visit: Visit | undefined;
  /**
   * Assumed true as soon as the request is taken, cleared when the socket disconnects, and set
   * again by an answer to this request.
   */
  private isSocketUp = false;
  /**
   * Lets init drop an org lookup that finishes after the facade was destroyed.
   */
  private isOver = false;
  private poll: ReturnType<typeof setTimeout> | undefined;
  private connection: Subscription | undefined;

  constructor() {
    this.socket.resolved$.pipe(takeUntilDestroyed()).subscribe((answer) => this.hear(answer));
    // An answer may have been missed during the break, so the service is asked at once. Outside
    // the waiting phase this schedules nothing.
    this.socket.disconnected$.pipe(takeUntilDestroyed()).subscribe(() => {
      this.isSocketUp = false;
      this.schedulePoll(0);
    });
    this.call.left$.pipe(takeUntilDestroyed()).subscribe(() => this.leave());
    // Closing a tab doesn't run Angular's destroy hooks, so this event is needed besides the one
    // below.
    fromEvent(inject(WindowToken), 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.goAway());
    inject(DestroyRef).onDestroy(() => {
      this.isOver = true;
      this.goAway();
    });
  }

  /** Begins with a room. If its org is known already, it needn't be looked up. */
  async init(roomId: string, org?: CallRoomOrg): Promise<void> {
    if (!isValidCallRoomId(roomId)) {
      this.end('Unavailable');
      return;
    }
    try {
      const { orgId, orgName, allowVisitors } = org ?? (await this.rooms.getCallRoomOrg(roomId));
      if (this.isOver) {
        return;
      }
      patchState(this.state, { orgName });
      if (orgId && allowVisitors) {
        this.roomId = roomId;
        this.enter();
      } else {
        this.end('Unavailable');
      }
    } catch (error) {
      this.logger.warn('[VisitorCallFacade] Room lookup failed', error);
      this.end('Unavailable');
    }
  }

  async askToJoin(name: string): Promise<void> {
    const displayName = name.trim();
    // The submitting check keeps a second click from registering the visitor twice.
    if (!this.roomId || !displayName || this.state.isSubmitting()) {
      return;
    }
    const nameError = /[<>]/.test(displayName) ? "Names can't contain < or >." : undefined;
    patchState(this.state, { displayName, nameError });
    if (nameError) {
      return;
    }
    // A new object for each attempt makes late answers to an earlier attempt fail the identity
    // check.
    const visit: Visit = { userId: '', token: '', requestId: '' };
    this.visit = visit;
    patchState(this.state, { isSubmitting: true });
    try {
      await this.knock(visit, displayName);
    } catch (error) {
      // The failure of an attempt that was cancelled meanwhile must not move the visitor to the
      // end page.
      if (visit === this.visit) {
        this.refuse(error);
      }
    } finally {
      patchState(this.state, { isSubmitting: false });
    }
  }

  cancel(): void {
    // From the waiting phase only the phase has to go back, as the preview started by enter() is
    // still running.
    this.withdraw();
    patchState(this.state, { phase: 'Entry' });
  }

  leave(): void {
    // Must come before end(), which forgets the visit and with it the id and token that the
    // withdrawal needs.
    this.withdraw();
    this.end('Left');
  }

  askAgain(): void {
    patchState(this.state, { endReason: undefined });
    this.enter();
  }

  private enter(): void {
    patchState(this.state, { phase: 'Entry' });
    this.preview.start();
  }

  private async knock(visit: Visit, displayName: string): Promise<void> {
    const { visitorUserId, token } = await this.api.registerVisitor(this.roomId, displayName);
    Object.assign(visit, { userId: visitorUserId, token });
    // The visitor left during registration. No request exists yet, so there is nothing to
    // withdraw.
    if (visit !== this.visit) {
      return;
    }
    const { requestId } = await retryWhileBusy(() => this.api.requestToJoin(this.roomId, token));
    // Stored before the check, because cancelRequest reads the id from the visit.
    visit.requestId = requestId;
    if (visit !== this.visit) {
      // The visitor has gone meanwhile: without this, somebody would let them in.
      this.cancelRequest(visit);
      return;
    }
    // Has to precede schedulePoll, which sets no timer in any other phase.
    patchState(this.state, { phase: 'Waiting' });
    this.isSocketUp = true;
    this.schedulePoll(SLOW_POLL_MS);
    this.socket.connect(token);
  }

  private refuse(error: unknown): void {
    // Zero stands for a failure without an HTTP response and ends up as 'Failed'.
    const status = isHttpErrorResponse(error) ? error.status : 0;
    // A 409 without a code counts as nobody being in the call. One with another code, such as
    // 'AlreadyKnocked', falls through to 'Failed'.
    const code = conflictCode(error) ?? 'NoOneInCall';
    if (status === 400) {
      // The phase stays as it is, so the visitor can correct the name and send it again.
      this.visit = undefined;
      patchState(this.state, { nameError: "That name can't be used. Please use plain text." });
    } else if ([403, 404, 410].includes(status) || (status === 409 && code === 'NotTakingVisitors')) {
      this.end('Unavailable');
    } else if (status === 409 && code === 'NoOneInCall') {
      this.end('NoOneInCall');
    } else if (status === 429) {
      this.end('RateLimited');
    } else {
      this.logger.warn('[VisitorCallFacade] Ask to join failed', error);
      this.end('Failed');
    }
  }

  private schedulePoll(delay: number): void {
    // At most one poll is pending: a call with 0 replaces a slow poll that had 10 seconds left.
    clearTimeout(this.poll);
    if (this.state.phase() === 'Waiting') {
      this.poll = setTimeout(() => void this.checkStatus(), delay);
    }
  }

  private hear({ requestId, outcome }: VisitorAnswer): void {
    // Skips answers meant for another request, and those that arrive when no visit is current.
    if (!requestId || requestId !== this.visit?.requestId) {
      return;
    }
    this.isSocketUp = true;
    if (outcome === 'Admitted') {
      // The token for the call comes only with the answer to the next question.
      this.schedulePoll(0);
    } else {
      this.end(visitorOutcomeEndReasons[outcome] ?? 'Expired');
    }
  }

  private async checkStatus(): Promise<void> {
    const { visit } = this;
    if (!visit) {
      return;
    }
    // Checked again after the await, since a cancel, an end or a refusal over the socket may have
    // come in between.
    const isLate = () => visit !== this.visit || this.state.phase() !== 'Waiting';
    try {
      const answer = await this.api.getRequest(this.roomId, visit.requestId, visit.token);
      if (isLate()) {
        return;
      }
      // Done before the branches, so that the next question, the join and a later withdrawal use
      // the newest token.
      this.renewToken(visit, answer);
      // An admission without a token or call id can't open the call yet, so it's asked for again
      // after 3 seconds.
      if (answer.status === 'Pending' || (answer.status === 'Admitted' && !isEntrance(answer))) {
        this.schedulePoll(answer.status === 'Pending' && this.isSocketUp ? SLOW_POLL_MS : FAST_POLL_MS);
      } else if (isEntrance(answer)) {
        await this.join(visit, answer);
      } else {
        this.end(visitorOutcomeEndReasons[answer.status] ?? 'Expired');
      }
    } catch (error) {
      if (isLate()) {
        return;
      }
      const status = isHttpErrorResponse(error) ? error.status : 0;
      // A 401, 403 or 404 is final. Others, such as a 500 or a dropped network, are tried again
      // while the visitor waits.
      if (status === 401) {
        this.end('Expired');
      } else if (status === 403 || status === 404) {
        this.end('Unavailable');
      } else {
        this.schedulePoll(FAST_POLL_MS);
      }
    }
  }

  private async join(visit: Visit, { token, callId, callType, streamUserId }: Entrance): Promise<void> {
    patchState(this.state, { phase: 'Joining' });
    // Read before the preview stops, so the choices don't depend on what stopping does to these
    // signals.
    const media = { cameraOn: this.preview.cameraOn(), microphoneOn: this.preview.microphoneOn() };
    this.preview.stop();
    try {
      await this.call.joinAsVisitor(
        {
          token,
          tokenProvider: () => this.refreshStreamToken(visit),
          user: { id: streamUserId ?? visit.userId, name: this.state.displayName() },
          callId,
          callType: callType ?? CallType.VideoCall,
        },
        media,
      );
      if (visit === this.visit) {
        // Comes before the phase change and throws if there is no call, which the catch below
        // turns into 'Failed'.
        this.follow(this.call.call());
        patchState(this.state, { phase: 'InCall' });
      }
    } catch (error) {
      if (visit === this.visit) {
        this.logger.error('[VisitorCallFacade] Joining the call failed', error);
        this.end('Failed');
      }
    }
  }

  private follow(call: Call | undefined): void {
    if (!call) {
      throw new Error('The call is gone');
    }
    this.connection = call.state.connection$
      .pipe(first((state) => state === 'lost' || state === 'left'))
      .subscribe(() => this.end(endOf(call)));
  }

  /** Gets a new token for a line to the call that comes back after the old one has lapsed. */
  private async refreshStreamToken(visit: Visit): Promise<string> {
    const answer = await this.api
      .getRequest(this.roomId, visit.requestId, visit.token)
      .catch((error: unknown) => {
        // Only a 401 ends the visit. Any other failure is just passed on to whoever asked for the
        // token.
        if (visit === this.visit && isHttpErrorResponse(error) && error.status === 401) {
          this.end('CallEnded');
        }
        throw error;
      });
    if (!isEntrance(answer)) {
      if (visit === this.visit) {
        // A status without a reason of its own means 'CallEnded' here, whereas checkStatus uses
        // 'Expired' for a visitor who is still waiting.
        this.end(visitorOutcomeEndReasons[answer.status] ?? 'CallEnded');
      }
      throw new Error(`Visitor no longer admitted (${answer.status})`);
    }
    this.renewToken(visit, answer);
    return answer.token;
  }

  private renewToken(visit: Visit, { visitorToken }: VisitorRequestStatus): void {
    if (visitorToken) {
      // Updated even for a visit that is no longer current, while the socket is told only about
      // the current one.
      visit.token = visitorToken;
      if (visit === this.visit) {
        this.socket.updateToken(visitorToken);
      }
    }
  }

  private end(endReason: VisitorEndReason): void {
    // The first reason stays: if ending the call after 'Removed' is reported as leaving, it can't
    // turn into 'Left'.
    if (this.state.phase() === 'Ended') {
      return;
    }
    this.forget();
    this.connection?.unsubscribe();
    this.preview.stop();
    patchState(this.state, { phase: 'Ended', endReason });
    // Runs also when no call was joined, for example after a refused request. The page doesn't
    // wait for it, and a failure is only logged.
    this.call
      .end()
      .catch((error: unknown) =>
        this.logger.warn('[VisitorCallFacade] Failed to leave the call cleanly', error),
      );
  }

  /** Called when the page closes, or shows something else. Nobody is let in after that. */
  private goAway(): void {
    // A visitor who is still asking or waiting goes back to the form instead of the end page.
    // Without a visit or call nothing happens.
    if (this.state.phase() === 'Joining' || this.state.phase() === 'InCall') {
      this.leave();
    } else if (this.visit) {
      this.cancel();
    }
  }

  private withdraw(): void {
    // Kept in a local because forget() clears the field on the next line.
    const { visit } = this;
    this.forget();
    // Without an id the request is still on its way. knock() then notices that the visit has
    // changed and cancels once the id arrives.
    if (visit?.requestId) {
      this.cancelRequest(visit);
    }
  }

  private forget(): void {
    // Clearing this is what makes answers that are still under way count as outdated.
    this.visit = undefined;
    clearTimeout(this.poll);
    this.socket.disconnect();
  }

  private cancelRequest({ requestId, token }: Visit): void {
    this.api
      .cancelRequest(this.roomId, requestId, token)
      .catch((error: unknown) => this.logger.warn('[VisitorCallFacade] Cancel failed', error));
  }
}

type Entrance = VisitorRequestStatus & { readonly token: string; readonly callId: string };

/**
 * Narrows the type as well, so join and refreshStreamToken can use the token without checking it
 * again.
 */
const isEntrance = (answer: VisitorRequestStatus): answer is Entrance =>
  answer.status === 'Admitted' && !!answer.token && !!answer.callId;

function endOf({ ending }: Call): VisitorEndReason {
  switch (ending) {
    case 'ended':
      return 'CallEnded';
    case 'removed':
    case 'not-allowed':
      return 'Removed';
    // Covers a connection lost with no ending given, as well as endings not named above.
    default:
      return 'Failed';
  }
}
