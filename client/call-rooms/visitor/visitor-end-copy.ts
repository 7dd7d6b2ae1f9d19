/*
 * Turns the end of a visit into words. The status of an answer goes through
 * visitorOutcomeEndReasons to a reason, and the reason goes through visitorEndCopy to a title, a
 * message and the offer to ask again. The status 'Canceled', for example, becomes 'Expired', which
 * reads "No one let you in" and offers another try. Reasons such as 'RateLimited' and 'Failed'
 * belong to no status, so they have to be set directly.
 */
import { VisitorRequestStatus } from '@common/protocol/call-room-records';
import { TextOf, textEnum } from '@common/protocol/text-enum';

/** Why a visitor isn't in the call, or isn't any more. */
export const VisitorEndReason = textEnum(
  'Declined',
  'Expired',
  'NoOneInCall',
  'CallEnded',
  'Removed',
  'RateLimited',
  'Unavailable',
  'Left',
  'Failed',
);
export type VisitorEndReason = TextOf<typeof VisitorEndReason>;

interface EndCopy {
  readonly title: string;
  readonly message: string;
  /**
   * Decides whether the page shows its "Ask again" button: it does for 'Declined', but not for
   * 'RateLimited', whose message asks the visitor to wait.
   */
  readonly canAskAgain: boolean;
}

/**
 * The Record type demands an entry for each reason, so a reason that is added without its words
 * doesn't compile.
 */
export const visitorEndCopy: Readonly<Record<VisitorEndReason, EndCopy>> = {
  Declined: {
    title: 'Request declined',
    message: 'Someone in the call declined your request to join.',
    canAskAgain: true,
  },
  Expired: {
    title: 'No one let you in',
    message: 'Your request to join timed out.',
    canAskAgain: true,
  },
  NoOneInCall: {
    title: 'No one is in the call',
    message: 'Ask again once someone has joined the call.',
    canAskAgain: true,
  },
  CallEnded: {
    title: 'The call has ended',
    message: 'You can close this page.',
    canAskAgain: false,
  },
  Removed: {
    title: 'You were removed from the call',
    message: 'Someone in the call removed you.',
    canAskAgain: false,
  },
  RateLimited: {
    title: 'Too many requests',
    message: 'Please wait a few minutes before asking to join again.',
    canAskAgain: false,
  },
  Unavailable: {
    title: "This call room isn't available",
    message: "It doesn't exist, has been removed, or isn't accepting visitors.",
    canAskAgain: false,
  },
  Left: {
    title: 'You left the call',
    message: 'You can close this page.',
    canAskAgain: true,
  },
  Failed: {
    title: 'Something went wrong',
    message: "We couldn't connect you to the call. Please try again.",
    canAskAgain: true,
  },
};

/** The reason with which each answer to a request ends the visit; none for `Pending` and `Admitted`. */
export const visitorOutcomeEndReasons: Readonly<
  Partial<Record<VisitorRequestStatus['status'], VisitorEndReason>>
> = {
  Declined: 'Declined',
  Expired: 'Expired',
  Canceled: 'Expired',
  Removed: 'Removed',
  Ended: 'CallEnded',
};
