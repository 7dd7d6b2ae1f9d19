/*
 * Picks the message for a call that is gone: the one for its ending, or a general one that depends
 * on whether the person had got in.
 */
import { CallEnding } from '@common/calls/call-relay';

import { Call } from '../port/call-port';

const REASONS: Readonly<Partial<Record<CallEnding, string>>> = {
  ended: 'The call has ended.',
  removed: "You can't be in this call any more.",
  'not-allowed': "You can't join this call.",
  elsewhere: 'The call goes on in another window.',
};

/** Tells the person why their call is gone. */
export function lossOf({ ending }: Call, wasInCall: boolean): string {
  // An ending without an entry in `REASONS` gives undefined and so gets a general message too.
  return (
    (ending && REASONS[ending]) ??
    (wasInCall
      ? 'The connection to the call was lost. Join again to go on.'
      : "We couldn't join the call. Please try again.")
  );
}
