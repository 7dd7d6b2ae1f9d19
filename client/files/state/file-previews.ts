import { inject } from '@angular/core';

import { Generation } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';

import { FileRequests, isPdf } from '../api/file-requests';
import { FileEntity } from '../records/file-records';
import { ContentBudget } from './content-budget';
import { generatedFileOf, isPreviewLoaded, placeholderOf } from './generated-file';
import { versionKeyOf } from './registered-file';
import { ShownFiles } from './shown-files';

/** Loads the PDF previews of documents, each only once at a time. Create it in a field: it uses `inject`. */
export class FilePreviews {
  private readonly requests = inject(FileRequests);
  private readonly feedback = inject(Feedback);
  private running = new Set<string>();

  constructor(
    private readonly files: ShownFiles,
    private readonly budget: ContentBudget,
    private readonly generation: Generation,
  ) {}

  isRunning(fileId: string): boolean {
    const file = this.files.get(fileId);
    return file !== undefined && this.running.has(versionKeyOf(file));
  }

  async load(fileId: string): Promise<void> {
    const file = this.files.get(fileId);
    if (!file || this.isRunning(fileId) || isPreviewLoaded(file.generatedFile) || !canHaveOne(file)) {
      return;
    }
    this.files.change(fileId, () => ({ generatedFile: placeholderOf(file) }));
    // While the service is making the preview, this waits for `onReady`.
    if (file.isAnnouncementFile || file.previewStatus !== 'Processing') {
      await this.fetch(file);
    }
  }

  /** The service has made the preview: loads it if somebody has opened the file meanwhile. */
  async onReady(fileId: string): Promise<void> {
    const { generatedFile } = this.files.get(fileId) ?? {};
    if (generatedFile && !isPreviewLoaded(generatedFile)) {
      await this.load(fileId);
    }
  }

  /** Drops running requests, which belong to the former session. */
  forget(): void {
    this.running = new Set();
  }

  private async fetch(file: FileEntity): Promise<void> {
    const { running } = this;
    const belongs = this.generation.ofCommand();
    const key = versionKeyOf(file);
    running.add(key);
    let generatedFile = placeholderOf(file, true);
    try {
      generatedFile = generatedFileOf(file, await this.requests.preview(file));
    } catch (error) {
      if (belongs() && this.files.get(file.id)) {
        this.feedback.showError('Failed to get document preview', error);
      }
    }
    running.delete(key);
    if (belongs() && this.files.get(file.id)?.libraryVersion === file.libraryVersion) {
      this.files.change(file.id, () => ({ generatedFile }));
      this.budget.add(file.id, generatedFile.size);
    }
  }
}

/**
 * The service reports for each file whether it makes a preview. For a sound or an archive it makes none, and a request
 * would only fail. PDFs are their own preview, and files of announcements have no reliable status.
 */
function canHaveOne(file: FileEntity): boolean {
  return isPdf(file) || Boolean(file.isAnnouncementFile) || (file.previewStatus ?? 'None') !== 'None';
}
