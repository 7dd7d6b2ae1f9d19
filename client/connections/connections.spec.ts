import { ExternalConnectionActivity } from '@common/protocol/connection-records';
import { ExternalConnection } from '@common/protocol/org-records';

import { shownActivities } from './activity/shown-activities';
import { actedByLine, approvedByLine, requestedByLine } from './connection-lines';
import { foundPeople } from './members/external-people';
import { ExternalConnectionSettingText } from './settings/external-connection-setting-text';

const host = { id: 'host', name: 'Northwind' };
const open = {
  orgId: 'host',
  org: host,
  recipientEmail: 'kaya@lantern.example',
  recipientOrgName: 'Lantern',
} as ExternalConnection;
const connected = {
  ...open,
  externalOrgId: 'invited',
  externalOrg: { id: 'invited', name: 'Lantern Studio' },
};
const ann = { fullName: 'Ann Keller', email: 'ann@northwind.example' };
const kaya = { fullName: '', email: 'kaya@lantern.example' };

describe('the log of a connection', () => {
  const entry = (fields: Partial<ExternalConnectionActivity>) =>
    ({ userOrgId: 'host', user: ann, ...fields }) as ExternalConnectionActivity;

  it('tells of a change and its approval in one entry, whichever was loaded first', () => {
    const change = entry({ id: '2', activity: 'SettingsChanged', amendmentId: 'a', timestamp: '2026-02-02' });
    const approval = entry({
      id: '3',
      activity: 'AmendmentApproved',
      amendmentId: 'a',
      user: kaya,
      timestamp: '2026-02-03',
    });
    const others = [
      entry({ id: '1', activity: 'Initiate', timestamp: '2026-02-01' }),
      entry({ id: '4', activity: 'MembershipChanged', amendmentId: 'b', timestamp: '2026-02-04' }),
    ];
    for (const entries of [
      [change, approval],
      [approval, change],
    ]) {
      const shown = shownActivities([...others, ...entries]);
      expect(shown.map(({ id }) => id)).toEqual(['4', '2', '1']);
      expect(shown.map(({ approvedByUser }) => approvedByUser)).toEqual([undefined, kaya, undefined]);
    }
  });

  it('says who acted, for which org', () => {
    const timestamp = new Date(2026, 5, 9, 13, 5).toISOString();
    const time = '06/09/26 at 1:05 PM';
    expect(actedByLine(connected, { user: ann, userOrgId: 'host', timestamp })).toBe(
      `By Ann Keller at Northwind · ${time}`,
    );
    expect(actedByLine(open, { userOrgId: 'invited', timestamp })).toBe(
      `By kaya@lantern.example at Lantern · ${time}`,
    );
    expect(actedByLine(undefined, { user: ann, userOrgId: 'host', timestamp })).toBe('');
    expect(approvedByLine(connected, { approvedByUser: kaya, userOrgId: 'host' })).toBe(
      'Approved by kaya@lantern.example at Lantern Studio',
    );
    expect(requestedByLine(connected, 'Requested by', { user: ann, orgId: 'host' })).toBe(
      'Requested by Ann Keller at Northwind',
    );
    expect(requestedByLine(connected, 'Requested by')).toBe('');
  });
});

it.each([
  ['AllowDirectMessages', 'True', 'Allow direct messages between orgs'],
  ['AllowDirectMessages', 'true', 'Disallow direct messages between orgs'],
  ['AllowFileUploads', 'False', "Don't allow file uploads from Lantern"],
  ['GroupsThatCanJoin', 'Everyone', 'Allow all members from Lantern to join'],
  ['GroupsThatCanJoin', 'SpecificUsers', 'Only allow specific members from Lantern to join'],
  ['SomethingNew', 'True', undefined],
])('describes a change of %s to %s', (setting, newValue, expected) => {
  expect(ExternalConnectionSettingText.getSettingChangedDescription({ setting, newValue }, open)).toBe(
    expected,
  );
});

it('finds people by all words of a text, in their names and addresses', () => {
  const people = [
    { id: '1', displayName: '', fullName: 'Yusuf Demir', nickname: 'Jo', email: 'yd@lantern.example' },
    { id: '2', displayName: '', fullName: 'Hana Novák', email: 'hana@lantern.example' },
  ];
  const found = (text: string) => foundPeople(people, text).map(({ id }) => id);
  expect([found('LANTERN'), found('demir  jo'), found('novak'), found('hana jo')]).toEqual([
    ['1', '2'],
    ['1'],
    ['2'],
    [],
  ]);
});
