import { LibraryFolderView } from '@client/core/records/library-records';

import { libraryErrorText, readLibraryError } from '../api/library-errors';
import { LIBRARY_NAME_MAX_LENGTH } from '../tree/library-limits';

export type LibraryNameError = 'Empty' | 'TooLong' | 'ForbiddenCharacters' | 'Conflict';

/** The names that are taken in a folder. */
export interface TakenNames {
  readonly folders: readonly { readonly id: string; readonly name: string }[];
  readonly files: readonly Pick<LibraryFolderView['files'][number], 'id' | 'fileName'>[];
}

const FORBIDDEN_NAME_CHARACTERS = /[\\/:*?"<>|\u0000-\u001f\u007f]/;

/** Without a listing only the service knows which names are taken. The item that is being renamed may keep its own. */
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

/** The extension begins with its dot. Names such as ".env" have none. */
export function splitFileExtension(fileName: string): { readonly base: string; readonly extension: string } {
  const dot = fileName.lastIndexOf('.');
  return dot > 0
    ? { base: fileName.slice(0, dot), extension: fileName.slice(dot) }
    : { base: fileName, extension: '' };
}

/** Why the service refused a name that somebody typed, or anything else that went wrong. */
export const refusedNameText = (error: unknown, name: string): string =>
  readLibraryError(error).code === 'NameConflict'
    ? libraryNameErrorText('Conflict', name)
    : libraryErrorText(error);
