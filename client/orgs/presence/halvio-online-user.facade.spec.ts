import { TestBed } from '@angular/core/testing';

import { ME, person, startSignedIn } from '../testing/signed-in-page';
import { HalvioOnlineUserFacade } from './halvio-online-user.facade';

const PRESENCES = 'internalUserPresences';

async function start() {
  const page = startSignedIn();
  const presence = TestBed.inject(HalvioOnlineUserFacade);
  const answer = async (status?: number) => {
    const asked = page.requests(PRESENCES).map((request) => {
      const { userIds } = request.request.body as { userIds: string[] };
      if (status) {
        request.flush(null, { status, statusText: 'no' });
      } else {
        request.flush(
          userIds.map((userId) => ({
            userId,
            internalPresence: userId.startsWith('away') ? 'Away' : 'Active',
            isDoNotDisturbActive: userId === 'snoozed',
          })),
        );
      }
      return userIds;
    });
    await page.pass();
    return asked;
  };
  await page.pass(150);
  page.requests('users/search')[0]?.flush([ME, 'a', 'b', 'away', 'snoozed'].map((id) => person(id)));
  await answer();
  const online = () => [...presence.onlineStatus()].filter(([, { isOnline }]) => isOnline).map(([id]) => id);
  return { ...page, presence, answer, online };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('collects the questions of 150 ms, and asks for nobody twice', async () => {
  const { presence, answer, online, pass } = await start();
  presence.loadUserPresences(['a', 'away']);
  await pass(149);
  presence.loadUserPresences(['snoozed', 'a', 'stranger']);
  await pass(149);
  await expect(answer()).resolves.toEqual([]);
  await pass(1);
  await expect(answer()).resolves.toEqual([['a', 'away', 'snoozed', 'stranger']]);
  expect(online()).toEqual([ME, 'a', 'snoozed']);
  expect(presence.isSnoozed('snoozed')()).toBe(true);
  expect(presence.isOnline('stranger')()).toBe(false);

  presence.loadUserPresences(['a', 'away']);
  await pass(150);
  await expect(answer()).resolves.toEqual([]);
  presence.loadUserPresences(['a'], true);
  await pass(150);
  await expect(answer()).resolves.toEqual([['a']]);
});

it('can ask again after a failure', async () => {
  const { presence, answer, feedback, pass } = await start();
  presence.loadUserPresences(['a']);
  await pass(150);
  await answer(403);
  expect(feedback.errors).toHaveLength(1);
  presence.loadUserPresences(['a']);
  await pass(150);
  await expect(answer()).resolves.toEqual([['a']]);
});

it('asks again by itself when the service had too much to do, but not for people of the former org', async () => {
  const { presence, answer, online, feedback, bus, pass } = await start();
  presence.loadUserPresences(['a']);
  await pass(150);
  await answer(429);
  await pass(1000);
  await answer(500);
  await pass(2000);
  await expect(answer()).resolves.toEqual([['a']]);
  expect(online()).toEqual([ME, 'a']);
  expect(feedback.errors).toHaveLength(1);

  presence.loadUserPresences(['b']);
  await pass(150);
  await answer(500);
  bus.publish('ResetData');
  await pass(1000);
  await expect(answer()).resolves.toEqual([]);
});

it('keeps the dots through an outage until the fresh answer comes', async () => {
  const { presence, answer, online, bus, pass, push } = await start();
  presence.loadUserPresences(['a']);
  await pass(150);
  await answer();
  push({ type: 'InternalUserPresenceChanged', userId: 'away', presence: 'Active' });
  bus.publish('BackOnline');
  await pass(150);
  expect(online()).toEqual([ME, 'a', 'away']);
  await expect(answer()).resolves.toEqual([[ME, 'a']]);
});

it.each([
  [{ type: 'OrgInternalChatOnlineUsersUpdated', usersWhoConnected: ['a', 'b'] }, [ME, 'a', 'b']],
  [
    {
      type: 'OrgInternalChatOnlineUsersUpdated',
      usersWhoConnected: ['a', 'b'],
      usersWhoDisconnected: ['b', ME],
    },
    ['a'],
  ],
  [{ type: 'InternalUserPresenceChanged', userId: 'a', presence: 'Active' }, [ME, 'a']],
  [{ type: 'InternalUserPresenceChanged', userId: ME, presence: 'Away' }, []],
  [{ type: 'InternalUserPresenceChanged', presence: 'Active' }, [ME]],
] as const)('%j', async (message, expected) => {
  const { online, push } = await start();
  push(message);
  expect(online()).toEqual(expected);
});
