import type { CallParticipantStatus } from '@common/protocol/call-records';

import { tellFrom } from '../accounts/sessions/reach';
import { roleIn } from '../chat/members/members';
import { chatSettingsOf } from '../chat/notifications/chat-settings';
import { globalSettingsOf, isQuiet } from '../chat/notifications/global-settings';
import { notify } from '../chat/notifications/push';
import { Work, ownWork } from '../core/work';
import { ServiceContext } from '../core/context';
import type { PeopleExtension } from '../people/people-extension';
import { activeMembers, userById } from '../people/users';
import { Talk, callById, findCalls, isActive, participantsOf, placeOf } from './call';
import { announceSession, chatOf, tellCall } from './call-events';

const RINGING_TIME_MS = 45_000;

interface Ring {
  readonly callerId: string;
  /** Whether they are asked into a running call by somebody in it. */
  readonly isInvite: boolean;
}

/** Rings people, whichever org they have open. Those who are in the call already are left alone. */
export function ring(work: Work, call: Talk, userIds: readonly string[], { callerId, isInvite }: Ring): void {
  const { context } = work;
  const participants = participantsOf(context.db, call.id);
  const busy = new Set(
    participants
      .filter((one) => isActive(one) || one.participantStatus === 'Ringing')
      .map(({ userId }) => userId),
  );
  const until = new Date(Date.now() + RINGING_TIME_MS).toISOString();
  const membersId = chatOf(context.db, call)?.membersId ?? '';
  const rung = userIds.filter((userId) => !busy.has(userId));
  for (const userId of rung) {
    context.db.run(
      `INSERT INTO call_participants (call_id, user_id, status, is_invitee, rung_by, rings_until)
       VALUES (?, ?, 'Ringing', ?, ?, ?)
       ON CONFLICT (call_id, user_id)
       DO UPDATE SET status = 'Ringing', is_invitee = excluded.is_invitee, rung_by = excluded.rung_by,
         rings_until = excluded.rings_until`,
      call.id,
      userId,
      Number(isInvite && !roleIn(context, membersId, userId)),
      callerId,
      until,
    );
    ringAt(work, call, userId, { callerId, isInvite }, participants.filter(isActive).length);
  }
  if (rung.length > 0) {
    announceSession(work, call);
  }
}

function ringAt(work: Work, call: Talk, userId: string, { callerId, isInvite }: Ring, count: number): void {
  const { context } = work;
  const caller = userById(context, callerId);
  const personIds = personIdsOf(context, userId);
  tellFrom(work, call.orgId, personIds, {
    type: 'HalvioCallRinging',
    callId: call.id,
    ...placeOf(call),
    orgId: call.orgId,
    callerUserId: callerId,
    ...(isInvite && { isInvite, invitedByUserId: callerId, participantCount: count }),
  });
  const settings = globalSettingsOf(context, userId);
  if (!isQuiet(settings)) {
    const parentChannelId = chatOf(context.db, call)?.parentId;
    const ofChats = [call.chatId, parentChannelId].map((id) =>
      chatSettingsOf(context.db, id ?? '').get(userId),
    );
    notify(work, personIds, 'Somebody is calling you', {
      notificationType: 'HalvioCallRinging',
      chatId: call.chatId ?? '',
      orgId: call.orgId,
      title: caller?.fullName ?? caller?.email ?? 'Halvio',
      message: isInvite ? 'Invites you to a call' : 'Is calling you',
      isSoundMuted: [settings, ...ofChats].some((one) => one?.isSoundMuted),
      additionalProperties: { halvioCallId: call.id, ...(parentChannelId && { parentChannelId }) },
    });
  }
}

/** Whoever comes into the chat of a call, or loses it, is no longer there by an invitation. */
export const followMembers: PeopleExtension = {
  placeMembersChanged: (work, { id }, userIds) => {
    const { context } = work;
    const gone = userIds.filter((userId) => !roleIn(context, id, userId));
    for (const call of findCalls(
      context.db,
      'ended_at IS NULL AND chat_id IN (SELECT id FROM chats WHERE members_id = ?)',
      id,
    )) {
      context.db.run(
        `UPDATE call_participants SET is_invitee = 0
         WHERE call_id = ? AND user_id IN (SELECT value FROM json_each(?))`,
        call.id,
        JSON.stringify(userIds),
      );
      if (gone.filter((userId) => endRinging(work, call, userId, 'Missed')).length > 0) {
        announceSession(work, call);
      }
    }
  },
};

const EVENT_OF = {
  Active: 'HalvioCallAnswered',
  Rejected: 'HalvioCallRejected',
  Missed: 'HalvioCallMissed',
} as const;

/** Whether the caller has given up before this person's time was over, who may have been answering by then. */
export const hasJustMissed = ({ db }: ServiceContext, call: Talk, userId: string): boolean =>
  db.get(
    `SELECT 1 FROM call_participants WHERE call_id = ? AND user_id = ? AND status = 'Missed' AND rings_until > ?`,
    call.id,
    userId,
    new Date().toISOString(),
  ) !== undefined;

/**
 * Ends the ringing at somebody, in all their windows. Returns whether it rang. Whoever had been in the call before has
 * missed nothing: they have left.
 */
export function endRinging(work: Work, call: Talk, userId: string, status: keyof typeof EVENT_OF): boolean {
  const { context } = work;
  const isLate = status === 'Rejected' && hasJustMissed(context, call, userId);
  const hasRung = context.db.run(
    `UPDATE call_participants SET status = iif(?1 = 'Active' OR entered_at = '', ?1, 'Left')
     WHERE call_id = ?2 AND user_id = ?3 AND status = ?4`,
    status satisfies CallParticipantStatus,
    call.id,
    userId,
    isLate ? 'Missed' : 'Ringing',
  );
  if (!hasRung) {
    return false;
  }
  tellCall(work, call, { type: EVENT_OF[status], userId });
  // Windows in other orgs know neither the chat nor who they are in this one.
  tellFrom(work, call.orgId, personIdsOf(context, userId), {
    type: 'HalvioCallStoppedRinging',
    callId: call.id,
    ...placeOf(call),
  });
  return true;
}

/** Ends what somebody's leaving makes pointless: the ringing that they started, or all of it with the call. */
export function giveUpRinging(work: Work, call: Talk, callerId?: string): void {
  work.context.db
    .all<{ user_id: string }>(
      `SELECT user_id FROM call_participants
       WHERE call_id = ?1 AND status = 'Ringing' AND (?2 IS NULL OR rung_by = ?2)`,
      call.id,
      callerId ?? null,
    )
    .forEach(({ user_id: userId }) => endRinging(work, call, userId, 'Missed'));
}

/** Whoever hasn't answered in time has missed the call. */
export function endOverdueRinging(context: ServiceContext): void {
  const overdue = context.db.all<{ call_id: string; user_id: string }>(
    `SELECT call_id, user_id FROM call_participants WHERE status = 'Ringing' AND rings_until <= ?`,
    new Date().toISOString(),
  );
  for (const { call_id: callId, user_id: userId } of overdue) {
    const call = callById(context.db, callId);
    if (call) {
      context.db.transaction(() => {
        endRinging(ownWork(context), call, userId, 'Missed');
        announceSession(ownWork(context), call);
      });
    }
  }
}

/** Apps and the product's own persona have no person, so nobody could answer. Nor does whoever is only invited. */
export const peopleAmong = (context: ServiceContext, orgId: string, userIds: readonly string[]): string[] =>
  activeMembers(context, orgId, userIds)
    .map(({ id }) => id)
    .filter((id) => personIdsOf(context, id).length > 0);

export const personIdsOf = ({ db }: ServiceContext, userId: string): string[] =>
  db
    .all<{ person_id: string }>(
      'SELECT person_id FROM users WHERE id = ? AND person_id IS NOT NULL AND is_registered',
      userId,
    )
    .map(({ person_id }) => person_id);
