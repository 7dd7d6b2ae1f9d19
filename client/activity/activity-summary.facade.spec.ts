import { TestBed } from '@angular/core/testing';

import { startSignedIn } from '@client/orgs/testing/signed-in-page';

import { ActivitySummaryFacade } from './activity-summary.facade';

it('counts news only if it stays unread, so that the badge keeps still in a chat that is being read', async () => {
  const page = startSignedIn();
  const activity = TestBed.inject(ActivitySummaryFacade);
  const hear = (version: number, unreadCount: number) =>
    page.bus.publish('MessageReceived', {
      ...{ type: 'UserActivitySummaryUpdated', orgId: 'org-1', unreadCount, version },
      ...{ dms: unreadCount, mentions: 0, threadMessages: 0, replies: 0 },
    });
  hear(1, 1);
  await page.pass(500);
  hear(2, 0);
  await page.pass(1000);
  expect(activity.badgeText()).toBeUndefined();
  hear(3, 1);
  await page.pass(1000);
  expect(activity.badgeText()).toBe('1');
});
