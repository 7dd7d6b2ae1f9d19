const UNEXPECTED = 'An unexpected error occurred.';

/** Turns the error of a failed request into one line that people can read. */
export class ErrorUtils {
  /** Gives a text for any value and never throws. */
  static extractErrorMessage(error: unknown): string {
    if (!error) {
      return 'Unknown error';
    }
    if (typeof error === 'string') {
      // While the service is away, what stands before it answers with a page.
      return /^\s*</.test(error) ? UNEXPECTED : error;
    }
    if (isMissingAnswer(error)) {
      return 'Network error or request aborted';
    }
    const texts = new Set(ErrorUtils.flattenFieldErrors(error));
    return [...texts].join(' ') || refusalIn(error) || UNEXPECTED;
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

/** The service says in one text why it refuses what concerns no single field. */
function refusalIn(body: unknown): string {
  const { error_message: text } = body as { readonly error_message?: unknown };
  return typeof text === 'string' ? text : '';
}

/**
 * Whether the error comes from the browser and not from the service: `fetch` throws, and older requests end
 * with a progress event.
 */
function isMissingAnswer(error: unknown): boolean {
  return [TypeError, DOMException, ProgressEvent].some((kind) => error instanceof kind);
}
