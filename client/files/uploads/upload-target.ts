import { ChatReference } from '@client/core/api/chat/chat-paths';
import { FileChunk, NewFile } from '@client/core/api/chat/file-uploads-api';
import { UploadOptions } from '@client/core/http/base-api.service';

/** Where files go: into a chat, an announcement or the library. How they are cut and sent is the same for all. */
export interface UploadTarget {
  /** The id of the chat, or a word that stands for one. */
  readonly chatId: string;
  readonly chat?: ChatReference;
  readonly initiate: (file: NewFile) => Promise<{ readonly fileId: string }>;
  readonly sendChunk: (fileId: string, chunk: FileChunk, options: UploadOptions) => Promise<unknown>;
  readonly finalize: (fileId: string) => Promise<unknown>;
}
