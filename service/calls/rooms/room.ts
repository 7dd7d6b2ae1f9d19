import { randomUUID } from 'node:crypto';

import type { CallType } from '@common/protocol/call-records';
import type { CallRoomAudience } from '@common/protocol/call-room-records';

import { nextTime } from '../../chat/clock';
import { Database } from '../../core/database';

/** A standing link to calls, as the service keeps it. */
export interface Room {
  readonly id: string;
  readonly orgId: string;
  readonly name: string | null;
  readonly type: CallType;
  readonly audience: Required<CallRoomAudience>;
  readonly allowsVisitors: boolean;
  readonly createdBy: string;
  readonly createdAt: string;
  readonly revokedAt: string | null;
}

export type RoomSettings = Pick<Room, 'name' | 'type' | 'audience' | 'allowsVisitors'>;

type RoomRow = Omit<Room, 'audience' | 'allowsVisitors'> & {
  readonly audience: string;
  readonly allowsVisitors: number;
};

const findRooms = (db: Database, where: string, ...values: string[]): Room[] =>
  db
    .all<RoomRow>(
      `SELECT id, org_id AS orgId, name, type, audience, allows_visitors AS allowsVisitors,
         created_by AS createdBy, created_at AS createdAt, revoked_at AS revokedAt
       FROM call_rooms WHERE ${where} ORDER BY created_at`,
      ...values,
    )
    .map((row) => ({
      ...row,
      audience: JSON.parse(row.audience),
      allowsVisitors: row.allowsVisitors === 1,
    }));

/** The room with this id, even a deleted one. */
export const roomById = (db: Database, id: string): Room | undefined => findRooms(db, 'id = ?', id)[0];

export const roomsOfOrg = (db: Database, orgId: string): Room[] =>
  findRooms(db, 'org_id = ? AND revoked_at IS NULL', orgId);

export function insertRoom(
  db: Database,
  { orgId, createdBy, ...settings }: RoomSettings & Pick<Room, 'orgId' | 'createdBy'>,
): string {
  const id = randomUUID();
  db.run(
    `INSERT INTO call_rooms (id, org_id, name, type, audience, allows_visitors, created_by, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    id,
    orgId,
    settings.name,
    settings.type,
    JSON.stringify(settings.audience),
    Number(settings.allowsVisitors),
    createdBy,
    nextTime(),
  );
  return id;
}

export function changeRoom(db: Database, { id, name, type, audience, allowsVisitors }: Room): void {
  db.run(
    'UPDATE call_rooms SET name = ?, type = ?, audience = ?, allows_visitors = ? WHERE id = ?',
    name,
    type,
    JSON.stringify(audience),
    Number(allowsVisitors),
    id,
  );
}

export const revokeRoom = (db: Database, id: string): void => {
  db.run('UPDATE call_rooms SET revoked_at = ? WHERE id = ?', nextTime(), id);
};
