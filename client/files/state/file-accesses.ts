import { inject } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { FileAccessIntent } from '@common/protocol/chat-enums';

import { FileRequests } from '../api/file-requests';
import { FileEntity } from '../records/file-records';
import { FullSizes } from './full-sizes';
import { placeholderOf } from './generated-file';
import { ShownFiles } from './shown-files';

/** Tells the service when content is used that was loaded earlier. Create it in a field: it uses `inject`. */
export class FileAccesses {
  private readonly requests = inject(FileRequests);
  private readonly feedback = inject(Feedback);

  constructor(
    private readonly files: ShownFiles,
    private readonly fullSizes: FullSizes,
  ) {}

  /** Rejects if the person may no longer see the file. Its content is dropped then. */
  async record(file: FileEntity, intent: FileAccessIntent): Promise<void> {
    try {
      await this.requests.recordAccess(file, intent);
    } catch (error) {
      if (isHttpErrorResponse(error) && [403, 404].includes(error.status)) {
        if (this.files.get(file.id)) {
          this.drop(file.id);
          this.feedback.showError('This file is no longer available');
        }
        throw error;
      }
    }
  }

  private drop(fileId: string): void {
    this.files.change(fileId, (file) => ({
      fullSrc: undefined,
      fullSrcIntent: undefined,
      generatedFile: file.generatedFile && placeholderOf(file, true),
    }));
    this.fullSizes.markFailed(fileId, true);
  }
}
