import { Work, tellUsers } from '../../core/work';
import { Room } from './room';
import { joinersOf } from './room-access';

export const referenceTo = ({ id, orgId }: Room) => ({ callRoom: { id, orgId } });

/** Tells everybody who may join. They read the room themselves, since each may see another part of it. */
export function announceRoom(
  work: Work,
  room: Room,
  type: 'CallRoomCreated' | 'CallRoomUpdated' | 'CallRoomRevoked',
): void {
  tellUsers(work, joinersOf(work.context, room), { type, ...referenceTo(room) });
}
