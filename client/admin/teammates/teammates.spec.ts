import { decorateUser } from '@client/orgs/users/org-user';
import { NameDisplayPreference, User } from '@common/protocol/people-records';

import { foundRows, inOrder, rowOf, teammateFilters } from './teammate-rows';
import { teammatesCsv } from './teammates-csv';

const user = (fields: Partial<User>) => ({ id: fields.fullName, userType: 'Internal', ...fields }) as User;

const people = [
  user({ fullName: 'Ann Keller', location: 'London', jobTitle: 'Lead', roles: [{ role: 'Org Owner' }] }),
  user({ fullName: 'Anna Berg', location: 'Oslo', isGuestUser: true }),
  user({ fullName: 'Lon Anning', nickname: 'ann', status: 'invited' }),
  user({ fullName: 'ben Sato', email: 'ben@northwind.example', isConnectedUser: true }),
].map((record) => rowOf(decorateUser(record, NameDisplayPreference.FullName)));

const names = (rows: readonly User[]) => rows.map(({ fullName }) => fullName);

it.each([
  ['ANN  lon', [], ['Ann Keller', 'Lon Anning']],
  ['northwind', [], ['ben Sato']],
  ['', ['guests', 'pending'], ['Anna Berg', 'Lon Anning']],
  ['ann', ['teammates'], ['Ann Keller', 'Lon Anning']],
  ['', ['owners', 'connected'], ['Ann Keller', 'ben Sato']],
])('finds people by every word and any filter: "%s" %s', (text, keys, expected) => {
  const filters = teammateFilters(people, true).filter(({ key }) => keys.includes(key));
  expect(names(foundRows(people, text, filters))).toEqual(expected);
});

it('offers filters only where they can find somebody', () => {
  const keys = (rows: typeof people, hasGuests: boolean) =>
    teammateFilters(rows, hasGuests).map(({ key }) => key);
  expect(keys(people, true)).toEqual(['teammates', 'guests', 'pending', 'owners', 'admins', 'connected']);
  expect(keys(people.slice(0, 3), false)).toEqual(['teammates', 'pending', 'owners', 'admins']);
});

it('sorts without regard to case, and people without a value first', () => {
  const sorted = (sortProperty: string, sortDirection: 'asc' | 'desc') =>
    names(inOrder(people, { sortProperty, sortDirection }));
  expect(sorted('nameWithNickname', 'desc')).toEqual(['Lon Anning', 'ben Sato', 'Anna Berg', 'Ann Keller']);
  expect(sorted('location', 'asc')).toEqual(['ben Sato', 'Lon Anning', 'Ann Keller', 'Anna Berg']);
});

it('exports text that no spreadsheet program runs', () => {
  const csv = teammatesCsv([
    user({ email: 'a@b.example', firstName: 'Ann', jobTitle: 'Lead, "interim"', location: 'Zürich' }),
    user({ nickname: 'a;=1+1', jobTitle: 'Lead; "=1', location: 'b;"=cmd|x;y' }),
    user({ nickname: '=HYPERLINK("x")', firstName: '-1', lastName: 'Not=this', location: '\tTab' }),
  ]);
  expect(csv.split('\n')).toEqual([
    'Email,First Name,Last Name,Nickname,Job Title,Location',
    'a@b.example,Ann,,,"Lead, ""interim""",Zürich',
    `,,,a;'=1+1,"Lead; ""=1","b;'""=cmd|x;y"`,
    `,'-1,Not=this,"'=HYPERLINK(""x"")",,'\tTab`,
  ]);
});
