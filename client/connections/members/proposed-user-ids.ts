import { ExternalConnectionAmendment } from '@common/protocol/connection-records';

/** The people whom either org wants to add, while the other one hasn't decided. */
export const proposedUserIds = (amendments: readonly ExternalConnectionAmendment[]): ReadonlySet<string> =>
  new Set(
    amendments.flatMap(({ amendmentStatus, amendmentData: data }) =>
      amendmentStatus === 'Proposed' && data.type === 'ChangeMembershipAmendmentData'
        ? (data.addedUserIds ?? [])
        : [],
    ),
  );
