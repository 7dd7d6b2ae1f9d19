import type { LibraryErrorBody, LibraryErrorCode } from '@client/library/api/library-errors';

import { HttpError, notFound } from '../core/http-error';

/** The statuses of the reasons for which the library refuses a change. */
const STATUSES: Partial<Record<LibraryErrorCode, number>> = {
  NotManager: 403,
  NameConflict: 409,
  ContainsRestrictedItems: 409,
  AlreadyLinked: 409,
  ChatArchived: 409,
  FileTooLarge: 413,
  EmptyAudience: 422,
  InvalidAudience: 422,
  ExcludesSelf: 422,
};

/** Clients have the words for each code. */
export const refusal = (code: LibraryErrorCode, more: Omit<LibraryErrorBody, 'code'> = {}) =>
  new HttpError(STATUSES[code] ?? 400, code, { error_message: code, code, ...more });

/** The answer for what doesn't exist, and also for what the caller may not see. */
export const nothingThere = () => notFound('There is no such thing in the library.');
