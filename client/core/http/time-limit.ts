import { HttpRequest } from '@angular/common/http';

const ANSWER_MS = 30_000;
/** Files come whole or not at all, and nobody knows their size before. */
const DOWNLOAD_MS = 600_000;
/** What a poor mobile connection carries. */
const BYTES_PER_MS = 16;

/** How long a request may take. One that nobody answers would hold up all that waits for it. */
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
