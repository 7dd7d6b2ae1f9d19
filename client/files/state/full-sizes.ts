import { inject } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { Generation } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';
import { withMarked } from '@client/core/utils/marked-ids';
import { FileAccessIntent } from '@common/protocol/chat-enums';

import { FileRequests } from '../api/file-requests';
import { AttachmentUtils } from '../records/attachment-utils';
import { FileEntity } from '../records/file-records';
import { ContentBudget } from './content-budget';
import { FilesState } from './files-state';
import { versionKeyOf } from './registered-file';
import { ShownFiles } from './shown-files';

interface Fetch {
  readonly intent: FileAccessIntent;
  readonly end: Promise<void>;
}

/** Loads whole files, each only once at a time. Create it in a field: it uses `inject`. */
export class FullSizes {
  private readonly requests = inject(FileRequests);
  private readonly feedback = inject(Feedback);
  private running = new Map<string, Fetch>();

  constructor(
    private readonly state: SignalState<FilesState>,
    private readonly files: ShownFiles,
    private readonly budget: ContentBudget,
    private readonly generation: Generation,
  ) {}

  /**
   * Loads a file for a purpose. A view is requested even if the content was loaded for another purpose, so
   * that the service records it.
   */
  async load(fileId: string, intent: FileAccessIntent): Promise<void> {
    const file = this.files.get(fileId);
    if (!file || !needsFetch(file, intent)) {
      return;
    }
    const key = versionKeyOf(file);
    const { running } = this;
    const other = running.get(key);
    if (other && intent === 'View' && other.intent !== 'View') {
      await other.end.catch(() => undefined);
      return running === this.running ? this.load(fileId, intent) : undefined;
    }
    if (other) {
      return other.end;
    }
    const end = this.fetch(file, intent).finally(() => running.delete(key));
    running.set(key, { intent, end });
    return end;
  }

  markFailed(fileId: string, hasFailed: boolean): void {
    patchState(this.state, ({ fullSizeFailedIds }) => ({
      fullSizeFailedIds: withMarked(fullSizeFailedIds, [fileId], hasFailed),
    }));
  }

  /** Drops running requests, which belong to the former session. */
  forget(): void {
    this.running = new Map();
  }

  private async fetch(file: FileEntity, intent: FileAccessIntent): Promise<void> {
    const belongs = this.generation.ofCommand();
    this.markFailed(file.id, false);
    let content: Blob;
    try {
      content = await this.requests.content(file, intent);
    } catch (error) {
      if (belongs()) {
        this.markFailed(file.id, true);
      }
      // A file that has been removed meanwhile is nobody's any more.
      if (belongs() && this.files.get(file.id)) {
        this.feedback.showError('Failed to load image', error);
      }
      throw error;
    }
    if (belongs() && this.files.get(file.id)?.libraryVersion === file.libraryVersion) {
      this.files.change(file.id, () => ({
        fullSrc: AttachmentUtils.viewUrl(content, file.fileName),
        fullSrcIntent: intent,
      }));
      this.budget.add(file.id, content.size);
    }
  }
}

function needsFetch({ fullSrc, fullSrcIntent, isAnnouncementFile }: FileEntity, intent: FileAccessIntent) {
  const isForOther = fullSrcIntent !== undefined && fullSrcIntent !== 'View';
  return !fullSrc || (intent === 'View' && isForOther && !isAnnouncementFile);
}
