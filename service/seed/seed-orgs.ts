/*
 * Seeds the demo orgs in passes over the whole list, because orgs refer to each other. First come
 * the orgs, then their users, then connections, groups and apps, then chats, and at the end some
 * extras for the first org. The map from org name to id, made at the start, ties the passes
 * together.
 */
import { randomUUID } from 'node:crypto';

import { addFirstSpace, insertOrg, nameOwnBot } from '../accounts/registration/new-org';
import { addActivityOfAll } from '../chat/activity/activity-changes';
import { ServiceContext } from '../core/context';
import { Work } from '../core/work';
import { createDerivedGroups, recomputeDerivedGroups } from '../groups/derived-groups';
import { createGroup, setGroupMembers } from '../groups/user-groups';
import { addIdentityProvider } from '../orgs/identity-providers';
import { seedChats } from './chat/seed-chat';
import { SeedOrg } from './people';
import {
  connectOrgs,
  inviteToConnect,
  insertAccountApp,
  insertBotApp,
  insertCustomEmojis,
  insertGifApp,
  userIn,
} from './seed-extras';
import { seedLibrary } from './seed-library';
import { seedRooms } from './seed-rooms';
import { seedTodos } from './seed-todos';
import { insertPicture, insertUser } from './seed-users';

export function seedOrgs(context: ServiceContext, orgs: readonly SeedOrg[], passwordHash: string): void {
  // Nobody is connected yet, so no events are sent.
  const work: Work = { context, publish: () => undefined };
  // All ids are made up front, so an org can refer to one that comes later in the list. The names
  // have to be unique, as they are the keys.
  const ids = new Map(orgs.map(({ name }) => [name, randomUUID()]));
  const idOf = (name: string) => ids.get(name) ?? '';
  for (const org of orgs) {
    const id = idOf(org.name);
    insertOrg(context, { ...org, id });
    if (org.identityProvider) {
      addIdentityProvider(context, id, {
        displayName: org.identityProvider,
        type: 'OIDC',
        config: {
          type: 'OidcConfig',
          metadataUrl: '',
          attributeMapping: { email: '', first_name: '', last_name: '', full_name: '' },
          clientId: 'halvio',
          authority: 'https://id.juniper.example',
        },
      });
    }
  }
  // Connected users refer to their user in the other org, so they are added last.
  for (const connected of [false, true]) {
    for (const { name, people } of orgs) {
      // The index counts through the org's full list in both passes, so a person's colour doesn't
      // depend on the pass: index 9 gets colour 2.
      people.forEach((person, index) => {
        // The first pass takes the people who have no home in another org, the second those who
        // do.
        if (Boolean(person.connectedFrom) === connected) {
          const homeOrgId = person.connectedFrom && idOf(person.connectedFrom);
          const userId = insertUser(context, {
            orgId: idOf(name),
            person,
            avatarColor: (index % 8) + 1,
            passwordHash,
            homeOrgId,
          });
          insertPicture(context, userId, person);
          if (person.userType === 'Zib') {
            nameOwnBot(context, idOf(name), userId);
          }
        }
      });
    }
  }
  // Starts after all users are in, since connecting reads the visitors and their home users, and
  // the groups look their members up in the database.
  for (const org of orgs) {
    const orgId = idOf(org.name);
    for (const name of connectedOrgs(org)) {
      connectOrgs(context, orgId, idOf(name));
    }
    if (org.invites) {
      inviteToConnect(context, orgId, org.invites);
    }
    seedGroups(work, orgId, org, idOf);
    insertBotApp(context, orgId);
    insertGifApp(context, orgId);
    // The second person in the list counts as the creator of the emojis.
    insertCustomEmojis(context, orgId, userIn(context, orgId, 'email', org.people[1]?.email ?? ''));
  }
  for (const { name, people } of orgs) {
    // An org for which `seedChats` reports nothing gets a first space instead, owned by the first
    // person in its list.
    if (!seedChats(work, idOf(name), name)) {
      addFirstSpace(work, idOf(name), userIn(context, idOf(name), 'email', people[0]?.email ?? ''));
    }
  }
  // Has to follow the loop above, which creates the chats.
  addActivityOfAll(context.db);
  // Only the first org gets the account app, rooms, library and to-dos. The to-dos are for its
  // first two people, leaving out those without an address.
  const [first] = orgs;
  if (first) {
    insertAccountApp(context, idOf(first.name));
    seedRooms(context, idOf(first.name));
    seedLibrary(context, idOf(first.name));
    seedTodos(
      work,
      idOf(first.name),
      first.people.slice(0, 2).flatMap(({ email }) => email ?? []),
    );
  }
}

/**
 * The set gives one entry per org, however many of its people are here, so an org isn't connected
 * twice.
 */
const connectedOrgs = ({ people }: SeedOrg) =>
  new Set(people.flatMap(({ connectedFrom }) => connectedFrom ?? []));

function seedGroups(work: Work, orgId: string, org: SeedOrg, idOf: (orgName: string) => string): void {
  const { context } = work;
  createDerivedGroups(context, orgId);
  // These groups are created before the recomputation below, so that it can fill them along with
  // the other derived ones.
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
    // Members are given by the part of their address before the "@": "ben" finds ben at any
    // domain, but not "benny". A name without a match adds nobody.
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
    // Static groups get their members by hand, as nothing derives them.
    setGroupMembers(work, { id, orgId }, userIds);
  }
}
