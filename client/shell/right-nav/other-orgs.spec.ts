import { Org } from '@common/protocol/people-records';

import { otherOrgs, sumOfUnreads } from './other-orgs';

const org = (id: string) => ({ id, name: id }) as Org;

it('puts pinned orgs first, then the ones visited last, with what waits in each', () => {
  const orgs = ['here', 'never', 'old', 'pin-2', 'new', 'pin-1'].map(org);
  const unreads = new Map([['old', { orgId: 'old', unreadMessages: 4, unreadMentions: 1 }]]);
  const order = { pinnedIds: ['gone', 'pin-1', 'pin-2'], lastLogins: { old: 1, new: 2, 'pin-2': 9 } };

  const others = otherOrgs(orgs, 'here', unreads, order);
  expect(others.map(({ id }) => id)).toEqual(['pin-1', 'pin-2', 'new', 'old', 'never']);
  expect(sumOfUnreads(others.slice(3))).toEqual({ unreadMessages: 4, unreadMentions: 1 });
  expect(otherOrgs(orgs, undefined, unreads, order)).toEqual([]);
});
