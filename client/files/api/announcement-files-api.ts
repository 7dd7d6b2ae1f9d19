import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import { FileChunk, NewFile, chunkForm } from '@client/core/api/chat/file-uploads-api';
import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { UploadOptions } from '@client/core/http/base-api.service';
import { withRetry } from '@client/core/http/retry-context';

/** The REST client of the files in announcements. */
@Service()
export class AnnouncementFilesApi extends FeatureApi {
  initiateAnnouncementFileUpload(file: NewFile): Promise<{ readonly fileId: string }> {
    return this.post('v1/announcements/files/initiate', file);
  }

  uploadAnnouncementFileChunk(
    fileId: string,
    chunk: FileChunk,
    options?: UploadOptions,
  ): Promise<HttpResponse<unknown>> {
    return this.postFormData(path`v1/announcements/files/${fileId}/chunks`, chunkForm(chunk), options);
  }

  finalizeAnnouncementFileUpload(fileId: string): Promise<unknown> {
    return this.post(path`v1/announcements/files/${fileId}/finalize`, null, { context: withRetry(true) });
  }

  getAnnouncementFileThumbnail(fileId: string): Promise<Blob> {
    return this.getFile(path`v1/announcements/thumb/${fileId}`);
  }

  getAnnouncementFileBlob(fileId: string): Promise<Blob> {
    return this.getFile(path`v1/announcements/files/${fileId}`);
  }

  getAnnouncementFilePreview(fileId: string): Promise<Blob> {
    return this.getFile(path`v1/announcements/preview/${fileId}`);
  }
}
