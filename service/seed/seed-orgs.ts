import { randomUUID } from 'node:crypto';

import { addActivityOfAll } from '../chat/activity/activity-changes';
import { ServiceContext } from '../core/context';
import { Work } from '../core/work';
import { createDerivedGroups, recomputeDerivedGroups } from '../groups/derived-groups';
import { createGroup, setGroupMembers } from '../groups/user-groups';
import { addIdentityProvider } from '../orgs/identity-providers';
import { OrgSettings } from '../orgs/orgs';
import { seedChats } from './chat/seed-chat';
import { SeedOrg } from './people';
import { connectOrgs, insertBotApp, insertCustomEmojis, insertGifApp } from './seed-extras';
import { insertUser } from './seed-users';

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

export function seedOrgs(context: ServiceContext, orgs: readonly SeedOrg[], passwordHash: string): void {
  // Nobody is connected yet, so no events are sent.
  const work: Work = { context, publish: () => undefined };
  const ids = new Map(orgs.map(({ name }) => [name, randomUUID()]));
  const idOf = (name: string) => ids.get(name) ?? '';
  orgs.forEach((org) => insertOrg(context, idOf(org.name), org));
  // Connected users refer to their user in the other org, so they are added last.
  for (const connected of [false, true]) {
    for (const { name, people } of orgs) {
      people.forEach((person, index) => {
        if (Boolean(person.connectedFrom) === connected) {
          const homeOrgId = person.connectedFrom && idOf(person.connectedFrom);
          const userId = insertUser(context, {
            orgId: idOf(name),
            person,
            avatarColor: (index % 8) + 1,
            passwordHash,
            homeOrgId,
          });
          if (person.userType === 'Zib') {
            nameOwnBot(context, idOf(name), userId);
          }
        }
      });
    }
  }
  for (const org of orgs) {
    const orgId = idOf(org.name);
    for (const name of connectedOrgs(org)) {
      connectOrgs(context, orgId, idOf(name));
    }
    seedGroups(work, orgId, org, idOf);
    insertBotApp(context, orgId);
    insertGifApp(context, orgId);
    insertCustomEmojis(context, orgId);
  }
  orgs.forEach((org) => seedChats(work, idOf(org.name), org.name));
  addActivityOfAll(context.db);
}

const connectedOrgs = ({ people }: SeedOrg) =>
  new Set(people.flatMap(({ connectedFrom }) => connectedFrom ?? []));

function nameOwnBot({ db }: ServiceContext, orgId: string, userId: string): void {
  db.run(`UPDATE orgs SET record = json_set(record, '$.zibUserId', ?) WHERE id = ?`, userId, orgId);
}

function insertOrg({ db }: ServiceContext, id: string, org: SeedOrg): void {
  const record: OrgSettings = {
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
    JSON.stringify({ ...DEFAULT_POLICY, ...org.policy }),
  );
  if (org.identityProvider) {
    addIdentityProvider(db, id, { displayName: org.identityProvider, type: 'OIDC', config: {} });
  }
}

function seedGroups(work: Work, orgId: string, org: SeedOrg, idOf: (orgName: string) => string): void {
  const { context } = work;
  createDerivedGroups(context, orgId);
  for (const name of connectedOrgs(org)) {
    createGroup(context, orgId, {
      name: `${name} Users`,
      groupType: 'ConnectedOrgDerived',
      derivedFrom: idOf(name),
    });
  }
  recomputeDerivedGroups(work, orgId);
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
    setGroupMembers(work, { id, orgId }, userIds);
  }
}
