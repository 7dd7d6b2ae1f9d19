import type { ExternalUnread } from '@common/protocol/chat-records';

import { reaches, tellBeyond, tellFrom } from '../../accounts/sessions/reach';
import { Call, Endpoints } from '../../core/endpoints';
import { isText, requiredField } from '../../core/fields';
import { badRequest } from '../../core/http-error';
import { tellUsers } from '../../core/work';
import { memberIdsOf } from '../members/members';
import { requireChat } from '../chats/chat-access';
import { nextTime, normalizedTime } from '../clock';
import { mutedChatIds } from '../notifications/chat-settings';
import { chatPaths } from '../paths';
import { Unread, announceUnread, moveReadMark, unreadOf, unreadOfUser } from './unread';

export function readRoutes(on: Endpoints): void {
  on.get('/user/internalchats/readinformations', ({ context, caller }) =>
    unreadOfUser(context.db, caller.userId).map(({ information }) => information),
  );

  on.get('/user/internalchats/:chatId/readinformations', (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    return unreadOf(call.context.db, chat.id, call.caller.userId)?.information;
  });

  on.post(chatPaths('/setLastReadTimestamp'), (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const time = normalizedTime(requiredField(call.body, 'lastReadDateTime', isText));
    if (!time) {
      throw badRequest('"lastReadDateTime" is not a time.');
    }
    // A client's clock that runs ahead must not mark messages as read that aren't written yet.
    const now = nextTime();
    moveReadMark(call, chat, call.caller.userId, time < now ? time : now);
    announceUnread(call, chat, [call.caller]);
    // Windows that may know nothing else of the org would announce every message that the person is reading here.
    tellBeyond(call, chat.orgId, [call.caller.personId], {
      type: 'InternalChatReadInformationUpdated',
      orgId: chat.orgId,
      internalChatId: '',
      lastReadDateTime: '',
      unreadMessageCount: 0,
    });
  });

  on.post('/user/internalchats/markAllRead', (call) =>
    markRead(call, unreadOfUser(call.context.db, call.caller.userId)),
  );

  on.post('/user/internalchats/:chatId/markAllRead', (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const unreads = unreadOfUser(call.context.db, call.caller.userId);
    markRead(
      call,
      unreads.filter(
        ({ information }) =>
          chat.id === information.internalChatId || chat.id === information.parentChannelId,
      ),
    );
  });

  on.post(chatPaths('/postUserTyping'), (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const { userId } = call.caller;
    const others = memberIdsOf(call.context, chat.membersId).filter((id) => id !== userId);
    tellUsers(call, others, { type: 'UserTypingPostedToInternalChat', internalChatId: chat.id, userId });
  });

  on.get('/user/externalUnreads', (call) => {
    const totals = externalUnreads(call);
    const { externalOrgId: orgId } = call.query;
    // Nothing is unread where the session doesn't reach.
    return orgId
      ? (totals.find((total) => total.orgId === orgId) ?? { orgId, unreadMessages: 0, unreadMentions: 0 })
      : totals;
  });
}

function markRead(call: Call, unreads: readonly Unread[]): void {
  const { userId, personId, orgId } = call.caller;
  const changed = unreads.filter(
    ({ information }) => information.unreadMessageCount + information.unreadMentionCount > 0,
  );
  if (changed.length === 0) {
    return;
  }
  const now = nextTime();
  changed.forEach(({ information }) =>
    moveReadMark(call, { id: information.internalChatId, orgId }, userId, now),
  );
  const chatIds = new Set(changed.map(({ information }) => information.internalChatId));
  tellFrom(call, orgId, [personId], () => ({
    type: 'InternalChatReadInformationsBulkUpdated',
    orgId,
    readInformations: unreadOfUser(call.context.db, userId)
      .filter(({ information }) => chatIds.has(information.internalChatId))
      .map(({ information, chatType }) => ({ ...information, chatType })),
  }));
}

/** What is unread in the person's other orgs, as far as the session reaches, without muted chats. */
function externalUnreads({ context, caller }: Call): ExternalUnread[] {
  const others = context.db.all<{ id: string; org_id: string }>(
    'SELECT id, org_id FROM users WHERE person_id = ? AND org_id <> ? AND removed_at IS NULL',
    caller.personId,
    caller.orgId,
  );
  const known = others.filter(({ org_id: orgId }) => reaches(context, caller, orgId));
  return known.map(({ id, org_id: orgId }) => {
    const muted = new Set(mutedChatIds(context.db, id));
    const heard = unreadOfUser(context.db, id).filter(
      ({ information: { internalChatId, parentChannelId } }) =>
        !muted.has(internalChatId) && !muted.has(parentChannelId ?? ''),
    );
    return {
      orgId,
      unreadMessages: heard.reduce((sum, { information }) => sum + information.unreadMessageCount, 0),
      unreadMentions: heard.reduce((sum, { information }) => sum + information.unreadMentionCount, 0),
    };
  });
}
