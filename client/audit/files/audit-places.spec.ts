import { AuditLocation } from '@common/protocol/audit-records';

import { channelWhereCode, describeAuditLocation, parseWhereCode } from './audit-places';

it.each<[string, AuditLocation | undefined]>([
  ['', undefined],
  ['#news (Team)', { kind: 'PublicChannel', name: 'news', spaceName: 'Team' }],
  ['a public channel', { kind: 'PublicChannel' }],
  ['a private channel (Team)', { kind: 'PrivateChannel', name: 'merger', spaceName: 'Team' }],
  ['a DM', { kind: 'DM' }],
  ['Org Library', { kind: 'OrgLibrary', name: '/' }],
  ['Org Library: Forms/2027', { kind: 'OrgLibrary', name: '/Forms/2027/' }],
])('calls a place "%s"', (text, location) => {
  expect(describeAuditLocation(location)).toBe(text);
});

it('filters by all places of a kind or by one public channel', () => {
  expect(['DM', channelWhereCode('7'), 'Elsewhere', undefined].map(parseWhereCode)).toEqual([
    { kind: 'DM' },
    { kind: 'PublicChannel', channelId: '7' },
    undefined,
    undefined,
  ]);
});
