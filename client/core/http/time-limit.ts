import { HttpRequest } from '@angular/common/http';

const ANSWER_MS = 30_000;
/** Downloads have a long limit, because they arrive as a whole and their size isn't known before. */
const DOWNLOAD_MS = 600_000;
/** The speed of a poor mobile connection, by which uploads get their time. */
const BYTES_PER_MS = 16;

/**
 * The time limit of a request. Without one, an unanswered request would hold up everything that waits for it.
 */
export function timeLimitOf({ body, responseType }: HttpRequest<unknown>): number {
  const isDownload = responseType === 'blob' || responseType === 'arraybuffer';
  return (isDownload ? DOWNLOAD_MS : ANSWER_MS) + Math.ceil(sizeOf(body) / BYTES_PER_MS);
}

function sizeOf(body: unknown): number {
  if (body instanceof FormData) {
    return [...body.values()].reduce((sum, value) => sum + sizeOf(value), 0);
  }
  if (body instanceof Blob) {
    return body.size;
  }
  return typeof body === 'string' ? body.length : 0;
}
