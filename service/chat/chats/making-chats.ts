import { randomUUID } from 'node:crypto';

import type { MessageBlock } from '@common/protocol/chat-records';

import { requireDirectMessages } from '../../connections/allowances';
import { Database } from '../../core/database';
import { Call } from '../../core/endpoints';
import {
  isCount,
  isFlag,
  isIdList,
  isName,
  isObject,
  isOneOf,
  isText,
  readFields,
  required,
  requiredField,
} from '../../core/fields';
import { badRequest, forbidden } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { usersByIds } from '../../people/users';
import { nextTime } from '../clock';
import { isAllowed } from '../members/access';
import { joinChat } from '../members/joining';
import { memberIdsOf } from '../members/members';
import { requireMessage, saveMessage } from '../messages/message';
import { requireMayPost } from '../messages/message-routes';
import { announceChangedMessage, contentOf, isWrittenBody, postMessage } from '../messages/posting';
import { addToSection, sectionsOf } from '../sections/sections';
import { requireSpace, spaceRule } from '../spaces/space';
import { hasPermission } from '../../accounts/rights';
import { Chat, chatById, findChats, insertChat } from './chat';
import { requireChat } from './chat-access';

/** A direct message has at most eight people beside its author. */
const MOST_PEOPLE = 9;

export function createChannel(call: Call<'spaceId'>): string {
  const { context, caller } = call;
  const { space, access } = requireSpace(call, call.params.spaceId);
  const mayCreate = isAllowed(context, access, spaceRule(space, 'CreateChannels'));
  if (!mayCreate || !hasPermission(context, caller.userId, 'halvio.channel|create')) {
    throw forbidden('You may not create channels in this space.');
  }
  const fields = readFields(call.body, {
    type: isOneOf('Public', 'Private'),
    name: isName,
    purpose: isText,
    memberUserIds: isIdList,
    channelColor: isCount,
    chatSectionId: isText,
  });
  const chat = insertChat(context.db, {
    id: randomUUID(),
    orgId: caller.orgId,
    spaceId: space.id,
    type: required(fields.type, 'type'),
    parentId: null,
    parentMessageId: null,
    createdBy: caller.userId,
    createdAt: nextTime(),
    details: {
      name: required(fields.name, 'name').trim(),
      purpose: fields.purpose ?? '',
      channelColor: fields.channelColor ?? 0,
      areReactionsEnabled: true,
      isMandatory: false,
      autoMembership: false,
      groupsThatCanPost: 'Everyone',
      groupsThatCanPin: 'Everyone',
      groupsThatCanPostInThreads: null,
    },
  });
  joinChat(call, chat, [caller.userId], { role: 'Owner' });
  const ofSpace = new Set(memberIdsOf(context, space.id));
  joinChat(
    call,
    chat,
    (fields.memberUserIds ?? []).filter((id) => ofSpace.has(id)),
  );
  addToSection(call, caller.userId, fields.chatSectionId ?? '', chat.id);
  return chat.id;
}

/** Creates direct messages and threads, for which clients use one address. */
export function createOtherChat(call: Call): string {
  return requiredField(call.body, 'type', isOneOf('Direct', 'Thread')) === 'Thread'
    ? createThread(call)
    : createDirectMessage(call);
}

/** The same people have only one conversation: asking for it again gives the existing one. */
function createDirectMessage(call: Call): string {
  const { context, caller } = call;
  const { db } = context;
  const { memberUserIds, chatSectionId } = readFields(call.body, {
    memberUserIds: isIdList,
    chatSectionId: isText,
  });
  const people = [...new Set([caller.userId, ...required(memberUserIds, 'memberUserIds')])];
  const known = db.all<{ id: string }>(
    'SELECT id FROM users WHERE org_id = ? AND removed_at IS NULL AND id IN (SELECT value FROM json_each(?))',
    caller.orgId,
    JSON.stringify(people),
  );
  if (known.length < people.length || people.length > MOST_PEOPLE) {
    throw badRequest(`A direct message is for you and up to ${MOST_PEOPLE - 1} people of this organization.`);
  }
  const isNew = !findDirectMessage(db, caller.orgId, people);
  if (isNew) {
    requireDirectMessages(context, people);
  }
  const chat = directMessageOf(call, caller.orgId, people, caller.userId);
  db.run('UPDATE memberships SET is_hidden = 0 WHERE place_id = ? AND user_id = ?', chat.id, caller.userId);
  const isWithApp = usersByIds(context, people).some(({ userType }) => userType === 'IntegrationBot');
  if (!isWithApp) {
    addToSection(call, caller.userId, chatSectionId ?? '', chat.id);
  } else if (isNew) {
    const section = sectionsOf(db, caller.userId).find(({ isAppsSection }) => isAppsSection);
    addToSection(call, caller.userId, section?.id ?? '', chat.id);
  }
  return chat.id;
}

const findDirectMessage = (db: Database, orgId: string, people: readonly string[]): Chat | undefined =>
  findChats(db, 'org_id = ? AND people_key = ?', orgId, people.toSorted().join(' '))[0];

/** The one conversation that these people have, which begins now if there is none. */
export function directMessageOf(
  work: Work,
  orgId: string,
  people: readonly string[],
  createdBy: string,
): Chat {
  const { db } = work.context;
  const existing = findDirectMessage(db, orgId, people);
  if (existing) {
    return existing;
  }
  const chat = insertChat(db, {
    id: randomUUID(),
    orgId,
    spaceId: null,
    type: 'Direct',
    parentId: null,
    parentMessageId: null,
    peopleKey: people.toSorted().join(' '),
    createdBy,
    createdAt: nextTime(),
    details: { name: 'direct', channelColor: 0 },
  });
  joinChat(work, chat, people, { role: 'Contributor' });
  return chat;
}

/** A message has only one thread: whoever starts a second one joins the first. */
function createThread(call: Call): string {
  const { context, caller } = call;
  const { db } = context;
  const fields = readFields(call.body, {
    name: isName,
    channelColor: isCount,
    parentChannelId: isText,
    parentMessageId: isText,
    initialMessage: isFirstMessage,
    forceMessageNotification: isFlag,
  });
  const parent = requireChat(call, required(fields.parentChannelId, 'parentChannelId'));
  if (parent.chat.parentId) {
    throw badRequest('A thread has no threads of its own.');
  }
  const message = requireMessage(db, parent.chat.id, required(fields.parentMessageId, 'parentMessageId'));
  const existing = message.childThreadId ? chatById(db, message.childThreadId) : undefined;
  const thread: Chat =
    existing ??
    insertChat(db, {
      id: randomUUID(),
      orgId: caller.orgId,
      spaceId: parent.chat.spaceId,
      type: 'Thread',
      parentId: parent.chat.id,
      parentMessageId: message.id,
      createdBy: caller.userId,
      createdAt: nextTime(),
      details: { name: required(fields.name, 'name').trim(), channelColor: fields.channelColor ?? 0 },
    });
  const opened = { ...parent, chat: thread };
  requireMayPost(call, opened, fields.forceMessageNotification);
  if (!existing) {
    tellUsers(call, memberIdsOf(context, thread.membersId), {
      type: 'InternalChatCreated',
      internalChatId: thread.id,
      chatType: 'Thread',
    });
    // Clients learn only from the changed message that it has a thread now.
    saveMessage(db, { ...message, childThreadId: thread.id });
    announceChangedMessage(call, parent.chat, message.id);
  }
  if (fields.initialMessage) {
    postMessage(call, opened, {
      userId: caller.userId,
      body: contentOf(bodyOf(fields.initialMessage), false),
      isForced: fields.forceMessageNotification,
    });
  }
  return thread.id;
}

type FirstMessage = readonly MessageBlock[] | { readonly body: readonly MessageBlock[] };

/** Clients send either the blocks alone or a whole message. */
const isFirstMessage = (value: unknown): value is FirstMessage =>
  isWrittenBody(value) || (isObject(value) && isWrittenBody(value['body']));
const bodyOf = (message: FirstMessage) => ('body' in message ? message.body : message);
