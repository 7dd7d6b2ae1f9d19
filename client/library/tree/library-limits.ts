/** The deepest level of folders. Top-level folders have level 1. */
export const LIBRARY_MAX_DEPTH = 3;
export const LIBRARY_NAME_MAX_LENGTH = 255;
export const LIBRARY_FILE_SIZE_LIMIT = 50 * 1024 * 1024;
