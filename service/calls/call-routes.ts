import type { CallRecord, CallTokenRecord } from '@common/protocol/call-records';

import { OpenChat, mayPost, requireChat } from '../chat/chats/chat-access';
import { memberIdsOf } from '../chat/members/members';
import { requireDirectMessages } from '../connections/allowances';
import { sightOf } from '../connections/sight';
import { Call, Endpoints } from '../core/endpoints';
import { isIdList, isOneOf, requiredField } from '../core/fields';
import { HttpError, forbidden, found } from '../core/http-error';
import { startCall } from './attendance';
import { Talk, callById, findCalls, isIn, runningCallOf, sessionRecord } from './call';
import { mayBeIn, signGrant } from './call-access';
import { hasJustMissed, peopleAmong, ring } from './ringing';

/** A channel has one address for its call, whichever that is. All other chats, and channels too, name it by id. */
const OF_CHANNEL = '/spaces/:spaceId/channels/:chatId/call';
const OF_CHAT = '/internalchats/:chatId/calls';

const isCallType = isOneOf('AudioCall', 'VideoCall');

interface Asking extends Call<'chatId'> {
  readonly params: { readonly chatId: string; readonly callId?: string };
}

export function callRoutes(on: Endpoints): void {
  // Whoever starts a call while one runs gets that one.
  on.create([OF_CHANNEL, OF_CHAT], (call) => {
    const opened = requireChat(call, call.params.chatId);
    const type = requiredField(call.body, 'callType', isCallType);
    const running = runningCallOf(call.context.db, opened.chat.id);
    if (running) {
      return running.id;
    }
    requireMayStart(call, opened);
    return startCall(call, opened, call.caller.userId, type);
  });

  on.get([OF_CHANNEL, `${OF_CHAT}/:callId`], (call): CallRecord => {
    const { id, type } = callOf(call);
    return { id, callType: type };
  });

  on.get([`${OF_CHANNEL}/token`, `${OF_CHAT}/:callId/token`], async (call): Promise<CallTokenRecord> => {
    const { id } = openFor(call, callOf(call));
    return { token: await tokenFor(call, id), callId: id };
  });

  on.get([`${OF_CHANNEL}/sessions/:sessionId`, `${OF_CHAT}/:callId/sessions/:sessionId`], (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const { db } = call.context;
    const [one] = findCalls(db, 'session_id = ? AND chat_id = ?', call.params.sessionId, chat.id);
    return sessionRecord(db, found(one, 'There is no such call.'));
  });

  on.get('/calls/:callId/token', async (call) => {
    const { id, type } = openFor(call, requireCall(call));
    return { token: await tokenFor(call, id), callType: type };
  });

  // A token for trying out devices. It opens no call.
  on.get('/stream/token', async (call) => ({ token: await tokenFor(call, 'test-call') }));

  on.post('/calls/:callId/invitees', (call) => {
    const open = running(requireCall(call));
    const { context, caller } = call;
    if (!isIn(context.db, open.id, caller.userId)) {
      throw forbidden('Only people in the call can invite others.');
    }
    if (open.roomId) {
      throw forbidden('The link is the only way into a call room.');
    }
    // People from connected orgs may not be able to write to everybody.
    const sight = sightOf(call);
    const userIds = requiredField(call.body, 'userIds', isIdList).filter((id) => sight.sees(id));
    ring(call, open, peopleAmong(context, caller.orgId, userIds), {
      callerId: caller.userId,
      isInvite: true,
    });
  });
}

const tokenFor = ({ context, caller }: Call, callId: string) =>
  signGrant(context.db, { callId, userId: caller.userId, signInId: caller.sessionId });

/** Everybody in the chat hears of a new call, as of a message. Joining it is open to all of them. */
function requireMayStart({ context, caller }: Call, opened: OpenChat): void {
  const memberIds = memberIdsOf(context, opened.channel.id);
  if (opened.channel.type === 'Direct') {
    requireDirectMessages(context, memberIds);
  }
  if (!mayPost(context, opened)) {
    throw forbidden('Only people who can post here can start a call.');
  }
  const others = memberIds.filter((id) => id !== caller.userId);
  const isForSomebody = others.length === 0 || peopleAmong(context, caller.orgId, others).length > 0;
  if (opened.channel.type === 'Direct' && !isForSomebody) {
    throw forbidden('Nobody can answer here.');
  }
}

/** The call with the given id, or the running one when the address names none. */
function callOf(call: Asking): Talk {
  const { chat } = requireChat(call, call.params.chatId);
  const { callId } = call.params;
  const one = callId ? callById(call.context.db, callId) : runningCallOf(call.context.db, chat.id);
  return found(one?.chatId === chat.id ? one : undefined, 'There is no call here.');
}

function running(call: Talk): Talk {
  if (call.endedAt) {
    throw new HttpError(410, 'The call has ended.');
  }
  return call;
}

/** Whoever refuses while the caller gives up needs a token for that, too. */
const openFor = ({ context, caller }: Call, call: Talk): Talk =>
  hasJustMissed(context, call, caller.userId) ? call : running(call);

/** A call that the caller may be in; 404 for everybody else, as if there were none. */
function requireCall({ context, caller, params }: Call<'callId'>): Talk {
  const call = callById(context.db, params.callId);
  return found(call && mayBeIn(context, call, caller.userId) ? call : undefined, 'There is no such call.');
}
