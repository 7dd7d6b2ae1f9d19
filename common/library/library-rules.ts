/** The deepest level of folders. Top-level folders have level 1. */
export const LIBRARY_MAX_DEPTH = 3;
export const LIBRARY_NAME_MAX_LENGTH = 255;
export const LIBRARY_FILE_SIZE_LIMIT = 50 * 1024 * 1024;

/** Characters that some file system refuses, and control characters. */
export const FORBIDDEN_NAME_CHARACTERS = /[\\/:*?"<>|\u0000-\u001f\u007f]/;

/**
 * Turns a name into one that the library allows. Chats and file systems take others, and whoever adds such a file can't
 * rename it first.
 */
export const allowedName = (name: string): string =>
  name.replaceAll(new RegExp(FORBIDDEN_NAME_CHARACTERS, 'g'), '_');

/** The extension begins with its dot. Names such as ".env" have none. */
export function splitFileExtension(fileName: string): { readonly base: string; readonly extension: string } {
  const dot = fileName.lastIndexOf('.');
  return dot > 0
    ? { base: fileName.slice(0, dot), extension: fileName.slice(dot) }
    : { base: fileName, extension: '' };
}
