import type { ChatTypes } from '@common/protocol/chat-enums';
import type { InternalChat } from '@common/protocol/chat-records';
import type { EditableChatField } from '@common/protocol/chat-socket-events';

import { latestCalls } from '../../calls/call';
import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';

export type ChatDetails = Pick<InternalChat, EditableChatField>;

/** A channel, direct message or thread as the service keeps it. */
export interface Chat {
  readonly id: string;
  readonly orgId: string;
  readonly spaceId: string | null;
  readonly type: ChatTypes;
  readonly parentId: string | null;
  readonly parentMessageId: string | null;
  /** The id of the chat whose members count: the parent's for a thread. */
  readonly membersId: string;
  readonly createdBy: string | null;
  readonly createdAt: string;
  readonly archivedAt: string | null;
  readonly details: ChatDetails;
}

type ChatRow = Omit<Chat, 'details'> & { readonly record: string };

const SELECT_CHATS = `
  SELECT chats.id, org_id AS orgId, space_id AS spaceId, type, parent_id AS parentId,
    parent_message_id AS parentMessageId, members_id AS membersId, created_by AS createdBy,
    created_at AS createdAt, archived_at AS archivedAt, record
  FROM chats`;

const toChat = ({ record, ...row }: ChatRow): Chat => ({ ...row, details: JSON.parse(record) });

export function findChats(db: Database, where: string, ...values: (string | null)[]): Chat[] {
  return db.all<ChatRow>(`${SELECT_CHATS} WHERE ${where}`, ...values).map(toChat);
}

export const chatById = (db: Database, id: string): Chat | undefined => findChats(db, 'chats.id = ?', id)[0];

/** The threads of a chat that aren't archived. */
export const threadsOf = (db: Database, chatId: string) =>
  findChats(db, 'members_id = ? AND parent_id IS NOT NULL AND archived_at IS NULL', chatId);

/** Selects the ids of the chat `?1` and its threads, apart from archived ones. */
export const WITH_THREADS = 'SELECT id FROM chats WHERE archived_at IS NULL AND (id = ?1 OR members_id = ?1)';

export interface NewChat extends Omit<Chat, 'membersId' | 'archivedAt'> {
  /** For direct messages: the sorted ids of its people, by which the conversation is found again. */
  readonly peopleKey?: string;
}

export function insertChat(db: Database, chat: NewChat): Chat {
  const membersId = chat.parentId ?? chat.id;
  db.run(
    `INSERT INTO chats (id, org_id, space_id, type, parent_id, parent_message_id, members_id, people_key,
       record, created_by, created_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    chat.id,
    chat.orgId,
    chat.spaceId,
    chat.type,
    chat.parentId,
    chat.parentMessageId,
    membersId,
    chat.peopleKey ?? null,
    JSON.stringify(chat.details),
    chat.createdBy,
    chat.createdAt,
  );
  return { ...chat, membersId, archivedAt: null };
}

/** Chats as clients read them; a thread has its parent's members. */
export function chatRecords(
  context: ServiceContext,
  chats: readonly Chat[],
  { withMembers }: { withMembers: boolean },
): InternalChat[] {
  const placeIds = withMembers ? chats.map(({ membersId }) => membersId) : [];
  const membersIn = context.memberCache.of(context, placeIds, (member, internalChatId) => ({
    ...member,
    internalChatId,
  }));
  const membersOf = ({ id, membersId }: Chat) => {
    const members = membersIn(membersId);
    return members && id !== membersId
      ? { ...members, memberships: members.memberships.map((member) => ({ ...member, internalChatId: id })) }
      : members;
  };
  const calls = latestCalls(
    context.db,
    chats.map(({ id }) => id),
  );
  return chats.map((chat) => ({
    ...chat.details,
    id: chat.id,
    orgId: chat.orgId,
    ...(chat.spaceId && { spaceId: chat.spaceId }),
    type: chat.type,
    status: chat.archivedAt ? 'Archived' : 'Active',
    ...(chat.parentId && { parentChannelId: chat.parentId }),
    ...(chat.parentMessageId && { parentMessageId: chat.parentMessageId }),
    ...(chat.createdBy && { createdByUserId: chat.createdBy }),
    createdDateTime: chat.createdAt,
    latestHalvioCall: calls.get(chat.id) ?? null,
    ...(withMembers && membersOf(chat)),
  }));
}
