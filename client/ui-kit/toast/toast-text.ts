import { ErrorUtils } from '@client/core/utils/error-utils';

/** Puts the reason of a failure behind the message: "Failed to save: Name is taken". */
export function toastText(message: string, error?: unknown): string {
  const detail = failureDetail(error);
  if (!detail) {
    return message;
  }
  return `${message}${/[.:]$/.test(message) ? '' : ':'} ${detail}`;
}

/** The reason itself if it is a text, else the message in the failed request. */
function failureDetail(error: unknown): string {
  if (error === undefined || error === null) {
    return '';
  }
  if (typeof error === 'string') {
    return error;
  }
  const body = typeof error === 'object' && 'error' in error ? error.error : '';
  return ErrorUtils.extractErrorMessage(body);
}
