import { randomUUID } from 'node:crypto';

import type { Org } from '@client/core/records/people-records';

import { ServiceContext } from '../core/context';
import { createDerivedGroups, recomputeDerivedGroups } from '../groups/derived-groups';
import { createGroup, setGroupMembers } from '../groups/user-groups';
import { UserProfile } from '../people/users';
import { seedChats } from './chat/seed-chat';
import { SeedOrg, SeedPerson } from './people';

const DEFAULT_POLICY = {
  mfaRequired: false,
  mfaMethods: [],
  inactivityRevokeMinutes: 43_200,
  allowPassword: true,
  allowGoogleOauth: false,
  allowMicrosoftOauth: false,
  allowSso: false,
  hasGuestLoginOverrides: false,
  allowPasswordForGuestUsers: true,
  allowGoogleOauthForGuestUsers: false,
  allowMicrosoftOauthForGuestUsers: false,
  allowSsoForGuestUsers: false,
  mobileAppInactivityTimeoutSeconds: 0,
};

const silently = () => undefined;

export function seedOrgs(context: ServiceContext, orgs: readonly SeedOrg[], passwordHash: string): void {
  const ids = new Map(orgs.map(({ name }) => [name, randomUUID()]));
  const idOf = (name: string) => ids.get(name) ?? '';
  orgs.forEach((org) => insertOrg(context, idOf(org.name), org));
  // Connected users point at their user in the other org, which has to be there first.
  for (const connected of [false, true]) {
    for (const org of orgs) {
      org.people.forEach((person, index) => {
        if (Boolean(person.connectedFrom) === connected) {
          insertUser(context, idOf(org.name), person, index, passwordHash, idOf(person.connectedFrom ?? ''));
        }
      });
    }
  }
  orgs.forEach((org) => seedGroups(context, idOf(org.name), org, idOf));
  orgs.forEach((org) => seedChats(context, idOf(org.name), org.name));
}

function insertOrg({ db }: ServiceContext, id: string, org: SeedOrg): void {
  const record: Omit<Org, 'id' | 'rowVersion' | 'stytchOrgId'> = {
    name: org.name,
    avatarColor: org.avatarColor,
    titlesInChatDisplay: 'None',
    profileFieldEditPolicy: 'User',
    forceNotificationUserGroups: ['OrgOwners', 'OrgAdmins'],
    groupsThatCanUploadEmojis: 'OrgOwnersAdminsOnly',
  };
  db.run(
    'INSERT INTO orgs (id, stytch_id, record, security_policy) VALUES (?, ?, ?, ?)',
    id,
    org.stytchOrgId,
    JSON.stringify(record),
    JSON.stringify(DEFAULT_POLICY),
  );
}

function insertUser(
  { db }: ServiceContext,
  orgId: string,
  person: SeedPerson,
  index: number,
  passwordHash: string,
  homeOrgId: string,
): void {
  const { firstName, lastName, email, role = 'Member', userType = 'Internal' } = person;
  const id = randomUUID();
  const personId = email ? insertPerson(db, email, passwordHash) : null;
  const home =
    homeOrgId && personId
      ? db.get<{ id: string }>('SELECT id FROM users WHERE org_id = ? AND person_id = ?', homeOrgId, personId)
      : undefined;
  const record: UserProfile = {
    ...(email && { email }),
    firstName,
    lastName,
    fullName: `${firstName} ${lastName}`.trim(),
    nickname: person.nickname,
    jobTitle: person.jobTitle,
    location: person.location,
    timezone: person.timezone,
    avatarColor: (index % 8) + 1,
    status: 'active',
    userType,
    roles: role === 'Member' ? [{ role }] : [{ role: 'Member' }, { role }],
    isGuestUser: person.isGuestUser ?? false,
    isConnectedUser: home !== undefined,
    isInCall: false,
  };
  db.run(
    'INSERT INTO users (id, org_id, person_id, home_user_id, record) VALUES (?, ?, ?, ?, ?)',
    id,
    orgId,
    personId,
    home?.id ?? null,
    JSON.stringify(record),
  );
  if (userType === 'Zib') {
    db.run(`UPDATE orgs SET record = json_set(record, '$.zibUserId', ?) WHERE id = ?`, id, orgId);
  }
}

function insertPerson(db: ServiceContext['db'], email: string, passwordHash: string): string {
  db.run(
    'INSERT OR IGNORE INTO persons (id, email, password_hash) VALUES (?, ?, ?)',
    randomUUID(),
    email,
    passwordHash,
  );
  return db.get<{ id: string }>('SELECT id FROM persons WHERE email = ?', email)?.id ?? '';
}

function seedGroups(
  context: ServiceContext,
  orgId: string,
  org: SeedOrg,
  idOf: (orgName: string) => string,
): void {
  createDerivedGroups(context, orgId);
  for (const name of new Set(org.people.flatMap(({ connectedFrom }) => connectedFrom ?? []))) {
    createGroup(context, orgId, {
      name: `${name} Users`,
      groupType: 'ConnectedOrgDerived',
      derivedFrom: idOf(name),
    });
  }
  recomputeDerivedGroups(context, orgId, silently);
  for (const { members, ...group } of org.groups) {
    const id = createGroup(context, orgId, { ...group, groupType: 'Static' });
    const userIds = members.flatMap((name) =>
      context.db
        .all<{ id: string }>(
          `SELECT users.id FROM users JOIN persons ON persons.id = person_id
           WHERE org_id = ? AND email LIKE ?`,
          orgId,
          `${name}@%`,
        )
        .map((row) => row.id),
    );
    setGroupMembers(context, { id, orgId }, userIds, silently);
  }
}
