/*
 * Fills one large org with users, groups and a first space, from a few known people and as many
 * generated ones as are needed to reach the size. The steps build on each other: users need the
 * org, groups and the space need the users' ids. The list of people and the list of their ids
 * share one order, and later steps match them by index.
 */
import { randomUUID } from 'node:crypto';

import { addFirstSpace, insertOrg, nameOwnBot } from '../accounts/registration/new-org';
import { findSpaces } from '../chat/spaces/space';
import { joinSpace } from '../chat/members/joining';
import { ServiceContext } from '../core/context';
import { Work } from '../core/work';
import { createDerivedGroups, recomputeDerivedGroups } from '../groups/derived-groups';
import { createGroup, setGroupMembers } from '../groups/user-groups';
import { manyPeople } from './many-people';
import { SeedPerson } from './people';
import { insertGifApp } from './seed-extras';
import { insertUser } from './seed-users';

const STYTCH_ID = 'organization-atlas';
const DOMAIN = 'atlas.example';
const TEAMS = ['Customs', 'Design', 'Fleet', 'Night shift', 'Safety', 'Sales', 'Software', 'Warehouse'];
const REGIONS = ['Americas', 'Asia', 'Africa', 'Europe', 'Head office'];
const ICONS = ['briefcase', 'magic', 'mountain', 'moon', 'security', 'bar-graph', 'lightning-bolt', 'folder'];

/**
 * Adds an org with so many people, unless there is one. The first of the given people owns it, the others are
 * members.
 */
export function seedBigOrg(
  context: ServiceContext,
  size: number,
  known: readonly SeedPerson[],
  passwordHash: string,
): void {
  const { db } = context;
  // Makes a second run harmless, but also means that another size has no effect once the org is
  // there.
  if (db.get('SELECT id FROM orgs WHERE stytch_id = ?', STYTCH_ID)) {
    return;
  }
  // Events that the called functions publish are dropped here.
  const work: Work = { context, publish: () => undefined };
  const orgId = randomUUID();
  insertOrg(context, { id: orgId, name: 'Atlas Freight', stytchOrgId: STYTCH_ID, avatarColor: 3 });
  db.run(
    `UPDATE orgs SET record = json_set(record, '$.profileFieldEditPolicy', 'UserAndOrgOwnersAdmins') WHERE id = ?`,
    orgId,
  );
  // The roles given here replace those that a known person brings along. With a size of 90 and 12
  // known people, 78 are generated.
  const people = [
    ...known.map((person, index) => ({
      ...person,
      roles: index === 0 ? (['Org Owner', 'Halvio Admin'] as const) : [],
    })),
    ...manyPeople(size - known.length, DOMAIN),
  ];
  const userIds = people.map((person, index) =>
    insertUser(context, { orgId, person, avatarColor: (index % 8) + 1, passwordHash }),
  );
  // The bot isn't part of `people`, so it counts neither towards the size nor as a member of the
  // groups below.
  const zib = { firstName: 'Zib', lastName: '', userType: 'Zib' } as const;
  nameOwnBot(context, orgId, insertUser(context, { orgId, person: zib, avatarColor: 1 }));
  createDerivedGroups(context, orgId);
  recomputeDerivedGroups(work, orgId);
  // Gives 40 names, region by region: number 9 is "Design Asia", with the icon "magic" (9 % 8 = 1)
  // and colour 9.
  REGIONS.flatMap((region) => TEAMS.map((team) => `${team} ${region}`)).forEach((name, number, all) => {
    const icon = { iconEmoji: ICONS[number % ICONS.length], iconColor: number % 24 };
    const id = createGroup(context, orgId, { name, groupType: 'Static', ...icon });
    // Deals the people out in turn, so each is in exactly one of these groups. Of 90 people, group
    // 0 gets numbers 0, 40 and 80, and groups 10 to 39 get two each.
    setGroupMembers(
      work,
      { id, orgId },
      userIds.filter((_, index) => index % all.length === number),
    );
  });
  insertGifApp(context, orgId);
  const [ownerId = ''] = userIds;
  addFirstSpace(work, orgId, ownerId);
  for (const space of findSpaces(db, 'org_id = ?', orgId)) {
    // Guests aren't added to the space.
    const teammates = userIds.filter((_, index) => !people[index]?.isGuestUser);
    joinSpace(work, space, teammates);
  }
}
