export {
  LIBRARY_FILE_SIZE_LIMIT,
  LIBRARY_MAX_DEPTH,
  LIBRARY_NAME_MAX_LENGTH,
} from '@common/library/library-rules';
