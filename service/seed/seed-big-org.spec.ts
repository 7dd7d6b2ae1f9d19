/*
 * Checks the seeding of a large organization through a running service, and the generator of
 * people on its own. The first test starts a service with its data in memory, signs in as the
 * first demo person and reads users, groups and the org back over the admin API.
 */
import { expect, it } from 'vitest';

import type { Org, User, UserGroup } from '@common/protocol/people-records';

import { startService } from '../service';
import { signInForTest } from '../testing';
import { manyPeople } from './many-people';

it('adds an organization of any size, which the first demo person owns', async () => {
  const service = await startService({ port: 0, data: 'memory', people: 90 });
  try {
    const ann = await signInForTest(service, 'ann@northwind.example', 'Atlas Freight');
    const users = await ann.get<User[]>('adminapi/v1/orgs/[org]/users');
    // Leaves out the org's own bot, which is a user too but has the type "Zib" and would make the
    // count 91.
    const people = users.filter(({ userType }) => userType === 'Internal');
    const rolesOf = (name: string) =>
      people.find(({ email }) => email === `${name}@northwind.example`)?.roles?.map(({ role }) => role);
    expect(people).toHaveLength(90);
    expect(rolesOf('ann')).toEqual(['Member', 'Org Owner', 'Halvio Admin']);
    expect(rolesOf('ben')).toEqual(['Member']);
    expect(people.some(({ isGuestUser }) => isGuestUser)).toBe(true);
    expect(people.some(({ status }) => status === 'invited')).toBe(true);

    const groups = await ann.get<UserGroup[]>('adminapi/v1/orgs/[org]/userGroups');
    // Eight teams in five regions make 40 groups.
    expect(groups.filter(({ groupType }) => groupType === 'Static')).toHaveLength(40);
    const org = await ann.get<Org>('adminapi/v1/orgs/[org]');
    expect(org.profileFieldEditPolicy).toBe('UserAndOrgOwnersAdmins');
  } finally {
    // Runs after a failed expectation too, so that no service is left open.
    await service.close();
  }
});

it('gives everybody an address of their own', () => {
  const emails = manyPeople(12_000, 'atlas.example').map(({ email }) => email);
  // A set drops duplicates, so one repeated address would make it smaller than 12,000.
  expect(new Set(emails).size).toBe(12_000);
  expect(emails.every((email) => /^[a-z.\d]+@[a-z.]+$/.test(email ?? ''))).toBe(true);
});
