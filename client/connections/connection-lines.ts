import { DateUtils } from '@client/core/dates/date-utils';
import { ExternalConnectionActivity } from '@common/protocol/connection-records';
import { ExternalConnection } from '@common/protocol/org-records';

type Actor = ExternalConnectionActivity['user'];
type Connection = ExternalConnection | undefined;

export const actorName = (user: Actor): string | undefined => user?.fullName || user?.email;

/** The org of a connection to which an id belongs. */
const orgOf = (connection: ExternalConnection, orgId: string) =>
  orgId === connection.orgId ? connection.org : connection.externalOrg;

const twoDigits = (value: number) => String(value % 100).padStart(2, '0');

/** Formats a time as "06/05/26 at 1:05 PM". */
function timeText(timestamp: string): string {
  const date = new Date(timestamp);
  const day = [date.getMonth() + 1, date.getDate(), date.getFullYear()].map(twoDigits).join('/');
  return `${day} at ${DateUtils.formatTime(DateUtils.getTime(date))}`;
}

const byLine = (name: string | undefined, org: string | undefined, timestamp: string): string =>
  name && org ? `By ${name} at ${org} · ${timeText(timestamp)}` : '';

/** Says who has proposed a change, and when. */
export const proposedByLine = (
  connection: Connection,
  proposal: { proposedByUser?: Actor; proposedByOrgId: string; proposedDateTime: string },
): string =>
  connection
    ? byLine(
        actorName(proposal.proposedByUser),
        orgOf(connection, proposal.proposedByOrgId)?.name,
        proposal.proposedDateTime,
      )
    : '';

/** Says who has done something, and when. Before the invited org is known, its invitation stands for it. */
export function actedByLine(
  connection: Connection,
  { user, userOrgId, timestamp }: Pick<ExternalConnectionActivity, 'user' | 'userOrgId' | 'timestamp'>,
): string {
  if (!connection) {
    return '';
  }
  const isHost = userOrgId === connection.orgId;
  const org = orgOf(connection, userOrgId)?.name ?? (isHost ? undefined : connection.recipientOrgName);
  return byLine(actorName(user) ?? connection.recipientEmail, org, timestamp);
}

/** Names the org that has agreed: not that of the person who has wanted the change. */
export function approvedByLine(
  connection: Connection,
  { approvedByUser, userOrgId }: { approvedByUser?: Actor; userOrgId: string },
): string {
  const org = userOrgId === connection?.orgId ? connection.externalOrg : connection?.org;
  return approvedByUser && org ? `Approved by ${actorName(approvedByUser)} at ${org.name}` : '';
}

/** Says who has wanted a change that needed the other org. */
export function requestedByLine(
  connection: Connection,
  prefix: string,
  { user, orgId }: { user?: Actor; orgId?: string } = {},
): string {
  const org = connection && orgId ? orgOf(connection, orgId) : undefined;
  return user && org ? `${prefix} ${actorName(user)} at ${org.name}` : '';
}
