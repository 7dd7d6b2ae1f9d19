import { TestBed } from '@angular/core/testing';

import { HalvioFacade } from '@client/chat/store/halvio-facade';

import { CallsApi } from '../api/calls-api';
import { Call } from '../port/call-port';
import { SilentCall } from '../state/testing/silent-call';
import { WayBack } from './way-back';

const showInvitedCallRinger = vi.fn();
const getCallTokenById = vi.fn();

function enter(ending?: Call['ending']) {
  vi.useFakeTimers();
  [showInvitedCallRinger, getCallTokenById].forEach((mock) => mock.mockReset());
  TestBed.configureTestingModule({
    providers: [
      { provide: HalvioFacade, useValue: { showInvitedCallRinger } },
      { provide: CallsApi, useValue: { getCallTokenById } },
    ],
  });
  const call = Object.assign(new SilentCall('talk', 'video_call'), { ending });
  // Leaves a lost call, as the client does.
  call.connection.subscribe((state) => state === 'lost' && call.connection.next('left'));
  const way = TestBed.inject(WayBack);
  way.keep(call as unknown as Call, 'ben');
  return { call, way };
}
afterEach(() => vi.useRealTimers());

it.each([
  ['lost', undefined, [['talk', 'ben']]],
  ['lost', 'late', [['talk', 'ben']]],
  ['lost', 'removed', []],
  ['left', undefined, []],
] as const)('leads back to a call that is %s (%s): %j', async (state, ending, shown) => {
  const { call, way } = enter(ending);
  call.connection.next(state);
  vi.runAllTimers();
  expect(showInvitedCallRinger.mock.calls).toEqual(shown);
  await way.offerAfterReload();
  expect(getCallTokenById).not.toHaveBeenCalled();
});

it('leads back after a reload only to a call that still runs', async () => {
  for (const [answer, shown] of [
    [Promise.resolve(), [['talk', 'ben']]],
    [Promise.reject(new Error('410')), []],
  ] as const) {
    const { call, way } = enter();
    getCallTokenById.mockReturnValue(answer);
    call.connection.next('left');
    await way.offerAfterReload();
    expect(showInvitedCallRinger.mock.calls).toEqual(shown);
    TestBed.resetTestingModule();
  }
});
