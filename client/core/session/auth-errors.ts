import { isHttpErrorResponse } from '../http/http-errors';

export const LOCKED_OUT_MESSAGE =
  'Your account has been locked due to too many failed attempts. Check your email for a link to unlock it, or try again later.';

/** The account is locked. Sign-in pages show this message instead of their own. */
export class AuthLockedOutError extends Error {
  override readonly name = 'AuthLockedOutError';

  constructor() {
    super(LOCKED_OUT_MESSAGE);
  }
}

export function isLockedOutResponse(error: unknown): boolean {
  return isHttpErrorResponse(error) && (error.status === 429 || error.error?.status_code === 429);
}

/** The error for a sign-in page: the lockout, or the service's own message, which may be empty. */
export function toAuthError(error: unknown): Error {
  if (isLockedOutResponse(error)) {
    return new AuthLockedOutError();
  }
  return new Error((isHttpErrorResponse(error) && error.error?.error_message) || '', { cause: error });
}

/** Passes an answer on, and turns a refusal into the error that a sign-in page shows. */
export async function explained<T>(answer: Promise<T>): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    throw toAuthError(error);
  }
}

export function rethrowAuthError(error: unknown): never {
  throw isLockedOutResponse(error) ? new AuthLockedOutError() : error;
}
