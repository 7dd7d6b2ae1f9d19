import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CurrentCall } from '@client/calls/current-call';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { CallRoom, CallRoomSocketMessage } from '@common/protocol/call-room-records';

import { CallRoomsApi } from '../api/call-rooms-api';
import { CallRoomFacade } from './call-room.facade';

const ORG = 'org-1';
const roomOf = (id: string, name = id): CallRoom => ({
  id,
  name,
  callType: 'VideoCall',
  createdByUserId: 'ben',
  createdDateTime: id,
  canManage: true,
});
const goneWith = (status: number) => new HttpErrorResponse({ status });

/** A page whose requests for rooms the test answers. */
function start() {
  const answers: { readonly asked: string; readonly answer: PromiseWithResolvers<unknown> }[] = [];
  const ask = (asked: string) => {
    const answer = Promise.withResolvers<unknown>();
    answers.push({ asked, answer });
    return answer.promise;
  };
  const api = {
    getCallRooms: () => ask('list'),
    getCallRoom: (id: string) => ask(id),
    createCallRoom: () => Promise.resolve('new'),
    revokeCallRoom: () => Promise.resolve(),
  };
  const calls = { isThere: signal(true), callRoomId: signal('a'), joinCallRoom: vi.fn() };
  const page = startSignedIn([
    { provide: CallRoomsApi, useValue: api },
    { provide: CurrentCall, useValue: calls },
  ]);
  const rooms = TestBed.inject(CallRoomFacade);
  return {
    ...page,
    rooms,
    calls,
    names: () => rooms.rooms().map(({ name }) => name),
    asked: () => answers.map(({ asked }) => asked),
    /** Answers the oldest request. */
    reply: async (content: unknown) => {
      const { answer } = answers.shift() ?? {};
      if (content instanceof HttpErrorResponse) {
        answer?.reject(content);
      } else {
        answer?.resolve(content);
      }
      await page.pass();
    },
    hear: (message: CallRoomSocketMessage) => page.bus.publish('MessageReceived', { ...message }),
  };
}

async function startWith(...ids: string[]) {
  const page = start();
  void page.rooms.loadRooms();
  await page.reply(ids.map((id) => roomOf(id)));
  return page;
}

const updated = (id: string, orgId = ORG) =>
  ({ type: 'CallRoomUpdated', callRoom: { id, orgId } }) as const satisfies CallRoomSocketMessage;
const revoked = (id: string) =>
  ({ type: 'CallRoomRevoked', callRoom: { id, orgId: ORG } }) as const satisfies CallRoomSocketMessage;

afterEach(() => vi.useRealTimers());

it('follows the rooms of this org, the newest first', async () => {
  const { hear, reply, names, asked } = await startWith('a', 'b');
  expect(names()).toEqual(['b', 'a']);
  hear(updated('a', 'org-2'));
  hear({ type: 'CallRoomCreated', callRoom: { id: 'b', orgId: ORG } });
  expect(asked()).toEqual([]);
  hear(updated('a'));
  await reply(roomOf('a', 'renamed'));
  hear(updated('c'));
  await reply(roomOf('c'));
  expect(names()).toEqual(['c', 'b', 'renamed']);
  hear(updated('b'));
  await reply(goneWith(403));
  hear({ type: 'CallRoomAccessRemoved', callRoomId: 'c' });
  expect(names()).toEqual(['renamed']);
});

it('reads the list once more when something has changed meanwhile', async () => {
  const { rooms, hear, reply, names } = start();
  hear(updated('a'));
  void rooms.loadRooms();
  hear(updated('a'));
  await reply([]);
  expect(names()).toEqual([]);
  await reply([roomOf('a')]);
  expect(names()).toEqual(['a']);
});

it.each([
  ['known', ['a']],
  ['new', []],
])('a late answer brings no deleted room back, if that was %s', async (_, ids) => {
  const { hear, reply, names } = await startWith(...ids);
  hear(updated('a'));
  hear(revoked('a'));
  await reply(roomOf('a'));
  await reply(goneWith(410));
  expect(names()).toEqual([]);
});

it('a late list drops no room that has come meanwhile', async () => {
  const { rooms, hear, reply, names } = await startWith('a');
  hear(updated('b'));
  void rooms.loadRooms(true);
  await reply(roomOf('b'));
  await reply([roomOf('a')]);
  expect(names()).toEqual(['b', 'a']);
});

it('writes a new room only into the org in which it was made', async () => {
  const { rooms, reply, names, bus, pass } = await startWith();
  const creating = rooms.createCallRoom({ callType: 'VideoCall', audience: { audienceType: 'Org' } });
  await pass();
  bus.publish('ResetData');
  await reply(roomOf('new'));
  await expect(creating).resolves.toBeUndefined();
  expect(names()).toEqual([]);
});

it('asks once before a call ends, however many rooms are chosen', async () => {
  const { rooms, calls, feedback } = await startWith('a', 'b');
  await rooms.joinCallRoom('a');
  expect(feedback.confirmations).toEqual([]);
  await Promise.all([rooms.joinCallRoom('b'), rooms.joinCallRoom('b')]);
  expect(feedback.confirmations).toMatchObject([{ message: expect.stringContaining('Joining “b”') }]);
  feedback.answer = false;
  await rooms.joinCallRoom('b');
  expect(calls.joinCallRoom.mock.calls).toEqual([['a'], ['b'], ['b']]);
});
