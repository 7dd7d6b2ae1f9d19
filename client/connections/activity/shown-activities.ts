import { ExternalConnectionActivity } from '@common/protocol/connection-records';

/** An entry of the log, with the person of the other org who has agreed, if somebody had to. */
export interface ShownActivity extends ExternalConnectionActivity {
  readonly approvedByUser?: ExternalConnectionActivity['user'];
}

/**
 * The log as it is shown, newest first. An approval is no entry of its own but part of the one whose change it allowed,
 * whichever of both was loaded first.
 */
export function shownActivities(entries: readonly ExternalConnectionActivity[]): ShownActivity[] {
  const approvals = new Map(
    entries.flatMap(({ activity, amendmentId, user }) =>
      activity === 'AmendmentApproved' && amendmentId ? [[amendmentId, user] as const] : [],
    ),
  );
  return entries
    .filter(({ activity }) => activity !== 'AmendmentApproved')
    .map((entry) => ({ ...entry, approvedByUser: approvals.get(entry.amendmentId ?? '') }))
    .sort((a, b) => (a.timestamp < b.timestamp ? 1 : a.timestamp > b.timestamp ? -1 : 0));
}
