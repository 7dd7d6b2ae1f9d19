import { FastifyInstance } from 'fastify';
import { randomUUID } from 'node:crypto';
import { Readable } from 'node:stream';

import type { ChannelFileItem, ChannelFilesPage } from '@client/core/records/channel-file-records';
import type { ChatFile } from '@client/core/records/chat-records';

import { requireCaller } from '../../accounts/caller';
import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { isCount, isText, readFields, required } from '../../core/fields';
import { badRequest, forbidden, notFound } from '../../core/http-error';
import { pageSize } from '../../core/paging';
import { Work, tellUsers } from '../../core/work';
import { requireChat } from '../chats/chat-access';
import { nextTime } from '../clock';
import { memberIdsOf } from '../members/members';
import { findMessages, requireMessage, saveMessage } from '../messages/message';
import { chatPaths } from '../paths';
import {
  StoredFile,
  attachmentOf,
  closeUpload,
  contentOf,
  insertFile,
  requireFile,
  saveChunk,
} from './chat-file';

const LARGEST_FILE = 200 * 1024 * 1024;
const LARGEST_CHUNK = 4 * 1024 * 1024;
const MOST_CHUNKS = LARGEST_FILE / LARGEST_CHUNK;
const PLAIN = 'application/octet-stream';

/** The longest name that file systems allow. */
const isFileName = (value: unknown): value is string =>
  isText(value) && value.trim() !== '' && value.length <= 255;

/** Files are uploaded in pieces. They can be attached to a message while pieces are still missing. */
export function fileRoutes(on: Endpoints, app: FastifyInstance, context: ServiceContext): void {
  on.post(chatPaths('/files/initiate'), (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const fields = readFields(call.body, { fileName: isFileName, totalSize: isCount, mimeType: isText });
    const fileSize = required(fields.totalSize, 'totalSize');
    if (fileSize > LARGEST_FILE) {
      throw badRequest('A file has at most 200 MB.');
    }
    const id = randomUUID();
    insertFile(call.context.db, chat.id, {
      id,
      fileName: required(fields.fileName, 'fileName'),
      fileSize,
      mimeType: /^[\w.+-]+\/[\w.+-]+$/.test(fields.mimeType ?? '') ? fields.mimeType : PLAIN,
      uploadedById: call.caller.userId,
      uploadStatus: 'InProgress',
      previewStatus: 'None',
      hasThumbnail: false,
      createdDateTime: nextTime(),
    });
    return { fileId: id };
  });

  for (const path of chatPaths('/files/:fileId/chunks')) {
    app.post(`/api/v1/orgs/:orgId${path}`, async (request, reply) => {
      const caller = await requireCaller(context.db, request);
      const { chatId, fileId } = request.params as { chatId: string; fileId: string };
      const part = await request.file({ limits: { fileSize: LARGEST_CHUNK, files: 1 } });
      const content = await part?.toBuffer();
      const index = part?.fields['chunkIndex'];
      const text = index && 'value' in index ? String(index.value) : '';
      const position = Number(text);
      if (!content || !/^\d+$/.test(text) || position >= MOST_CHUNKS) {
        throw badRequest('A piece needs its index and its bytes.');
      }
      // Checked again, since the upload can have ended while the bytes were on their way.
      context.db.transaction(() => {
        requireOwnUpload({ context, caller }, chatId, fileId);
        saveChunk(context.db, fileId, position, content);
      });
      return reply.code(204).send();
    });
  }

  on.post(chatPaths('/files/:fileId/finalize'), (call) => {
    const { chatId, fileId } = call.params;
    const file = requireOwnUpload(call, chatId, fileId);
    tellOfEnd(call, file, closeUpload(call.context.db, file));
  });

  contentRoutes(on);

  on.delete(chatPaths('/messages/:messageId/attachments/:fileId'), (call) => {
    const { chatId, messageId, fileId } = call.params;
    const { chat } = requireChat(call, chatId);
    const message = requireMessage(call.context.db, chat.id, messageId);
    requireFile(call.context.db, chat.id, fileId);
    if (message.userId !== call.caller.userId) {
      throw forbidden('Only its author may do this.');
    }
    saveMessage(call.context.db, {
      ...message,
      attachments: message.attachments?.filter(({ chatFileId }) => chatFileId !== fileId),
      fileIds: message.fileIds?.filter((id) => id !== fileId),
    });
    call.context.db.run('DELETE FROM chat_files WHERE id = ?', fileId);
    tellUsers(call, memberIdsOf(call.context, chat.membersId), {
      type: 'MessageAttachmentRemoved',
      orgId: chat.orgId,
      chatId: chat.id,
      messageId,
      chatFileId: fileId,
    });
  });

  on.get(chatPaths('/files'), listOfFiles);
}

function requireOwnUpload(
  asking: Pick<Call, 'context' | 'caller'>,
  chatId: string,
  fileId: string,
): StoredFile {
  const { chat } = requireChat(asking, chatId);
  const file = requireFile(asking.context.db, chat.id, fileId);
  if (file.uploadedBy !== asking.caller.userId || file.record.uploadStatus !== 'InProgress') {
    throw forbidden('This upload isn’t yours, or it is over.');
  }
  return file;
}

/**
 * Writes the end of an upload into the message that carries the file, if it has been posted, and tells the
 * members.
 */
function tellOfEnd(work: Work, { chatId, messageId }: StoredFile, record: ChatFile): void {
  const { db } = work.context;
  const [message] = messageId ? findMessages(db, 'id = ?', messageId) : [];
  if (message) {
    saveMessage(db, {
      ...message,
      attachments: message.attachments?.map((attachment, position) =>
        attachment.chatFileId === record.id ? attachmentOf(record, position) : attachment,
      ),
    });
  }
  const [chat] = db.all<{ members_id: string }>('SELECT members_id FROM chats WHERE id = ?', chatId);
  const members = memberIdsOf(work.context, chat?.members_id ?? chatId);
  if (record.uploadStatus === 'Completed') {
    tellUsers(work, members, {
      type: 'FileUploadCompleted',
      chatId,
      chatFileId: record.id,
      chatFile: record,
    });
  } else {
    tellUsers(work, members, { type: 'FileUploadError', chatId, chatFileId: record.id });
  }
}

function contentRoutes(on: Endpoints): void {
  const open = (call: Call<'chatId' | 'fileId'>): ChatFile => {
    const { chat } = requireChat(call, call.params.chatId);
    const { record } = requireFile(call.context.db, chat.id, call.params.fileId);
    if (record.uploadStatus !== 'Completed') {
      throw notFound('This file has not arrived yet.');
    }
    return record;
  };
  const send = ({ context, reply }: Call, { id, fileName, fileSize, mimeType = PLAIN }: ChatFile) => {
    // Keeps browsers from opening an uploaded file as a page of this site.
    reply
      .type(mimeType)
      .header('Content-Length', fileSize)
      .header('X-Content-Type-Options', 'nosniff')
      .header('Content-Disposition', `attachment; filename*=UTF-8''${encodeURIComponent(fileName)}`);
    return Readable.from(contentOf(context.db, id));
  };

  on.get(chatPaths('/files/:fileId'), (call) => send(call, open(call)));
  on.get(chatPaths('/thumb/:fileId'), (call) => {
    const file = open(call);
    if (!file.hasThumbnail) {
      throw badRequest('This file has no picture.');
    }
    return send(call, file);
  });
  on.get(chatPaths('/preview/:fileId'), (call) => {
    const file = open(call);
    if (file.previewStatus !== 'Ready') {
      throw badRequest('This file has no preview.');
    }
    return send(call, file);
  });
  on.post(chatPaths('/files/:fileId/recordAccess'), (call) => void open(call));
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
