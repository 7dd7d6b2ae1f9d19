/*
 * Lists the files of a chat, fetches one as a thumbnail, a whole file or a preview, and records
 * that a file was accessed. The addresses start from chatPath, so a channel's files are reached
 * below its space and those of other chats below the org. The fetching methods share getFile and
 * give back a Blob.
 */
import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import { ChannelFilesPage } from '@common/protocol/channel-file-records';
import { FileAccessIntent } from '@common/protocol/chat-enums';

import { BaseApiService } from '../../http/base-api.service';
import { path } from '../path';
import { ChatReference, chatPath } from './chat-paths';

export interface ChannelFilesQuery {
  readonly q?: string;
  readonly limit?: number;
  readonly cursor?: string;
}

/** The REST client of the files in chats. */
@Service()
export class ChatFilesApi extends BaseApiService {
  constructor() {
    super('api', 2);
  }

  /** The files of a conversation, those of its threads included. */
  getChannelFiles(
    chat: ChatReference,
    { limit = 50, q = '', cursor }: ChannelFilesQuery = {},
  ): Promise<ChannelFilesPage> {
    // Blank search words and a missing cursor are left out of the query: a q of two spaces gives
    // only limit=50, while ' plan ' is sent as plan.
    const query = q.trim();
    const params = { limit, ...(query && { q: query }), ...(cursor && { cursor }) };
    return this.get(`${chatPath(chat)}/files`, { params });
  }

  getMessageAttachmentThumbnail(chat: ChatReference, fileId: string): Promise<Blob> {
    return this.getFile(chatPath(chat) + path`/thumb/${fileId}`);
  }

  getMessageAttachmentBlob(chat: ChatReference, fileId: string, intent: FileAccessIntent): Promise<Blob> {
    // The intent is looked up in FileAccessIntent, so the query carries what the enum holds under
    // that value, not the value passed in.
    return this.getFile(chatPath(chat) + path`/files/${fileId}`, {
      params: { intent: FileAccessIntent[intent] },
    });
  }

  /** The PDF that the service has made of a document. */
  getMessageAttachmentPreview(chat: ChatReference, fileId: string): Promise<Blob> {
    return this.getFile(chatPath(chat) + path`/preview/${fileId}`);
  }

  recordMessageAttachmentAccess(
    chat: ChatReference,
    fileId: string,
    intent: FileAccessIntent,
  ): Promise<HttpResponse<unknown>> {
    return this.post(
      chatPath(chat) + path`/files/${fileId}/recordAccess`,
      { intent: FileAccessIntent[intent] },
      { returnResponse: true },
    );
  }
}
