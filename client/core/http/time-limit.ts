import { HttpErrorResponse, HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { throwError, timeout } from 'rxjs';

const ANSWER_MS = 30_000;
/** The speed of a poor mobile connection, by which large records get their time. */
const BYTES_PER_MS = 16;
const FILE_DOWNLOAD_MS = 120_000;
/**
 * Long enough for several pieces of files on a slow line. After the last progress event the system still has to send
 * what it has buffered.
 */
const FILE_UPLOAD_MS = 600_000;

/**
 * Ends requests that make no progress any more, since everything that waits for them would wait for ever. As long as
 * something arrives, files and the lists of a big org may take any time.
 */
export function withTimeLimit(
  request: HttpRequest<unknown>,
  next: HttpHandlerFn,
): { readonly request: HttpRequest<unknown>; readonly next: HttpHandlerFn } {
  if (request.timeout !== undefined) {
    return { request, next };
  }
  const isUpload = request.body instanceof FormData;
  const giveUp = () =>
    throwError(
      () =>
        new HttpErrorResponse({
          error: new DOMException('The transfer made no progress', 'TimeoutError'),
          statusText: 'Request timeout',
          url: request.url,
        }),
    );
  return {
    request: request.clone({ reportUploadProgress: isUpload, reportDownloadProgress: !isUpload }),
    next: (sent) => next(sent).pipe(timeout({ each: longestPauseOf(request), with: giveUp })),
  };
}

function longestPauseOf(request: HttpRequest<unknown>): number {
  if (request.body instanceof FormData) {
    return FILE_UPLOAD_MS;
  }
  if (request.responseType === 'blob') {
    return FILE_DOWNLOAD_MS;
  }
  // Pictures go out as texts in records, whose progress nothing tells.
  const text = request.serializeBody();
  return ANSWER_MS + (typeof text === 'string' ? Math.ceil(text.length / BYTES_PER_MS) : 0);
}
