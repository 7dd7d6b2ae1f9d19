import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import { UploadOptions } from '../../http/base-api.service';
import { withRetry } from '../../http/retry-context';
import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { ChatReference, chatPath } from './chat-paths';

export interface NewFile {
  readonly fileName: string;
  readonly totalSize: number;
  readonly mimeType: string;
  /** The size of a picture in pixels. Its message tells others how much room it takes before it is uploaded. */
  readonly width?: number;
  readonly height?: number;
}

export interface FileChunk {
  readonly chunkIndex: number;
  readonly chunk: Blob;
}

/** The REST client that brings files into a chat, piece by piece. */
@Service()
export class FileUploadsApi extends FeatureApi {
  /** Announces a file; its pieces follow in any order, and `finalizeFileUpload` closes it, if need be more than once. */
  initiateFileUpload(chat: ChatReference, file: NewFile): Promise<{ readonly fileId: string }> {
    return this.post(`${chatPath(chat)}/files/initiate`, file);
  }

  uploadFileChunk(
    chat: ChatReference,
    fileId: string,
    chunk: FileChunk,
    options?: UploadOptions,
  ): Promise<HttpResponse<unknown>> {
    return this.postFormData(chatPath(chat) + path`/files/${fileId}/chunks`, chunkForm(chunk), options);
  }

  finalizeFileUpload(chat: ChatReference, fileId: string): Promise<unknown> {
    return this.post(chatPath(chat) + path`/files/${fileId}/finalize`, null, { context: withRetry(true) });
  }
}

/** The form that carries one piece of a file. Chats, announcements and the library all take the same. */
export function chunkForm({ chunkIndex, chunk }: FileChunk): FormData {
  const form = new FormData();
  form.set('chunkIndex', String(chunkIndex));
  form.set('chunk', chunk);
  return form;
}
