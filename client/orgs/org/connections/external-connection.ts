/*
 * Pure functions that turn connection records and their loaded details into what screens need:
 * names with a colour, the orgs at the far end, member rows and the proposals a person can act on.
 * They hold no state, so a result is only as fresh as the records passed in, and callers that want
 * live values call them from a computed or a template. Missing data shortens or simplifies a
 * result and is not reported as an error.
 */
import { schemeOf } from '@client/core/utils/web/scheme-of';
import {
  ExternalConnectionAmendment,
  ExternalConnectionAmendmentStatus,
  ExternalOrgUser,
} from '@common/protocol/connection-records';
import { ExternalConnection } from '@common/protocol/org-records';
import { NameDisplayPreference } from '@common/protocol/people-records';

import { formatNameWithNickname, preferredName } from '../../users/org-user';
import { ExternalConnectionState } from './connection-state';

type OrgInBrief = ExternalConnection['org'];

/** A connection as screens show it. */
export interface ShownConnection extends ExternalConnection {
  /**
   * Falls back to the initiator's email when the user record is absent or yields an empty name.
   */
  readonly initiatedByUserName: string;
  /** A colour scheme, 1 to 8. */
  readonly nameBasedColor: number;
}

export function shownConnection(
  connection: ExternalConnection,
  preference: NameDisplayPreference,
): ShownConnection {
  const { initiatedByUser: user, initiatedByUserEmail } = connection;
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
  // Keyed by org id, so several connections with one org give one entry, and the last one read
  // wins. Both ends are checked because the current org can be the inviting or the invited side:
  // for `org-1`, a connection from `org-1` to `org-2` adds only `org-2`.
  const orgs = new Map<string, OrgInBrief>();
  for (const { orgId, org, externalOrgId, externalOrg } of connections) {
    if (externalOrgId && externalOrg && externalOrgId !== currentOrgId) {
      orgs.set(externalOrgId, externalOrg);
    }
    if (org && orgId !== currentOrgId) {
      orgs.set(orgId, org);
    }
  }
  return orgs;
}

/** Somebody of the invited org who takes part in a connection. */
export interface ExternalConnectionMember extends ExternalOrgUser {
  readonly displayName: string;
  /**
   * The `id` taken over from the user is the person's, so the membership's own id needs a field of
   * its own.
   */
  readonly membershipId: string;
  readonly externalConnectionId: string;
  readonly membershipCreatedDateTime: string;
  readonly membershipEndedDateTime?: string | null;
}

/** Nicknames show only where both orgs see each other's. */
export const externalUserName = (
  user: ExternalOrgUser,
  connection: Pick<ExternalConnection, 'allowNicknames'> | undefined,
): string => formatNameWithNickname(connection?.allowNicknames ? user : { ...user, nickname: undefined });

export const membersOf = (
  { externalMembers, externalUsers }: ExternalConnectionState,
  connection: ExternalConnection | undefined,
): ExternalConnectionMember[] =>
  externalMembers.entities.flatMap((membership) => {
    // Memberships and people are loaded separately. A membership whose person isn't loaded gives
    // an empty array, which `flatMap` drops, so the row appears once a later call finds the
    // person.
    const user = externalUsers.entityMap.get(membership.userId);
    return user
      ? {
          ...user,
          displayName: externalUserName(user, connection),
          membershipId: membership.id,
          externalConnectionId: membership.externalConnectionId,
          membershipCreatedDateTime: membership.createdDateTime,
          membershipEndedDateTime: membership.endedDateTime,
        }
      : [];
  });

/**
 * The right to retract counts for the person's own proposals, the right to accept for those of
 * another org. A colleague's proposal from the same org matches neither and is left out.
 */
interface Decider {
  readonly userId: string | undefined;
  readonly orgId: string | undefined;
  readonly mayAccept: boolean;
  readonly mayRetract: boolean;
}

/** The open proposals that this person can decide about or take back. */
export const amendmentsFor = (
  { userId, orgId, mayAccept, mayRetract }: Decider,
  amendments: readonly ExternalConnectionAmendment[],
): ExternalConnectionAmendment[] =>
  amendments.filter(
    ({ amendmentStatus, proposedByUserId, proposedByOrgId }) =>
      amendmentStatus === ExternalConnectionAmendmentStatus.Proposed &&
      ((proposedByUserId === userId && mayRetract) || (proposedByOrgId !== orgId && mayAccept)),
  );
