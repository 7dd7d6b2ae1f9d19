import type { SecurityPolicy } from '@common/protocol/org-records';
import type { Org } from '@common/protocol/people-records';

import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';

interface OrgRow {
  readonly id: string;
  readonly stytch_id: string;
  readonly version: number;
  readonly record: string;
  readonly logo_version: number | null;
}

/** The part of an org that is stored as JSON. The rest of its record comes from other columns. */
export type OrgSettings = Omit<Org, 'id' | 'rowVersion' | 'stytchOrgId' | 'logoUrl' | 'logoVersion'>;

/**
 * What holds in an org that has never set it. Answers and events have the same, since clients send only how they have
 * changed a list, and treat missing ones differently: some are kept, others cleared.
 */
const DEFAULTS = {
  forceNotificationUserIds: [],
  forceNotificationUserGroupIds: null,
  callRoomCreatorGroups: ['OrgOwners', 'OrgAdmins'],
  callRoomCreatorUserIds: [],
  callRoomCreatorUserGroupIds: null,
  fileLibraryManagerGroups: ['OrgOwners', 'OrgAdmins'],
  fileLibraryManagerUserIds: [],
  fileLibraryManagerUserGroupIds: [],
  userIdsThatCanUploadEmojis: [],
  userGroupIdsThatCanUploadEmojis: null,
} satisfies Partial<Org>;

export function orgById({ db, url }: ServiceContext, orgId: string) {
  const row = found(
    db.get<OrgRow>(
      `SELECT orgs.*, pictures.version AS logo_version
     FROM orgs LEFT JOIN pictures ON pictures.owner_id = orgs.id WHERE orgs.id = ?`,
      orgId,
    ),
  );
  return {
    ...DEFAULTS,
    ...(JSON.parse(row.record) as OrgSettings),
    id: row.id,
    rowVersion: String(row.version),
    stytchOrgId: row.stytch_id,
    ...(row.logo_version !== null && {
      logoUrl: `${url}/pictures/${row.id}`,
      logoVersion: row.logo_version,
    }),
  };
}

export function securityPolicyOf({ db }: ServiceContext, orgId: string): SecurityPolicy {
  const row = found(
    db.get<{ security_policy: string }>('SELECT security_policy FROM orgs WHERE id = ?', orgId),
  );
  return JSON.parse(row.security_policy) as SecurityPolicy;
}

/** Replaces all settings, except those that the service manages itself. */
export function changeOrg({ db }: ServiceContext, orgId: string, settings: Partial<OrgSettings>): void {
  db.run(
    `UPDATE orgs SET version = version + 1, record = json_patch(
       json_object('zibUserId', record ->> 'zibUserId', 'avatarColor', record ->> 'avatarColor'), ?)
     WHERE id = ?`,
    JSON.stringify(settings),
    orgId,
  );
}

export function setSecurityPolicy({ db }: ServiceContext, orgId: string, policy: SecurityPolicy): void {
  db.run(
    'UPDATE orgs SET version = version + 1, security_policy = ? WHERE id = ?',
    JSON.stringify(policy),
    orgId,
  );
}
