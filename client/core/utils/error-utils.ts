/** Turns the error of a failed request into one line that people can read. */
export class ErrorUtils {
  /** Gives a text for any value and never throws. */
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

/**
 * Whether the error comes from the browser and not from the service: `fetch` throws, and older requests end
 * with a progress event.
 */
function isMissingAnswer(error: unknown): boolean {
  return [TypeError, DOMException, ProgressEvent].some((kind) => error instanceof kind);
}
