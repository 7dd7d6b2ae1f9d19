import type { LibraryFolderView, StartedLibraryUpload } from '@common/protocol/library-records';

import { TestCaller, sendPiece } from '../testing';

export const LIBRARY = 'api/v1/orgs/[org]/library';

/** Sends one piece of an upload to the library. */
export const sendLibraryChunk = (
  caller: TestCaller,
  serviceUrl: string,
  uploadId: string,
  index: number,
  bytes: Uint8Array,
): Promise<Response> => {
  const uploads = `${serviceUrl}/api/v1/orgs/${caller.orgId}/library/files/uploads`;
  return sendPiece(caller, `${uploads}/${uploadId}/chunks`, index, bytes);
};

/** Uploads a small file into a folder and returns its id. */
export async function addLibraryFile(
  caller: TestCaller,
  serviceUrl: string,
  fileName: string,
  content: Uint8Array,
  { folderId = null, onConflict = 'Fail' }: { folderId?: string | null; onConflict?: string } = {},
): Promise<string> {
  const file = { fileName, totalSize: content.length, folderId, onConflict };
  const answer = await caller.send('POST', `${LIBRARY}/files/initiate`, file);
  const { uploadId, fileId } = (await answer.json()) as StartedLibraryUpload;
  await sendLibraryChunk(caller, serviceUrl, uploadId, 0, content);
  await caller.send('POST', `${LIBRARY}/files/uploads/${uploadId}/finalize`, null);
  return fileId;
}

/** Creates a folder and returns its id. */
export async function addFolder(caller: TestCaller, name: string, parentFolderId: string | null = null) {
  const answer = await caller.send('POST', `${LIBRARY}/folders`, { name, parentFolderId });
  return answer.headers.get('Location')?.split('/').pop() ?? '';
}

export const listing = (caller: TestCaller, folderId?: string): Promise<LibraryFolderView> =>
  caller.get(`${LIBRARY}/${folderId ? `folders/${folderId}/` : ''}items`);
