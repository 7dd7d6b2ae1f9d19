import { isHttpErrorResponse } from '@client/core/http/http-errors';

export const LIBRARY_ERROR_FALLBACK = 'Something went wrong. Try again.';

/** The texts for the reasons that the service gives. */
const ERROR_TEXTS = {
  NotManager: 'Only library managers can change the Org Library.',
  NameConflict: 'Something with that name already exists here.',
  Busy: 'Someone else is changing the Org Library. Try again in a moment.',
  InvalidName: "That name isn't allowed.",
  TooDeep: 'Folders can only be 3 levels deep.',
  InvalidMove: "A folder can't move into itself.",
  FileTooLarge: 'Files must be 50 MB or smaller.',
  FileTypeNotAllowed: "This file type isn't allowed in the Org Library.",
  ExtensionChanged: "The file extension can't change.",
  EmptyAudience: 'Add at least one space, channel, group or person.',
  InvalidAudience: "Some of those can't be added. Remove them and try again.",
  ExcludesSelf: "You'd lose access to this folder. Add yourself or a group you're in.",
  ContainsRestrictedItems: "This folder has restricted items you can't see. Ask an org owner to delete it.",
  AlreadyLinked: 'This file is already in the Org Library.',
  ChatArchived: "Files can't be saved from an archived conversation.",
} as const;

export type LibraryErrorCode = keyof typeof ERROR_TEXTS;

export interface LibraryErrorBody {
  readonly code: LibraryErrorCode;
  /** With `NameConflict`: a free name in the same folder. */
  readonly suggestedName?: string;
  /** With `NameConflict`: how many messages link to the file that has the name. */
  readonly linkedCopyCount?: number;
  /** With `NameConflict`: whether a folder has the name. */
  readonly isFolder?: boolean;
}

export interface LibraryError {
  readonly status?: number;
  readonly code?: LibraryErrorCode;
  readonly body?: LibraryErrorBody;
}

export function readLibraryError(error: unknown): LibraryError {
  if (!isHttpErrorResponse(error)) {
    return {};
  }
  const { status, error: body } = error;
  const hasCode = typeof body === 'object' && body !== null && 'code' in body;
  return hasCode ? { status, code: body.code, body } : { status };
}

export function libraryErrorText(error: unknown): string {
  const { code = '' } = readLibraryError(error);
  return Object.hasOwn(ERROR_TEXTS, code) ? ERROR_TEXTS[code as LibraryErrorCode] : LIBRARY_ERROR_FALLBACK;
}
