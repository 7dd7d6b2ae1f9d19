import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CurrentCall } from '@client/calls/current-call';
import { CallRoomJoinError } from '@client/calls/state/call-room-join-error';
import { chosenRoom } from '@client/chat/store/calls/chosen-room';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';

import { CallRoomsApi } from '../api/call-rooms-api';
import { callRoomJoinErrorMessages as texts } from '../state/room-texts';
import { RoomLink } from './room-link';

/** Ann, who belongs to two orgs, follows links to rooms. */
function start(orgId = 'org-1', isInCall = false) {
  const getCallRoomOrg = vi.fn(() => Promise.resolve({ orgId, allowVisitors: false }));
  const calls = {
    isThere: signal(isInCall),
    callRoomId: signal(undefined),
    joinCallRoom: vi.fn(() => Promise.resolve()),
    leaveCall: vi.fn(),
  };
  const orgs = { orgsMap: signal(new Map([['org-2', {}]])), loadOrgs: vi.fn(), switchOrgs: vi.fn() };
  const page = startSignedIn([
    { provide: CallRoomsApi, useValue: { getCallRoomOrg } },
    { provide: CurrentCall, useValue: calls },
    { provide: OrgsFacade, useValue: orgs },
    { provide: LaunchDarklyFacade, useValue: { hasFlag: () => signal(true) } },
  ]);
  const link = TestBed.inject(RoomLink);
  const errors = () => page.feedback.errors.map(({ message }) => message);
  return { ...page, link, calls, orgs, getCallRoomOrg, errors };
}

it('puts nobody on air who only followed a link', async () => {
  const { link, calls, feedback } = start();
  feedback.answer = false;
  await link.follow('room');
  expect(calls.joinCallRoom).not.toHaveBeenCalled();
  feedback.answer = true;
  await link.follow('room');
  expect(calls.joinCallRoom).toHaveBeenCalledOnce();
  expect(feedback.confirmations).toHaveLength(2);
});

it('doesn’t ask whoever has just chosen the room, but only once', async () => {
  const { link, feedback } = start();
  chosenRoom.leave('room');
  await link.follow('room');
  expect(feedback.confirmations).toEqual([]);
  await link.follow('room');
  expect(feedback.confirmations).toHaveLength(1);
});

it('asks one question before it leaves a call and goes to another org, and none there', async () => {
  const { link, calls, orgs, feedback, errors } = start('org-2', true);
  await link.follow('room');
  expect(feedback.confirmations).toMatchObject([{ title: 'Leave your current call?' }]);
  expect(calls.leaveCall).toHaveBeenCalledOnce();
  expect(orgs.switchOrgs).toHaveBeenCalledWith('org-2', '/?callRoom=room');
  // The switch has failed, so the page is still in the old org.
  await link.follow('room');
  expect(orgs.switchOrgs).toHaveBeenCalledOnce();
  expect(feedback.confirmations).toHaveLength(1);
  expect(errors()).toEqual([texts.Forbidden]);
});

it('tells why a link leads nowhere', async () => {
  const { link, calls, getCallRoomOrg, errors } = start();
  await link.follow('a room');
  expect(getCallRoomOrg).not.toHaveBeenCalled();
  getCallRoomOrg.mockRejectedValueOnce(new HttpErrorResponse({ status: 404 }));
  await link.follow('room');
  getCallRoomOrg.mockResolvedValueOnce({ orgId: 'org-3', allowVisitors: true });
  await link.follow('room');
  calls.joinCallRoom.mockRejectedValueOnce(new CallRoomJoinError('room', { status: 403 }));
  await link.follow('room');
  expect(errors()).toEqual([texts.NotFound, texts.NotFound, texts.Forbidden, texts.NotInAudience]);
});
