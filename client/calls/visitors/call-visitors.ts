import { Signal } from '@angular/core';

import { VisitorRequest } from '@common/protocol/call-room-records';

export type VisitorDecision = 'Admit' | 'Decline';

/** The visitors of a call, for every window that shows it. */
export interface CallVisitors {
  /** Who waits to be let in, the first to lapse first. */
  readonly requests: Signal<readonly VisitorRequest[]>;
  /** Set while another org is open than that of the call: nobody can be let in from there. */
  readonly otherOrgName: Signal<string | undefined>;
  readonly canRemove: Signal<boolean>;
  respond(requestId: string, decision: VisitorDecision): unknown;
  /** Hides those who wait now. Only for when another org is open. */
  ignore(): void;
  /** With the user's id. */
  removeVisitor(userId: string): unknown;
}
