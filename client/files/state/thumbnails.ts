import { inject } from '@angular/core';

import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { PreviewStatus } from '@common/protocol/chat-enums';

import { FileRequests } from '../api/file-requests';
import { FileEntity } from '../records/file-records';
import { ShownFiles } from './shown-files';

/** Loads the small pictures that stand for files, each once. Create it in a field of the facade. */
export class Thumbnails {
  private readonly requests = inject(FileRequests);
  private readonly expected: Loader<string, Blob | undefined>;
  /** For thumbnails that may not exist, such as that of a document's first page. Their failures show no toast. */
  private readonly hopedFor: Loader<string, Blob | undefined>;

  constructor(
    private readonly shown: ShownFiles,
    generation: Generation,
  ) {
    this.expected = this.loader(generation, 'Failed to load image thumbnail');
    this.hopedFor = this.loader(generation);
  }

  /**
   * Loads the thumbnail unless that has failed before. The loader itself repeats requests that may still
   * succeed.
   */
  async load({ id, hasThumbnail, thumbnailSrc, previewStatus, isLibraryFile }: FileEntity): Promise<void> {
    const loader = hasThumbnail && !isLibraryFile ? this.expected : this.hopedFor;
    const isWanted = !thumbnailSrc && (hasThumbnail || previewStatus === PreviewStatus.Ready);
    if (isWanted && loader.status(id) !== 'failed') {
      await loader.load(id);
    }
  }

  private loader(generation: Generation, failure?: string): Loader<string, Blob | undefined> {
    return new Loader<string, Blob | undefined>(
      {
        read: async ([id = '']) => {
          const file = this.shown.get(id);
          try {
            return file && (await this.requests.thumbnail(file));
          } catch (error) {
            this.shown.change(id, () => ({ hasThumbnailFailed: true }));
            throw error;
          }
        },
        write: (picture, [id = '']) => {
          if (picture) {
            this.shown.change(id, () => ({
              thumbnailSrc: URL.createObjectURL(picture),
              hasThumbnail: true,
              hasThumbnailFailed: false,
            }));
          }
        },
        held: (id) => this.shown.get(id)?.thumbnailSrc,
        mostKeys: 1,
        failure,
      },
      generation,
    );
  }
}
