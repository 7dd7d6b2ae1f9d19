import { FastifyInstance } from 'fastify';

import type { ChatFile } from '@common/protocol/chat-records';

import { requireCaller } from '../accounts/caller';
import { hasPermission, requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call, Endpoints } from '../core/endpoints';
import { forbidden, found, notFound } from '../core/http-error';
import { addContent } from '../files/contents';
import { sendFile } from '../files/transfer';
import { Uploads, announcedFile } from '../files/uploads';
import { findView } from '../files/views/stored-views';
import { AnnouncementFile, findAnnouncementFiles } from './announcement';
import { WRITES_ANNOUNCEMENTS } from './telling';

type Asking = Pick<Call, 'context' | 'caller'>;

/** The files of announcements. */
export function announcementFileRoutes(
  on: Endpoints,
  app: FastifyInstance,
  context: ServiceContext,
  uploads: Uploads<AnnouncementFile>,
): void {
  on.post('/files/initiate', (call) => {
    requirePermission(call.context, call.caller, WRITES_ANNOUNCEMENTS);
    const { db } = call.context;
    const file = announcedFile(call);
    addContent(db, file.id);
    db.run(
      'INSERT INTO announcement_files (id, org_id, total_size, touched_at, record) VALUES (?, ?, ?, ?, ?)',
      file.id,
      call.caller.orgId,
      file.fileSize ?? 0,
      file.createdDateTime ?? null,
      JSON.stringify(file),
    );
    return { fileId: file.id };
  });

  app.post('/api/v1/announcements/files/:fileId/chunks', async (request, reply) => {
    const caller = await requireCaller(context.db, request);
    const { fileId } = request.params as { fileId: string };
    await uploads.take(request, () => requireRunning({ context, caller }, fileId));
    return reply.code(204).send();
  });

  on.post('/files/:fileId/finalize', (call) => {
    const file = requireOwn(call, call.params.fileId);
    // A client repeats the request if it has lost the first answer.
    if (file.record.uploadStatus !== 'Completed' && !uploads.isCompleting(file.record.id)) {
      uploads.close(call, requireRunning(call, file.record.id));
    }
  });

  on.get('/files/:fileId', (call) => {
    const file = open(call);
    return sendFile(call.reply, call.context.db, file.id, file);
  });
  const view = (kind: 'thumbnail' | 'preview', type: string) => (call: Call<'fileId'>) => {
    const content = found(findView(call.context.db, open(call).id, kind), 'This file has none.');
    call.reply.type(type);
    return content;
  };
  on.get('/thumb/:fileId', view('thumbnail', 'image/webp'));
  on.get('/preview/:fileId', view('preview', 'application/pdf'));
}

function requireOwn({ context, caller }: Asking, fileId: string): AnnouncementFile {
  requirePermission(context, caller, WRITES_ANNOUNCEMENTS);
  const [file] = findAnnouncementFiles(context.db, 'id = ? AND org_id = ?', fileId, caller.orgId);
  if (found(file, 'There is no such file.').record.uploadedById !== caller.userId) {
    throw forbidden('This upload isn’t yours.');
  }
  return found(file);
}

function requireRunning(asking: Asking, fileId: string): AnnouncementFile {
  const file = requireOwn(asking, fileId);
  if (file.record.uploadStatus !== 'InProgress') {
    throw forbidden('This upload is over.');
  }
  return file;
}

/** A file of an announcement, for people who write announcements and for those who have got this one. */
function open({ context, caller, params }: Call<'fileId'>): ChatFile {
  const { db } = context;
  const [file] = findAnnouncementFiles(db, 'id = ? AND org_id = ?', params.fileId, caller.orgId);
  const mayRead =
    hasPermission(context, caller.userId, WRITES_ANNOUNCEMENTS) ||
    db.get(
      'SELECT 1 FROM announcement_recipients WHERE announcement_id = ? AND user_id = ?',
      file?.announcementId ?? '',
      caller.userId,
    );
  if (!mayRead || file?.record.uploadStatus !== 'Completed') {
    throw notFound('There is no such file.');
  }
  return file.record;
}
