import { FastifyInstance } from 'fastify';

import type { ChannelFileItem, ChannelFilesPage } from '@client/core/records/channel-file-records';
import type { ChatFile } from '@client/core/records/chat-records';

import { isOwnerOrAdmin } from '../../accounts/rights';
import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { badRequest, forbidden, found, notFound } from '../../core/http-error';
import { pageSize } from '../../core/paging';
import { tellUsers } from '../../core/work';
import { sendFile } from '../../files/transfer';
import '../../files/views/file-views';
import { findView } from '../../files/views/stored-views';
import { userById } from '../../people/users';
import { requireChat } from '../chats/chat-access';
import { memberIdsOf } from '../members/members';
import { requireMessage, saveMessage } from '../messages/message';
import { deleteMessage, isEmptyBody } from '../messages/posting';
import { chatPaths } from '../paths';
import { StoredFile, fileById, requireFile, saveRecord } from './chat-file';
import { uploadRoutes } from './upload-routes';
import { Uploads } from './uploads';

/** The routes that upload, show, list and remove the files of conversations. */
export function fileRoutes(on: Endpoints, app: FastifyInstance, context: ServiceContext): void {
  const uploads = new Uploads(context);
  app.addHook('onClose', async () => uploads.stop());

  uploadRoutes(on, app, context, uploads);
  contentRoutes(on);
  on.delete(chatPaths('/messages/:messageId/attachments/:fileId'), removeAttachment);
  on.get(chatPaths('/files'), listOfFiles);
}

function contentRoutes(on: Endpoints): void {
  const open = (call: Call<'chatId' | 'fileId'>): StoredFile => {
    const { chat } = requireChat(call, call.params.chatId);
    const file = requireFile(call.context.db, chat.id, call.params.fileId);
    if (file.record.uploadStatus !== 'Completed') {
      throw notFound('This file has not arrived yet.');
    }
    if (!file.messageId && file.uploadedBy !== call.caller.userId) {
      throw notFound('There is no such file.');
    }
    return file;
  };

  const send = ({ reply }: Call, type: string, content: Uint8Array) => {
    reply.type(type);
    return content;
  };

  on.get(chatPaths('/files/:fileId'), (call) => {
    const { record } = open(call);
    return sendFile(call.reply, call.context.db, record.id, record);
  });

  on.get(chatPaths('/thumb/:fileId'), async (call) => {
    const { record } = open(call);
    const { db, views } = call.context;
    const keep = (fields: Partial<ChatFile>) => {
      const file = fileById(db, record.id);
      if (file) {
        saveRecord(db, file, { ...fields, previewStatus: file.record.previewStatus });
      }
    };
    const thumbnail = views.has(record) ? await views.thumbnailOf(record, keep) : undefined;
    return send(call, 'image/webp', found(thumbnail, 'This file has no picture.'));
  });

  on.get(chatPaths('/preview/:fileId'), (call) => {
    const preview = findView(call.context.db, open(call).record.id, 'preview');
    return send(call, 'application/pdf', found(preview, 'This file has no preview.'));
  });

  on.post(chatPaths('/files/:fileId/recordAccess'), (call) => void open(call));
}

function removeAttachment(call: Call<'chatId' | 'messageId' | 'fileId'>): void {
  const { context, caller, params } = call;
  // Not 404, which tells clients that the file has been removed already.
  const { chat } = requireChat(call, params.chatId, () => badRequest('This conversation is archived.'));
  const message = requireMessage(context.db, chat.id, params.messageId);
  const { record, messageId } = requireFile(context.db, chat.id, params.fileId);
  if (messageId !== message.id) {
    throw notFound('This message has no such file.');
  }
  if (message.userId !== caller.userId && !isOwnerOrAdmin(userById(context, caller.userId))) {
    throw forbidden('Only its author and the organization’s admins may do this.');
  }
  tellUsers(call, memberIdsOf(context, chat.membersId), {
    type: 'MessageAttachmentRemoved',
    orgId: chat.orgId,
    chatId: chat.id,
    messageId: message.id,
    chatFileId: record.id,
  });
  const attachments = message.attachments?.filter(({ chatFileId }) => chatFileId !== record.id);
  if (!attachments?.length && isEmptyBody(message.body) && !message.childThreadId) {
    // Otherwise an empty message would stay in the conversation.
    deleteMessage(call, chat, message);
    return;
  }
  const fileIds = message.fileIds?.filter((id) => id !== record.id);
  saveMessage(context.db, { ...message, attachments, fileIds });
  context.db.run('DELETE FROM chat_files WHERE id = ?', record.id);
}

interface ListedRow {
  readonly record: string;
  readonly listed_at: string;
  readonly message_id: string;
  readonly author_id: string;
  readonly created_at: string;
  readonly pinned_at: string | null;
  readonly thread_id: string | null;
  readonly parent_message_id: string | null;
}

/** The files of a conversation and its threads, newest first. */
function listOfFiles(call: Call<'chatId'>): ChannelFilesPage {
  const { chat } = requireChat(call, call.params.chatId);
  const { q = '', cursor = '~', limit } = call.query;
  const size = pageSize(limit);
  const rows = call.context.db.all<ListedRow>(
    `SELECT chat_files.record, listed_at, message_id, author_id, messages.created_at, pinned_at,
       iif(parent_id IS NULL, NULL, chats.id) AS thread_id, parent_message_id
     FROM chat_files JOIN chats ON chats.id = chat_files.chat_id JOIN messages ON messages.id = message_id
     WHERE (chats.id = ?1 OR parent_id = ?1) AND archived_at IS NULL AND listed_at < ?2
       AND chat_files.record ->> 'uploadStatus' <> 'InError'
       AND instr(fold(chat_files.record ->> 'fileName'), fold(?3)) > 0
     ORDER BY listed_at DESC LIMIT ?4`,
    chat.id,
    cursor,
    q,
    size + 1,
  );
  const page = rows.slice(0, size);
  return {
    items: page.map((row): ChannelFileItem => ({
      chatFile: JSON.parse(row.record),
      messageId: row.message_id,
      threadId: row.thread_id,
      threadParentMessageId: row.parent_message_id,
      sentByUserId: row.author_id,
      sentDateTime: row.created_at,
      isMessagePinned: row.pinned_at !== null,
    })),
    hasMore: rows.length > size,
    nextCursor: rows.length > size ? (page.at(-1)?.listed_at ?? null) : null,
  };
}
