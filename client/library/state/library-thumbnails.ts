import { Service, Signal, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { LibraryFile } from '@client/core/records/library-records';
import { LibraryFilesApi } from '@client/files/api/library-files-api';

type Pictured = Pick<LibraryFile, 'id' | 'version' | 'hasThumbnail'>;

interface Thumbnail {
  readonly version: number;
  /** Absent until it is loaded, null if that has failed. */
  readonly src?: string | null;
}

/** The small pictures of library files. Each version is loaded once, and a newer one takes its place. */
@Service()
export class LibraryThumbnails extends BaseFacade<{ readonly thumbnails: ReadonlyMap<string, Thumbnail> }> {
  private readonly api = inject(LibraryFilesApi);
  readonly state = this.initState({ thumbnails: new Map<string, Thumbnail>() });

  override initData(): void {
    // Rows ask for what they show.
  }

  override reset(): void {
    this.state.thumbnails().forEach(release);
    super.reset();
  }

  srcFor(file: Signal<Pictured>): Signal<string | null | undefined> {
    return computed(() => {
      const { id, version } = file();
      const thumbnail = this.state.thumbnails().get(id);
      return thumbnail?.version === version ? thumbnail.src : undefined;
    });
  }

  async load({ id, version, hasThumbnail }: Pictured): Promise<void> {
    const known = this.state.thumbnails().get(id);
    if (!hasThumbnail || (known && known.version >= version)) {
      return;
    }
    const belongs = this.generation.ofCommand();
    this.set(id, { version });
    const picture = await this.api.getLibraryFileThumbnail(id).catch(() => undefined);
    if (belongs() && this.state.thumbnails().get(id)?.version === version) {
      this.set(id, { version, src: picture ? URL.createObjectURL(picture) : null });
    }
  }

  private set(id: string, thumbnail: Thumbnail): void {
    patchState(this.state, ({ thumbnails }) => {
      const before = thumbnails.get(id);
      if (before) {
        release(before);
      }
      return { thumbnails: new Map(thumbnails).set(id, thumbnail) };
    });
  }
}

function release({ src }: Thumbnail): void {
  if (src) {
    URL.revokeObjectURL(src);
  }
}
