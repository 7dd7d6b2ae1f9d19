import { FORBIDDEN_NAME_CHARACTERS, LIBRARY_NAME_MAX_LENGTH } from '@common/library/library-rules';
import { LibraryFolderView } from '@common/protocol/library-records';

import { libraryErrorText, readLibraryError } from '../api/library-errors';

export type LibraryNameError = 'Empty' | 'TooLong' | 'ForbiddenCharacters' | 'Conflict';

/** The names that are taken in a folder. */
export interface TakenNames {
  readonly folders: readonly { readonly id: string; readonly name: string }[];
  readonly files: readonly Pick<LibraryFolderView['files'][number], 'id' | 'fileName'>[];
}

/**
 * Checks a name. Without a listing only the service knows which names are taken. The item that is being renamed may
 * keep its own.
 */
export function validateLibraryName(
  name: string,
  listing?: TakenNames | null,
  ownId?: string,
): LibraryNameError | undefined {
  const trimmed = name.trim();
  if (!trimmed) {
    return 'Empty';
  }
  if (trimmed.length > LIBRARY_NAME_MAX_LENGTH) {
    return 'TooLong';
  }
  if (FORBIDDEN_NAME_CHARACTERS.test(trimmed)) {
    return 'ForbiddenCharacters';
  }
  const wanted = trimmed.toLocaleLowerCase();
  const taken = [
    ...(listing?.folders ?? []),
    ...(listing?.files ?? []).map(({ id, fileName }) => ({ id, name: fileName })),
  ];
  return taken.some((item) => item.id !== ownId && item.name.toLocaleLowerCase() === wanted)
    ? 'Conflict'
    : undefined;
}

const ERROR_TEXTS: Readonly<Record<LibraryNameError, (name: string) => string>> = {
  Empty: () => "Name can't be empty.",
  TooLong: () => `Names can be up to ${LIBRARY_NAME_MAX_LENGTH} characters.`,
  ForbiddenCharacters: () => `Names can't include \\ / : * ? " < > |`,
  Conflict: (name) => `A folder or file named "${name}" already exists here.`,
};

export const libraryNameErrorText = (error: LibraryNameError, name: string): string =>
  ERROR_TEXTS[error](name);

/** The text for a name that the service has refused, or for anything else that went wrong. */
export const refusedNameText = (error: unknown, name: string): string =>
  readLibraryError(error).code === 'NameConflict'
    ? libraryNameErrorText('Conflict', name)
    : libraryErrorText(error);
