import { HttpErrorResponse, HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { throwError, timeout } from 'rxjs';

const ANSWER_MS = 30_000;
/** The speed of a poor mobile connection, by which large records get their time. */
const BYTES_PER_MS = 16;
/** After how long without any progress the download of a file counts as dead. */
const DOWNLOAD_STANDSTILL_MS = 120_000;
/**
 * The same for uploads. Several pieces may share a slow line, and after the last progress event the system still has
 * to send what it has buffered.
 */
const UPLOAD_STANDSTILL_MS = 600_000;

/**
 * Limits the time of a request: without a limit, an unanswered request would hold up everything that waits for it.
 * Whatever is large may take any time as long as it makes progress: files, and the lists of a big org.
 */
export function withTimeLimit(
  request: HttpRequest<unknown>,
  next: HttpHandlerFn,
): { readonly request: HttpRequest<unknown>; readonly next: HttpHandlerFn } {
  if (request.timeout !== undefined) {
    return { request, next };
  }
  const isUpload = request.body instanceof FormData;
  if (!isUpload && request.body !== null) {
    // Pictures go out as texts in records.
    const text = request.serializeBody();
    const size = typeof text === 'string' ? text.length : 0;
    return { request: request.clone({ timeout: ANSWER_MS + Math.ceil(size / BYTES_PER_MS) }), next };
  }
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
    next: (sent) => next(sent).pipe(timeout({ each: standstillOf(request), with: giveUp })),
  };
}

function standstillOf({ body, responseType }: HttpRequest<unknown>): number {
  if (body instanceof FormData) {
    return UPLOAD_STANDSTILL_MS;
  }
  return responseType === 'blob' ? DOWNLOAD_STANDSTILL_MS : ANSWER_MS;
}
