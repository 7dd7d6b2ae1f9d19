import { FastifyInstance } from 'fastify';
import { randomUUID } from 'node:crypto';

import { requireCaller } from '../../accounts/caller';
import { inChat, noteFile } from '../../audit/file-log';
import { connectionsAllow } from '../../connections/allowances';
import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { isCount, isText, readFields, required } from '../../core/fields';
import { badRequest, forbidden } from '../../core/http-error';
import { kindOf, typeOf } from '../../files/file-kind';
import { measurePicture } from '../../files/picture-size';
import { isFileName, readChunk } from '../../files/transfer';
import { requireChat } from '../chats/chat-access';
import { nextTime } from '../clock';
import { requireMayPost } from '../messages/message-routes';
import { chatPaths } from '../paths';
import { StoredFile, insertFile, requireFile, savePiece, saveRecord } from './chat-file';
import { Uploads } from './uploads';

const LARGEST_FILE = 200 * 1024 * 1024;

/** Files are uploaded in pieces, in any order. They can be attached to a message while pieces are still missing. */
export function uploadRoutes(
  on: Endpoints,
  app: FastifyInstance,
  context: ServiceContext,
  uploads: Uploads,
): void {
  on.post(chatPaths('/files/initiate'), (call) => {
    const opened = requireChat(call, call.params.chatId);
    requireMayPost(call, opened);
    if (!connectionsAllow(call.context, [call.caller.userId], 'allowFileUploads')) {
      throw forbidden('Your connection with this organization doesn’t allow uploads.');
    }
    const fields = readFields(call.body, { fileName: isFileName, totalSize: isCount, mimeType: isText });
    const fileName = required(fields.fileName, 'fileName');
    const fileSize = required(fields.totalSize, 'totalSize');
    if (fileSize > LARGEST_FILE) {
      throw badRequest('A file has at most 200 MB.');
    }
    const id = randomUUID();
    insertFile(call.context.db, opened.chat.id, {
      id,
      fileName,
      fileSize,
      mimeType: typeOf(fileName, fields.mimeType),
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
      requireRunning({ context, caller }, chatId, fileId);
      const { position, content } = await readChunk(request, LARGEST_FILE, () => uploads.onBytes(fileId));
      context.db.transaction(() => {
        // Checked again, since the upload can have ended while the bytes were on their way.
        const file = requireRunning({ context, caller }, chatId, fileId);
        savePiece(context.db, fileId, position, content);
        if (position === 0 && kindOf(file.record) === 'picture') {
          // So a message that is sent before the upload ends already reserves the right space for the picture.
          saveRecord(context.db, file, measurePicture(content));
        }
      });
      return reply.code(204).send();
    });
  }

  on.post(chatPaths('/files/:fileId/finalize'), (call) => {
    const file = requireOwn(call, call.params.chatId, call.params.fileId);
    // A client repeats the request if it has lost the first answer.
    if (file.record.uploadStatus !== 'Completed' && !uploads.isCompleting(file.record.id)) {
      const hasArrived = uploads.close(call, requireRunning(call, call.params.chatId, call.params.fileId));
      noteFile(call, {
        action: 'Uploaded',
        file: file.record,
        where: inChat(requireChat(call, file.chatId).chat),
        status: hasArrived ? 'Success' : 'Failure',
      });
    }
  });
}

function requireOwn(asking: Pick<Call, 'context' | 'caller'>, chatId: string, fileId: string): StoredFile {
  const { chat } = requireChat(asking, chatId);
  const file = requireFile(asking.context.db, chat.id, fileId);
  if (file.uploadedBy !== asking.caller.userId) {
    throw forbidden('This upload isn’t yours.');
  }
  return file;
}

function requireRunning(...asking: Parameters<typeof requireOwn>): StoredFile {
  const file = requireOwn(...asking);
  if (file.record.uploadStatus !== 'InProgress') {
    throw forbidden('This upload is over.');
  }
  return file;
}
