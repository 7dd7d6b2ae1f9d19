import { FastifyInstance } from 'fastify';

import { requireCaller } from '../../accounts/caller';
import { inChat, noteFile } from '../../audit/file-log';
import { connectionsAllow } from '../../connections/allowances';
import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { forbidden } from '../../core/http-error';
import { Uploads, announcedFile } from '../../files/uploads';
import { requireChat } from '../chats/chat-access';
import { requireMayPost } from '../messages/message-routes';
import { chatPaths } from '../paths';
import { StoredFile, insertFile, requireFile } from './chat-file';

/** Files are uploaded in pieces, in any order. They can be attached to a message while pieces are still missing. */
export function uploadRoutes(
  on: Endpoints,
  app: FastifyInstance,
  context: ServiceContext,
  uploads: Uploads<StoredFile>,
): void {
  on.post(chatPaths('/files/initiate'), (call) => {
    const opened = requireChat(call, call.params.chatId);
    requireMayPost(call, opened);
    if (!connectionsAllow(call.context, [call.caller.userId], 'allowFileUploads')) {
      throw forbidden('Your connection with this organization doesn’t allow uploads.');
    }
    const file = announcedFile(call);
    insertFile(call.context.db, opened.chat.id, file);
    return { fileId: file.id };
  });

  for (const path of chatPaths('/files/:fileId/chunks')) {
    app.post(`/api/v1/orgs/:orgId${path}`, async (request, reply) => {
      const caller = await requireCaller(context.db, request);
      const { chatId, fileId } = request.params as { chatId: string; fileId: string };
      await uploads.take(request, () => requireRunning({ context, caller }, chatId, fileId));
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
