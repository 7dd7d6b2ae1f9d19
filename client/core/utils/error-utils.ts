/** Turns whatever a failed request carried into one line that a person can read. */
export class ErrorUtils {
  /** Never fails, whatever it is given. */
  static extractErrorMessage(error: unknown): string {
    if (!error) {
      return 'Unknown error';
    }
    if (typeof error === 'string') {
      return error;
    }
    if (isMissingAnswer(error)) {
      return 'Network error or request aborted';
    }
    const texts = new Set(ErrorUtils.flattenFieldErrors(error));
    return texts.size ? [...texts].join(' ') : 'An unexpected error occurred.';
  }

  /** The texts in the list fields of a validation answer such as `{name: ['Required']}`, in field order. */
  static flattenFieldErrors(error: unknown): string[] {
    if (typeof error !== 'object' || error === null) {
      return [];
    }
    return Object.values(error)
      .filter((field) => Array.isArray(field))
      .flatMap((field: unknown[]) => field.filter((text) => typeof text === 'string'));
  }
}

/** What the browser hands over instead of a body: `fetch` throws, an older request ends with a progress event. */
function isMissingAnswer(error: unknown): boolean {
  return [TypeError, DOMException, ProgressEvent].some((kind) => error instanceof kind);
}
