import { ChatReference } from '@client/core/api/chat/chat-paths';
import { FileChunk, NewFile } from '@client/core/api/chat/file-uploads-api';
import { UploadOptions } from '@client/core/http/base-api.service';

/** The place to which files are uploaded: a chat, an announcement or the library. */
export interface UploadTarget {
  /** The id of the chat, or the word that takes its place. */
  readonly chatId: string;
  readonly chat?: ChatReference;
  readonly initiate: (file: NewFile) => Promise<{ readonly fileId: string }>;
  readonly sendChunk: (fileId: string, chunk: FileChunk, options: UploadOptions) => Promise<unknown>;
  readonly finalize: (fileId: string) => Promise<unknown>;
}
