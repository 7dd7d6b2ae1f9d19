import { randomUUID } from 'node:crypto';

import type { SecurityPolicy } from '@common/protocol/org-records';

import { insertChat } from '../../chat/chats/chat';
import { joinChat, joinSpace } from '../../chat/members/joining';
import { Space, insertSpace } from '../../chat/spaces/space';
import { ServiceContext } from '../../core/context';
import { Work } from '../../core/work';
import { createDerivedGroups, recomputeDerivedGroups } from '../../groups/derived-groups';
import { OrgSettings } from '../../orgs/orgs';
import { insertGifApp } from '../../seed/seed-extras';
import { insertPicture, insertUser } from '../../seed/seed-users';

const DEFAULT_POLICY: SecurityPolicy = {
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
  mobileAppInactivityTimeoutSeconds: 30 * 24 * 3600,
};

export interface NewOrg {
  readonly id: string;
  readonly name: string;
  readonly stytchOrgId: string;
  readonly avatarColor: number;
  readonly policy?: Partial<SecurityPolicy>;
}

/** Stores an org with the settings that every org begins with. */
export function insertOrg({ db }: ServiceContext, org: NewOrg): void {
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
    org.id,
    org.stytchOrgId,
    JSON.stringify(record),
    JSON.stringify({ ...DEFAULT_POLICY, ...org.policy }),
  );
}

export function nameOwnBot({ db }: ServiceContext, orgId: string, userId: string): void {
  db.run(`UPDATE orgs SET record = json_set(record, '$.zibUserId', ?) WHERE id = ?`, userId, orgId);
}

/** Founds an org for somebody who has only given an e-mail address. Returns the id of its owner. */
export function foundOrg(work: Work, email: string): string {
  const { context } = work;
  const { db } = context;
  const id = randomUUID();
  const avatarColor = ((db.get<{ count: number }>('SELECT count(*) AS count FROM orgs')?.count ?? 0) % 8) + 1;
  insertOrg(context, { id, name: 'New Org', stytchOrgId: `organization-${id}`, avatarColor });
  const ownerId = insertUser(context, {
    orgId: id,
    person: { firstName: '', lastName: '', email, roles: ['Org Owner'] },
    avatarColor,
  });
  db.run('UPDATE orgs SET is_registered = 0 WHERE id = ?', id);
  db.run('UPDATE users SET is_registered = 0 WHERE id = ?', ownerId);
  const zib = { firstName: 'Zib', lastName: '', userType: 'Zib' } as const;
  const zibId = insertUser(context, { orgId: id, person: zib, avatarColor: 1 });
  insertPicture(context, zibId, zib);
  nameOwnBot(context, id, zibId);
  createDerivedGroups(context, id);
  recomputeDerivedGroups(work, id);
  insertGifApp(context, id);
  addFirstSpace(work, id, ownerId);
  return ownerId;
}

/** A space with a channel for everybody, also for those who join later. */
export function addFirstSpace(work: Work, orgId: string, ownerId: string): void {
  const { db } = work.context;
  const space: Space = {
    id: randomUUID(),
    orgId,
    details: {
      name: 'Home',
      purpose: 'Everybody in the organization',
      iconEmoji: 'house',
      iconColor: 8,
      autoMembership: true,
      groupsThatCanBrowsePublicChannels: 'EveryoneExceptGuests',
      groupsThatCanCreateChannels: 'EveryoneExceptGuests',
    },
  };
  insertSpace(db, space);
  joinSpace(work, space, [ownerId], { role: 'Owner' });
  const channel = insertChat(db, {
    id: randomUUID(),
    orgId,
    spaceId: space.id,
    type: 'Public',
    parentId: null,
    parentMessageId: null,
    createdBy: ownerId,
    createdAt: new Date().toISOString(),
    details: {
      name: 'general',
      purpose: 'For everything that concerns everybody',
      channelColor: 8,
      areReactionsEnabled: true,
      isMandatory: false,
      autoMembership: true,
      groupsThatCanPost: 'Everyone',
      groupsThatCanPin: 'Everyone',
      groupsThatCanPostInThreads: null,
    },
  });
  joinChat(work, channel, [ownerId], { role: 'Owner' });
}
