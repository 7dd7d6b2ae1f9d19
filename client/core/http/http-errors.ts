import { HttpErrorResponse } from '@angular/common/http';

/** The statuses of successful answers that callers read: with a body, or with headers only. */
export const HttpStatus = { success: 200, successNoContent: 204 } as const;

export function isHttpErrorResponse(value: unknown): value is HttpErrorResponse {
  return value instanceof HttpErrorResponse;
}

/** Whether trying again may help: the service wasn't reached, failed, or has too much to do. */
export function isTransientFailure(error: unknown): error is HttpErrorResponse {
  return isHttpErrorResponse(error) && (error.status === 0 || error.status === 429 || error.status >= 500);
}

/** Whether the service refuses because of the state in which something is by now. */
export const isConflict = (error: unknown): error is HttpErrorResponse =>
  isHttpErrorResponse(error) && error.status === 409;

/** Another slash command of the org already has this name. */
export function isSlashCommandConflict(error: unknown): error is SlashCommandConflict {
  return isConflict(error) && error.error?.error === 'SlashCommandConflict';
}

interface SlashCommandConflict extends HttpErrorResponse {
  readonly error: { readonly command: string; readonly conflictingIntegrationName: string };
}

/** Whether a form was refused. The body then has texts for each wrong field. */
export function isFieldValidationError(
  error: unknown,
): error is HttpErrorResponse & { readonly error: Readonly<Record<string, readonly string[]>> } {
  if (!isHttpErrorResponse(error) || error.status !== 400) {
    return false;
  }
  const body: unknown = error.error;
  return (
    typeof body === 'object' &&
    body !== null &&
    !Array.isArray(body) &&
    Object.values(body).every(
      (texts) => Array.isArray(texts) && texts.every((text) => typeof text === 'string'),
    )
  );
}
