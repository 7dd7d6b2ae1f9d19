interface Connection {
  readonly orgId: string;
  readonly externalOrgId?: string | null;
  readonly recipientEmail: string;
  readonly connectionStatus: string;
}

interface Viewer {
  readonly orgId: string | undefined;
  readonly email: string | undefined;
  readonly mayAccept: boolean;
  readonly mayAcceptAmendments: boolean;
}

interface Progress {
  readonly amendments: readonly { readonly amendmentStatus: string; readonly proposedByOrgId: string }[];
  readonly activities: readonly { readonly activity: string; readonly userOrgId: string }[];
}

/** Addresses are the same whatever their case. */
export const isSameEmail = (a: string | undefined, b: string | undefined): boolean =>
  Boolean(a && b) && a?.trim().toLowerCase() === b?.trim().toLowerCase();

/** Whether a connection waits for this person to take, accept or decide something. */
export function needsAttention(connection: Connection, viewer: Viewer, progress: Progress): boolean {
  const { orgId, externalOrgId, recipientEmail, connectionStatus } = connection;
  const isPending = connectionStatus === 'Pending';
  if (!isPending && connectionStatus !== 'Active') {
    return false;
  }
  const isOffered = progress.amendments.some(
    ({ amendmentStatus, proposedByOrgId }) =>
      amendmentStatus === 'Proposed' && proposedByOrgId !== viewer.orgId,
  );
  if (isOffered && viewer.mayAcceptAmendments) {
    return true;
  }
  if (!externalOrgId) {
    return isPending && isSameEmail(recipientEmail, viewer.email);
  }
  const hasAccepted = progress.activities.some(
    ({ activity, userOrgId }) => activity === 'Accept' && userOrgId === externalOrgId,
  );
  // The invited org answers first. Without the log nobody knows whether it has.
  const isTurn =
    orgId === viewer.orgId
      ? hasAccepted
      : externalOrgId === viewer.orgId && progress.activities.length > 0 && !hasAccepted;
  return isPending && viewer.mayAccept && isTurn;
}
