/*
 * Drives the real facade against fake APIs, socket, call and device preview, with fake timers in
 * place of real waiting. The start function builds the whole set and opens a room, and each test
 * then changes what a mock answers or emits through a subject. The tests follow a visit in order:
 * asking, waiting for an answer, and losing the call.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject } from 'rxjs';

import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';
import { VisitorRequestStatus } from '@common/protocol/call-room-records';

import { CallRoomsApi } from '../api/call-rooms-api';
import { VisitorCall } from './visitor-call';
import { VisitorCallApi } from './visitor-call-api';
import { VisitorCallFacade } from './visitor-call.facade';
import { VisitorDevicePreview } from './visitor-device-preview';
import { VisitorSocket } from './visitor-socket';

/**
 * Visitors are allowed here, otherwise init would end as 'Unavailable' and no test could ask to
 * join.
 */
const ORG = { orgId: 'northwind', orgName: 'Northwind Labs', allowVisitors: true };
const ADMITTED: VisitorRequestStatus = { status: 'Admitted', token: 'opens the call', callId: 'standup' };

/**
 * The code goes into the response body, which is how the two kinds of 409 with a code differ from
 * a bare one.
 */
const refusal = (status: number, code?: string) => new HttpErrorResponse({ status, error: { code } });

async function start() {
  // Has to come before the facade sets its first poll, or that timer would be a real one.
  vi.useFakeTimers();
  const socket = {
    resolved$: new Subject(),
    disconnected$: new Subject<void>(),
    connect: vi.fn(),
    updateToken: vi.fn(),
    disconnect: vi.fn(),
  };
  const api = {
    registerVisitor: vi.fn(async () => ({ visitorUserId: 'vera', token: 'first' })),
    requestToJoin: vi.fn(async () => ({ requestId: 'knock' })),
    getRequest: vi.fn(async (): Promise<VisitorRequestStatus> => ({ status: 'Pending' })),
    cancelRequest: vi.fn(async () => undefined),
  };
  // Starts in a state that doesn't end the visit, so the facade keeps listening until a test emits
  // 'lost'.
  const connection$ = new BehaviorSubject('joining');
  // Tests change this same object after the call has begun, and the facade reads its ending only
  // when the connection is lost.
  const running = { ending: undefined as string | undefined, state: { connection$ } };
  const call = {
    call: signal(running),
    joinAsVisitor: vi.fn(async () => undefined),
    left$: new Subject<void>(),
    end: vi.fn(async () => undefined),
  };
  // The two differ on purpose of the check below: a mix-up of camera and microphone would show in
  // the media passed to the call.
  const preview = { start: vi.fn(), stop: vi.fn(), cameraOn: signal(true), microphoneOn: signal(false) };
  TestBed.configureTestingModule({
    providers: [
      VisitorCallFacade,
      { provide: CallRoomsApi, useValue: { getCallRoomOrg: async () => ORG } },
      { provide: VisitorCallApi, useValue: api },
      { provide: VisitorSocket, useValue: socket },
      { provide: VisitorCall, useValue: call },
      { provide: VisitorDevicePreview, useValue: preview },
      { provide: WindowToken, useValue: new EventTarget() },
      { provide: LoggerService, useValue: { warn: vi.fn(), error: vi.fn() } },
    ],
  });
  const facade = TestBed.inject(VisitorCallFacade);
  // Waits until the room is accepted, since askToJoin does nothing before that.
  await facade.init('daily');
  return {
    api,
    call,
    facade,
    running,
    socket,
    connection$,
    end: () => facade.state.endReason(),
    // Also lets promise callbacks run. Without an argument it runs just what is due now, such as a
    // poll scheduled with no delay.
    pass: (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds),
  };
}

afterEach(() => vi.useRealTimers());

describe('asking to join', () => {
  // Each row holds the status, the code in the body and the expected end reason. In the first row
  // nothing ends: the visitor stays at the form and gets a name error instead.
  it.each([
    [400, undefined, undefined],
    [403, undefined, 'Unavailable'],
    [410, undefined, 'Unavailable'],
    [409, undefined, 'NoOneInCall'],
    [409, 'NotTakingVisitors', 'Unavailable'],
    [409, 'AlreadyKnocked', 'Failed'],
    [429, undefined, 'RateLimited'],
    [500, undefined, 'Failed'],
  ])('answers %s %s with %s', async (status, code, reason) => {
    const { api, end, facade } = await start();
    api.requestToJoin.mockRejectedValue(refusal(status, code));
    await facade.askToJoin(' Vera ');
    expect(api.registerVisitor).toHaveBeenCalledWith('daily', 'Vera');
    expect(end()).toBe(reason);
    expect(facade.state.nameError()).toBe(
      reason ? undefined : "That name can't be used. Please use plain text.",
    );
  });

  it('asks the service only for rooms and names that it could take', async () => {
    const { api, end, facade } = await start();
    // A blank name is dropped without any message, while the next one is refused with a text.
    // Neither reaches the service.
    await facade.askToJoin('  ');
    await facade.askToJoin('<Vera>');
    expect(facade.state.nameError()).toBe("Names can't contain < or >.");
    expect(api.registerVisitor).not.toHaveBeenCalled();
    await facade.init('no.room');
    expect(end()).toBe('Unavailable');
  });

  it('withdraws a knock that is answered after the page has gone', async () => {
    const { api, facade, socket } = await start();
    const answer = Promise.withResolvers<{ requestId: string }>();
    api.requestToJoin.mockReturnValue(answer.promise);
    const asking = facade.askToJoin('Vera');
    // These two turns let the registration resolve and the request go out. If the page went
    // earlier, the facade would stop before requestToJoin and there would be nothing to withdraw.
    await Promise.resolve();
    await Promise.resolve();
    // Destroys the facade, which drops its current visit while the request is still unanswered.
    TestBed.resetTestingModule();
    answer.resolve({ requestId: 'late' });
    await asking;
    expect(api.cancelRequest).toHaveBeenCalledWith('daily', 'late', 'first');
    expect(socket.connect).not.toHaveBeenCalled();
  });
});

describe('waiting', () => {
  it('asks rarely while the socket is up, and often after it broke', async () => {
    const { api, facade, pass, socket } = await start();
    await facade.askToJoin('Vera');
    // One millisecond short of the slow pause, so the socket alone is relied on until then.
    await pass(14_999);
    expect(api.getRequest).toHaveBeenCalledTimes(0);
    await pass(1);
    expect(api.getRequest).toHaveBeenCalledTimes(1);
    socket.disconnected$.next();
    await pass();
    await pass(6000);
    // One question came from the slow poll, one at once after the break, and two more at 3 and 6
    // seconds.
    expect(api.getRequest).toHaveBeenCalledTimes(4);
    facade.cancel();
    expect(api.cancelRequest).toHaveBeenCalledWith('daily', 'knock', 'first');
    // Long enough for either pause, so a timer that survived the cancel would show as a fifth
    // question.
    await pass(60_000);
    expect(api.getRequest).toHaveBeenCalledTimes(4);
  });

  it('joins with what the answer brings, never with what the socket says', async () => {
    const { api, call, facade, pass, socket } = await start();
    await facade.askToJoin('Vera');
    api.getRequest.mockResolvedValue({ ...ADMITTED, visitorToken: 'second' });
    // Carries another request's id. If it weren't ignored, the visit would end here as declined.
    socket.resolved$.next({ requestId: 'of somebody else', outcome: 'Declined' });
    // Only makes the facade ask at once. Its token must not turn up in the join below.
    socket.resolved$.next({ requestId: 'knock', outcome: 'Admitted', token: 'forged' });
    await pass();
    expect(facade.state.phase()).toBe('InCall');
    expect(call.joinAsVisitor).toHaveBeenCalledWith(
      expect.objectContaining({ token: 'opens the call', user: { id: 'vera', name: 'Vera' } }),
      { cameraOn: true, microphoneOn: false },
    );
    call.left$.next();
    expect(facade.state.endReason()).toBe('Left');
    // The answer renewed the visitor token, so the withdrawal has to use 'second' rather than the
    // 'first' from registration.
    expect(api.cancelRequest).toHaveBeenCalledWith('daily', 'knock', 'second');
    expect(socket.disconnect).toHaveBeenCalled();
  });
});

describe('the call', () => {
  it.each([
    ['ended', 'CallEnded'],
    ['removed', 'Removed'],
    ['not-allowed', 'Removed'],
    [undefined, 'Failed'],
  ])('that is lost because of %s ends as %s', async (ending, reason) => {
    const { api, call, connection$, end, facade, pass, running } = await start();
    await facade.askToJoin('Vera');
    api.getRequest.mockResolvedValue(ADMITTED);
    // Reaches the first slow poll, which brings the admission and leads into the call.
    await pass(15_000);
    // Must be set before the connection is lost, because the reason is worked out during that
    // emission.
    running.ending = ending;
    connection$.next('lost');
    expect(end()).toBe(reason);
    expect(call.end).toHaveBeenCalled();
  });
});
