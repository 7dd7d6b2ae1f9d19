import { TestBed } from '@angular/core/testing';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ActivityItem } from '@common/protocol/activity-records';

import { ActivityApi } from '../activity-api';
import { ActivityFacade } from './activity.facade';

const entries = Array.from({ length: 600 }, (_, index) => {
  const id = String(999 - index);
  return { id, activityDateTime: id, channelId: 'channel', message: { id }, type: 'Mention' };
}) as unknown as readonly ActivityItem[];

it('reads a list again as far as somebody has scrolled, also beyond the largest page', async () => {
  const getUserActivity = async (top: number, cursor = '0') => {
    const end = Number(cursor) + Math.min(top, 200);
    return {
      items: entries.slice(Number(cursor), end),
      nextCursor: String(end),
      hasMore: end < entries.length,
    };
  };
  const page = startSignedIn([
    { provide: ActivityApi, useValue: { getUserActivity } },
    {
      provide: HalvioDataState,
      useValue: { loadChannel: async () => undefined, loadCallSessionsForMessages: async () => undefined },
    },
    { provide: UsersFacade, useValue: { loadUsersByIds: () => undefined } },
  ]);
  const activity = TestBed.inject(ActivityFacade);
  activity.open();
  await page.pass();
  while (activity.items().length < 450) {
    await activity.loadNextPage();
  }
  page.bus.publish('SocketConnected');
  await page.pass();
  expect(activity.items()).toHaveLength(450);
  expect(activity.hasMore()).toBe(true);
});
