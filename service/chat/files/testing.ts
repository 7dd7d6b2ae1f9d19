import { TestCaller, sendPiece } from '../../testing';

/** Sends one piece of a file. `chatPath` is the address of the conversation on the service. */
export const sendChunk = (
  caller: TestCaller,
  chatPath: string,
  fileId: string,
  index: number,
  bytes: Uint8Array,
): Promise<Response> => sendPiece(caller, `${chatPath}/files/${fileId}/chunks`, index, bytes);

/** Uploads a small file and returns its id. */
export async function uploadFile(
  caller: TestCaller,
  chatPath: string,
  fileName: string,
  content: Uint8Array,
): Promise<string> {
  const path = new URL(chatPath).pathname.slice(1);
  const file = { fileName, totalSize: content.length, mimeType: '' };
  const answer = await caller.send('POST', `${path}/files/initiate`, file);
  const { fileId } = (await answer.json()) as { fileId: string };
  await sendChunk(caller, chatPath, fileId, 0, content);
  await caller.send('POST', `${path}/files/${fileId}/finalize`, null);
  return fileId;
}
