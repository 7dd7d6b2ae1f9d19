/*
 * Prepares connection records for display and collects the orgs at their far end, without keeping
 * any state.
 */
import { ExternalConnection } from '@client/core/records/org-records';
import { NameDisplayPreference } from '@client/core/records/people-records';
import { schemeOf } from '@client/core/utils/web/scheme-of';

import { preferredName } from '../users/org-user';

type OrgInBrief = ExternalConnection['org'];

/** A connection as screens show it. */
export interface ShownConnection extends ExternalConnection {
  readonly initiatedByUserName: string;
  /** A colour scheme, 1 to 8. */
  readonly nameBasedColor: number;
}

export function shownConnection(
  connection: ExternalConnection,
  preference: NameDisplayPreference,
): ShownConnection {
  const { initiatedByUser: user, initiatedByUserEmail } = connection;
  // The email stands in when there is no user record or its preferred name is empty.
  return {
    ...connection,
    initiatedByUserName: (user && preferredName(user, preference)) || initiatedByUserEmail,
    nameBasedColor: schemeOf(connection.recipientOrgName),
  };
}

/** The orgs at the other end of the connections. */
export function connectedOrgs(
  connections: readonly ExternalConnection[],
  currentOrgId: string | undefined,
): ReadonlyMap<string, OrgInBrief> {
  // One entry per org id; a later connection with the same org overwrites the earlier.
  const orgs = new Map<string, OrgInBrief>();
  for (const { orgId, org, externalOrgId, externalOrg } of connections) {
    // Either end may be the current org, so both are compared. Without a current org, both ends
    // are collected.
    if (externalOrgId && externalOrg && externalOrgId !== currentOrgId) {
      orgs.set(externalOrgId, externalOrg);
    }
    if (org && orgId !== currentOrgId) {
      orgs.set(orgId, org);
    }
  }
  return orgs;
}
