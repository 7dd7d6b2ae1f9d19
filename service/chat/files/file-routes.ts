import { FastifyInstance } from 'fastify';

import type { ChannelFileItem, ChannelFilesPage } from '@common/protocol/channel-file-records';
import type { ChatFile } from '@common/protocol/chat-records';

import { isOwnerOrAdmin } from '../../accounts/rights';
import { inChat, noteAccess, noteDeleted } from '../../audit/file-log';
import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { isOneOf, requiredField } from '../../core/fields';
import { badRequest, forbidden, found, notFound } from '../../core/http-error';
import { pageSize } from '../../core/paging';
import { tellUsers } from '../../core/work';
import { sendFile } from '../../files/transfer';
import { Uploads } from '../../files/uploads';
import '../../files/views/file-views';
import { findView } from '../../files/views/stored-views';
import { entryFor } from '../../library/library-entries';
import { LibrarySight } from '../../library/library-sight';
import { userById } from '../../people/users';
import { WITH_THREADS } from '../chats/chat';
import { requireChat } from '../chats/chat-access';
import { memberIdsOf } from '../members/members';
import { requireMessage, saveMessage } from '../messages/message';
import { deleteMessage, isEmptyBody } from '../messages/posting';
import { chatPaths } from '../paths';
import { StoredFile, fileById, requireShownFile, saveRecord } from './chat-file';
import { uploadRoutes } from './upload-routes';
import { chatShelf } from './chat-shelf';

/** The routes that upload, show, list and remove the files of conversations. */
export function fileRoutes(on: Endpoints, app: FastifyInstance, context: ServiceContext): void {
  const uploads = new Uploads(context, chatShelf(context));
  app.addHook('onClose', async () => uploads.stop());

  uploadRoutes(on, app, context, uploads);
  contentRoutes(on);
  on.delete(chatPaths('/messages/:messageId/attachments/:fileId'), removeAttachment);
  on.get(chatPaths('/files'), listOfFiles);
}

function contentRoutes(on: Endpoints): void {
  const open = (call: Call<'chatId' | 'fileId'>): StoredFile => {
    const { chat } = requireChat(call, call.params.chatId);
    const file = requireShownFile(call.context.db, chat.id, call.params.fileId);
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

  const note = (call: Call<'chatId' | 'fileId'>, { record, chatId }: StoredFile, intent: unknown) =>
    noteAccess(call, intent, { file: record, where: inChat(requireChat(call, chatId).chat) });

  on.get(chatPaths('/files/:fileId'), (call) => {
    const file = open(call);
    const { record } = file;
    note(call, file, call.query['intent']);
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
    const file = open(call);
    const preview = found(findView(call.context.db, file.record.id, 'preview'), 'This file has no preview.');
    note(call, file, 'view');
    return send(call, 'application/pdf', preview);
  });

  on.post(chatPaths('/files/:fileId/recordAccess'), (call) => {
    const intent = requiredField(call.body, 'intent', isOneOf('view', 'download', 'inline'));
    note(call, open(call), intent);
  });
}

function removeAttachment(call: Call<'chatId' | 'messageId' | 'fileId'>): void {
  const { context, caller, params } = call;
  // Not 404, which tells clients that the file has been removed already.
  const { chat } = requireChat(call, params.chatId, () => badRequest('This conversation is archived.'));
  const message = requireMessage(context.db, chat.id, params.messageId);
  // A link is named by the library file.
  const attachment = message.attachments?.find(
    ({ chatFileId, libraryFileId }) => (libraryFileId ?? chatFileId) === params.fileId,
  );
  if (!attachment) {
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
    chatFileId: params.fileId,
  });
  noteDeleted(call, chat, [attachment]);
  const attachments = message.attachments?.filter((one) => one !== attachment);
  if (!attachments?.length && isEmptyBody(message.body) && !message.childThreadId) {
    // Otherwise an empty message would stay in the conversation.
    deleteMessage(call, chat, message);
    return;
  }
  const fileIds = message.fileIds?.filter((id) => id !== attachment.chatFileId);
  saveMessage(context.db, { ...message, attachments, fileIds });
  context.db.run('DELETE FROM chat_files WHERE id = ?', attachment.chatFileId);
}

interface ListedRow {
  readonly record: string;
  readonly library_file_id: string | null;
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
  const sight = new LibrarySight(call.context, call.caller);
  const rows = call.context.db.all<ListedRow>(
    `SELECT shown_files.record, library_file_id, listed_at, message_id, author_id, messages.created_at, pinned_at,
       iif(parent_id IS NULL, NULL, chats.id) AS thread_id, parent_message_id
     FROM shown_files JOIN chats ON chats.id = shown_files.chat_id JOIN messages ON messages.id = message_id
     WHERE shown_files.chat_id IN (${WITH_THREADS}) AND listed_at < ?2
       AND shown_files.record ->> 'uploadStatus' <> 'InError'
       AND (is_named(shown_files.record ->> 'fileName', ?3)
         OR library_file_id IN (SELECT value FROM json_each(?5)))
     ORDER BY listed_at DESC LIMIT ?4`,
    chat.id,
    cursor,
    q,
    size + 1,
    JSON.stringify(q ? sight.filesNamed(q) : []),
  );
  const page = rows.slice(0, size);
  return {
    items: page.map((row): ChannelFileItem => ({
      chatFile: row.library_file_id ? null : JSON.parse(row.record),
      libraryFileId: row.library_file_id,
      libraryFile: row.library_file_id ? entryFor(call, row.library_file_id, sight) : null,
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
