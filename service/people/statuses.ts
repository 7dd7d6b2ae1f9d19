import { randomUUID } from 'node:crypto';

import type { RecentStatus, UserStatus } from '@common/protocol/people-records';
import type { PeopleSocketMessage } from '@common/protocol/people-socket-events';

import { ServiceContext } from '../core/context';
import { badRequest, found, notFound } from '../core/http-error';
import { Work } from '../core/work';

const RECENTS_OFFERED = 5;

/** The part of a status that its owner chooses; null empties a field. */
export type StatusChoice = {
  readonly [Field in Exclude<keyof UserStatus, 'id' | 'userId' | 'status'>]?: UserStatus[Field] | null;
};

interface Owner {
  readonly userId: string;
  readonly orgId: string;
}

interface StatusRow {
  readonly id: string;
  readonly record: string;
}

export function currentStatus({ db }: ServiceContext, userId: string): UserStatus | undefined {
  const row = db.get<StatusRow>(
    'SELECT record FROM user_statuses WHERE user_id = ? AND ended_at IS NULL',
    userId,
  );
  return row && (JSON.parse(row.record) as UserStatus);
}

export function statusById({ db }: ServiceContext, userId: string, statusId: string): UserStatus {
  const row = found(
    db.get<StatusRow>('SELECT record FROM user_statuses WHERE user_id = ? AND id = ?', userId, statusId),
  );
  return JSON.parse(row.record) as UserStatus;
}

/** Replaces the current status, which becomes a recent one. */
export function setStatus(work: Work, owner: Owner, choice: StatusChoice): string {
  const { context } = work;
  const id = randomUUID();
  end(context, owner.userId);
  const status: UserStatus = { ...filled(choice), id, userId: owner.userId, status: 'Active' };
  context.db.run(
    'INSERT INTO user_statuses (id, user_id, record, set_at, clear_after) VALUES (?, ?, ?, ?, ?)',
    id,
    owner.userId,
    JSON.stringify(status),
    new Date().toISOString(),
    status.clearAfterDateTime ?? null,
  );
  tell(work, owner, status);
  return id;
}

export function changeStatus(work: Work, owner: Owner, statusId: string, choice: StatusChoice): void {
  const { context } = work;
  const current = currentStatus(context, owner.userId);
  if (current?.id !== statusId) {
    throw notFound('This status is over.');
  }
  const presence = choice.presence ?? current.presence;
  const status = { ...current, ...filled({ ...current, ...choice, presence }) };
  context.db.run(
    'UPDATE user_statuses SET record = ?, clear_after = ? WHERE id = ?',
    JSON.stringify(status),
    status.clearAfterDateTime ?? null,
    statusId,
  );
  tell(work, owner, status);
}

/** Removes the current status. If it had set the person to "away", they are active again. */
export function clearStatus(work: Work, owner: Owner, statusId: string): void {
  const { context, publish } = work;
  const current = currentStatus(context, owner.userId);
  if (current?.id !== statusId) {
    return;
  }
  end(context, owner.userId);
  publish({ orgId: owner.orgId }, { type: 'UserStatusRemoved', userId: owner.userId });
  if (current.presence === 'Away') {
    context.presence.choose(work, owner, 'Active');
  }
}

/** Earlier statuses that the person can choose again. Each text occurs once, and the latest come first. */
export function recentStatuses({ db }: ServiceContext, userId: string): RecentStatus[] {
  return db
    .all<StatusRow>(
      `SELECT id, record, max(set_at) FROM user_statuses
       WHERE user_id = ? AND ended_at IS NOT NULL AND is_recent
       GROUP BY record ->> 'statusText', record ->> 'statusEmoji' ORDER BY max(set_at) DESC, rowid LIMIT ?`,
      userId,
      RECENTS_OFFERED,
    )
    .map(({ id, record }) => {
      const { statusText, statusEmoji, presence, statusDurationInMinutes } = JSON.parse(record) as UserStatus;
      return { userStatusId: id, statusText, statusEmoji, presence, statusDurationInMinutes };
    });
}

export function forgetRecentStatus({ db }: ServiceContext, userId: string, statusId: string): void {
  db.run(
    `UPDATE user_statuses SET is_recent = 0 WHERE user_id = ?1 AND ended_at IS NOT NULL AND EXISTS (
       SELECT 1 FROM user_statuses AS meant WHERE meant.id = ?2 AND meant.user_id = ?1
         AND meant.record ->> 'statusText' IS user_statuses.record ->> 'statusText'
         AND meant.record ->> 'statusEmoji' IS user_statuses.record ->> 'statusEmoji')`,
    userId,
    statusId,
  );
}

function filled(choice: StatusChoice) {
  const { clearAfterDateTime } = choice;
  const clearAfter = clearAfterDateTime ? new Date(clearAfterDateTime) : undefined;
  if (clearAfter && Number.isNaN(clearAfter.getTime())) {
    throw badRequest('"clearAfterDateTime" has to be a time.');
  }
  return {
    statusText: choice.statusText ?? '',
    statusEmoji: choice.statusEmoji ?? '',
    presence: choice.presence ?? ('Active' as const),
    clearAfterDateTime: clearAfter?.toISOString() ?? null,
    statusDurationInMinutes: choice.statusDurationInMinutes ?? null,
  };
}

function end({ db }: ServiceContext, userId: string): void {
  db.run(
    'UPDATE user_statuses SET ended_at = ? WHERE user_id = ? AND ended_at IS NULL',
    new Date().toISOString(),
    userId,
  );
}

function tell(work: Work, owner: Owner, status: UserStatus): void {
  const { id: statusId, ...fields } = status;
  const event: PeopleSocketMessage = { type: 'UserStatusUpdated', statusId, ...fields };
  work.publish({ orgId: owner.orgId }, event);
  work.context.presence.choose(work, owner, status.presence ?? 'Active');
}
