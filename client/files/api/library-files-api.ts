import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { FileAccessIntent } from '@common/protocol/chat-enums';
import { LibraryFileDetail } from '@common/protocol/library-records';

const pathOf = (fileId: string) => path`v1/orgs/[org]/library/files/${fileId}`;

/** The REST client that reads single library files, in the library or through a message that links to them. */
@Service()
export class LibraryFilesApi extends FeatureApi {
  getLibraryFile(fileId: string): Promise<LibraryFileDetail> {
    return this.get(pathOf(fileId));
  }

  getLibraryFileThumbnail(fileId: string, messageId?: string): Promise<Blob> {
    return this.getFile(`${pathOf(fileId)}/thumb`, { params: { ...(messageId && { messageId }) } });
  }

  getLibraryFileContent(fileId: string, intent: FileAccessIntent, messageId?: string): Promise<Blob> {
    return this.getFile(`${pathOf(fileId)}/content`, {
      params: { ...(messageId && { messageId }), intent: FileAccessIntent[intent] },
    });
  }

  getLibraryFilePreview(fileId: string, messageId?: string): Promise<Blob> {
    return this.getFile(`${pathOf(fileId)}/preview`, { params: { ...(messageId && { messageId }) } });
  }

  recordLibraryFileAccess(
    fileId: string,
    intent: FileAccessIntent,
    messageId?: string,
  ): Promise<HttpResponse<unknown>> {
    const access = { intent: FileAccessIntent[intent], ...(messageId && { messageId }) };
    return this.post(`${pathOf(fileId)}/recordAccess`, access, { returnResponse: true });
  }
}
