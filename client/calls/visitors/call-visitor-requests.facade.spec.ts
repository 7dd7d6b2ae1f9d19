/*
 * Runs the facade against a fake service and a fake clock, with requests coming from the first
 * list and from socket messages on the bus. The tests follow a request until it lapses, is
 * answered or is ignored, and check what happens when the org or the room changes.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { VisitorRequest } from '@common/protocol/call-room-records';
import { SocketMessage } from '@common/protocol/socket-message';

import { Call } from '../port/call-port';
import { CallCues } from '../sound/call-cues';
import { CallStore } from '../state/call-store';
import { CallVisitorRequestsFacade } from './call-visitor-requests.facade';
import { VisitorRequestsApi } from './visitor-requests-api';

const ROOM = { id: 'daily', orgId: 'northwind' };
const NOW = Date.parse('2027-01-01T10:00:00.000Z');

/**
 * Negative minutes make a request that has lapsed already: -1 ends at 09:59, a minute before the
 * fake now.
 */
const waiting = (requestId: string, minutes: number): VisitorRequest => ({
  requestId,
  displayName: requestId,
  expiresAt: new Date(NOW + minutes * 60_000).toISOString(),
});

/**
 * Puts the window into the call of a room where the given requests wait already. The fake clock
 * has to start first, because the facade compares expiry times with the current time.
 */
async function start(present: readonly VisitorRequest[] = []) {
  vi.useFakeTimers({ now: NOW });
  const api = {
    getPendingVisitorRequests: vi.fn(async () => present),
    admitVisitor: vi.fn(async (): Promise<void> => undefined),
  };
  const play = vi.fn();
  const showError = vi.fn();
  const currentOrgId = signal('northwind');
  TestBed.configureTestingModule({
    providers: [
      { provide: VisitorRequestsApi, useValue: api },
      { provide: AuthFacade, useValue: { currentOrgId } },
      {
        provide: OrgsFacade,
        useValue: { orgsMap: signal(new Map([['northwind', { name: 'Northwind Labs' }]])) },
      },
      { provide: LaunchDarklyFacade, useValue: { hasFlag: () => signal(true) } },
      { provide: CallCues, useValue: { play } },
      { provide: NotificationService, useValue: { showError } },
      { provide: LoggerService, useValue: { warn: vi.fn() } },
    ],
  });
  const facade = TestBed.inject(CallVisitorRequestsFacade);
  // Ticks run the effects, and the async advance also lets promises settle, such as the reading of
  // the list. The last tick runs effects that follow from its result.
  const pass = async (milliseconds = 0) => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(milliseconds);
    TestBed.tick();
  };
  // An empty call is enough, since the facade just checks that there is one.
  patchState(TestBed.inject(CallStore).state, {
    call: {} as Call,
    callRoomId: ROOM.id,
    callOrgId: ROOM.orgId,
  });
  await pass();
  const hear = (type: string, fields: object, callRoom = ROOM) =>
    TestBed.inject(ServiceBus).publish('MessageReceived', { type, callRoom, ...fields } as SocketMessage);
  return {
    api,
    currentOrgId,
    facade,
    hear,
    pass,
    play,
    showError,
    ids: () => facade.requests().map(({ requestId }) => requestId),
  };
}

afterEach(() => vi.useRealTimers());

describe('visitors who wait', () => {
  it('are listed by how soon they lapse, and vanish then', async () => {
    const { hear, ids, pass, play } = await start([waiting('Vera', 5), waiting('late', -1)]);
    // Otto is heard twice but listed and announced once. Vera came with the first list, which
    // makes no sound, and Zoe knocks at another room, so one sound is left.
    hear('CallRoomVisitorRequested', waiting('Otto', 2));
    hear('CallRoomVisitorRequested', waiting('Otto', 2));
    hear('CallRoomVisitorRequested', waiting('Zoe', 3), { id: 'another', orgId: 'northwind' });
    expect(ids()).toEqual(['Otto', 'Vera']);
    expect(play).toHaveBeenCalledTimes(1);
    // Exactly Otto's two minutes: his timer fires and Vera, with five, stays.
    await pass(120_000);
    expect(ids()).toEqual(['Vera']);
    hear('CallRoomVisitorRequestResolved', { requestId: 'Vera' });
    expect(ids()).toEqual([]);
  });

  // The last two columns are the ids that are left and the number of error messages.
  it.each([
    ['returns if the service could not be told', new HttpErrorResponse({ status: 0 }), ['Vera'], 1],
    [
      'stays away if somebody was faster',
      new HttpErrorResponse({ status: 409, error: { code: 'AlreadyAnswered' } }),
      [],
      0,
    ],
  ])('leave the list at once; whoever was answered %s', async (_, error, left, toasts) => {
    const { api, facade, ids, pass, showError } = await start([waiting('Vera', 5)]);
    api.admitVisitor.mockRejectedValue(error);
    const answering = facade.respond('Vera', 'Admit');
    // Looked at before the answer is awaited, as the row has to go without waiting for the
    // service.
    expect(ids()).toEqual([]);
    await answering;
    await pass();
    expect(ids()).toEqual(left);
    expect(showError).toHaveBeenCalledTimes(toasts);
  });

  it('are only counted in another org, from where nobody can answer', async () => {
    const { api, currentOrgId, facade, hear, ids, pass } = await start([waiting('Vera', 5)]);
    currentOrgId.set('lantern');
    await pass();
    expect(facade.otherOrgName()).toBe('Northwind Labs');
    // The name is left out here, though the facade still holds it.
    expect(facade.requests()).toEqual([{ requestId: 'Vera', expiresAt: waiting('Vera', 5).expiresAt }]);
    await facade.respond('Vera', 'Admit');
    expect(api.admitVisitor).not.toHaveBeenCalled();
    // Ignoring covers those who wait now, so Otto, who comes later, is shown.
    facade.ignore();
    hear('CallRoomVisitorRequested', { ...waiting('Otto', 4), displayName: undefined });
    expect(ids()).toEqual(['Otto']);
    currentOrgId.set('northwind');
    await pass();
    // Coming back drops what was ignored and reads the list again. The service still returns Vera
    // alone, so she reappears, and Otto, who is missing there, is taken as dealt with.
    expect(ids()).toEqual(['Vera']);
  });

  it('are asked for anew when one room follows the other', async () => {
    const { api, ids, pass } = await start([waiting('Vera', 5)]);
    api.getPendingVisitorRequests.mockResolvedValue([waiting('Otto', 5)]);
    // Just the room changes, with no gap between the calls, so Vera has to go without the call
    // ending first.
    patchState(TestBed.inject(CallStore).state, { callRoomId: 'weekly' });
    await pass();
    expect(ids()).toEqual(['Otto']);
  });
});
