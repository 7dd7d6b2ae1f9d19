import { Signal } from '@angular/core';

import { VisitorRequest } from '@common/protocol/call-room-records';

export type VisitorDecision = 'Admit' | 'Decline';

/** The visitors of a call, for every window that shows it. */
export interface CallVisitors {
  /** The visitors who wait to be let in. The request that lapses first comes first. */
  readonly requests: Signal<readonly VisitorRequest[]>;
  /** The org of the call, if that isn't the open one: nobody can be let in from here then. */
  readonly otherOrgName: Signal<string | undefined>;
  readonly canRemove: Signal<boolean>;
  respond(requestId: string, decision: VisitorDecision): unknown;
  /** Hides the visitors who wait now. Used only while another org is open. */
  ignore(): void;
  /** Takes the user's id. */
  removeVisitor(userId: string): unknown;
}
