import { FastifyInstance } from 'fastify';

import { LIBRARY_FILE_SIZE_LIMIT } from '@common/library/library-rules';

import { requireCaller } from '../accounts/caller';
import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { saveChunk } from '../files/contents';
import { readChunk } from '../files/transfer';
import { folderRoutes } from './folder-routes';
import { followMembers } from './follow-members';
import { libraryFileRoutes } from './library-file-routes';
import { LibraryUploads } from './library-uploads';
import { saveAttachment } from './save-attachment';

const LIBRARY = '/api/v1/orgs/:orgId/library';

/** The org's file library. */
export function libraryRoutes(app: FastifyInstance, context: ServiceContext): void {
  const uploads = new LibraryUploads(context);
  app.addHook('onClose', async () => uploads.stop());
  context.peopleExtensions.push(followMembers(context));

  const on = endpoints(app, context, LIBRARY);
  folderRoutes(on);
  libraryFileRoutes(on);
  on.create('/files/fromAttachment', (call) => saveAttachment(call, uploads));
  on.post('/files/initiate', (call) => uploads.start(call));
  on.post('/files/uploads/:uploadId/finalize', (call) => uploads.finish(call, call.params.uploadId));
  app.post(`${LIBRARY}/files/uploads/:uploadId/chunks`, async (request, reply) => {
    const caller = await requireCaller(context.db, request);
    const { uploadId } = request.params as { uploadId: string };
    uploads.require({ caller }, uploadId);
    const { position, content } = await readChunk(request, LIBRARY_FILE_SIZE_LIMIT);
    context.db.transaction(() => {
      // Checked again, since the upload can have ended while the bytes were on their way.
      uploads.require({ caller }, uploadId);
      saveChunk(context.db, uploadId, position, content);
    });
    return reply.code(204).send();
  });
}
