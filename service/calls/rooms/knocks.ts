import type { VisitorOutcome, VisitorRequest } from '@common/protocol/call-room-records';

import { reaches, tellFrom } from '../../accounts/sessions/reach';
import { ServiceContext } from '../../core/context';
import { Work, ownWork } from '../../core/work';
import { isActive, participantsOf, runningCallOfRoom } from '../call';
import { personIdsOf } from '../ringing';
import { Room, roomById } from './room';
import { referenceTo } from './room-events';
import { Visitor, findVisitors, forgetVisitors, waitingAt } from './visitor';

export const requestOf = ({ requestId, name, expiresAt }: Visitor): VisitorRequest => ({
  requestId: requestId ?? '',
  displayName: name,
  expiresAt,
});

/** Tells those who can open that somebody waits. Where they have another org open, the name stays away. */
export function announceKnock(work: Work, room: Room, visitor: Visitor): void {
  const personIds = insidersOf(work.context, room);
  const { displayName, ...request } = requestOf(visitor);
  const event = { type: 'CallRoomVisitorRequested', ...referenceTo(room), ...request } as const;
  work.publish({ personIds, orgId: room.orgId }, { ...event, displayName });
  work.publish(
    {
      personIds,
      exceptOrgId: room.orgId,
      isMeant: (listener) => reaches(work.context, listener, room.orgId),
    },
    event,
  );
}

/** Writes down what became of a knock, and tells the visitor and those who could have answered. */
export function settle(
  work: Work,
  room: Room,
  { id, requestId }: Visitor,
  outcome: VisitorOutcome,
  callId?: string,
): void {
  const { context } = work;
  context.db.run(
    'UPDATE call_visitors SET outcome = ?, call_id = coalesce(?, call_id) WHERE id = ?',
    outcome,
    callId ?? null,
    id,
  );
  const event = {
    type: 'CallRoomVisitorRequestResolved',
    ...referenceTo(room),
    requestId: requestId ?? '',
    outcome,
  } as const;
  work.publish({ visitorId: id }, event);
  tellFrom(work, room.orgId, insidersOf(context, room), event);
}

/** The visitor doesn't wait any more, or has left the call. They can't come back with the same request. */
export function withdraw(work: Work, visitor: Visitor): void {
  const room = roomById(work.context.db, visitor.roomId);
  if (room && (visitor.outcome === 'Pending' || visitor.outcome === 'Admitted')) {
    settle(work, room, visitor, 'Canceled');
  }
}

/** Nobody can be let in here any more. */
export const endKnocks = (work: Work, room: Room): void =>
  waitingAt(work.context.db, room.id).forEach((visitor) => settle(work, room, visitor, 'Canceled'));

export function endOverdueKnocks(context: ServiceContext): void {
  const now = new Date().toISOString();
  for (const visitor of findVisitors(context.db, `outcome = 'Pending' AND expires_at <= ?`, now)) {
    const room = roomById(context.db, visitor.roomId);
    if (room) {
      settle(ownWork(context), room, visitor, 'Expired');
    }
  }
  forgetVisitors(context.db);
}

/** The members who are in the room's call. */
function insidersOf(context: ServiceContext, { id }: Room): string[] {
  const call = runningCallOfRoom(context.db, id);
  return call
    ? participantsOf(context.db, call.id)
        .filter(isActive)
        .flatMap(({ userId }) => personIdsOf(context, userId))
    : [];
}
