import { Service, Signal, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { LibraryFilesApi } from '@client/files/api/library-files-api';
import { LibraryFile } from '@common/protocol/library-records';

type Pictured = Pick<LibraryFile, 'id' | 'version' | 'hasThumbnail'>;

interface Thumbnail {
  readonly version: number;
  /** Absent until it is loaded, null if that has failed. */
  readonly src?: string | null;
}

/**
 * The pause after which loading begins. While a list scrolls, loading would hold up the frames, and most files only
 * pass by.
 */
const REST_MS = 100;

/** The small pictures of library files. Each version is loaded once, and a newer one takes its place. */
@Service()
export class LibraryThumbnails extends BaseFacade<{ readonly thumbnails: ReadonlyMap<string, Thumbnail> }> {
  private readonly api = inject(LibraryFilesApi);
  readonly state = this.initState({ thumbnails: new Map<string, Thumbnail>() });

  private readonly wanted = new Set<Pictured>();
  private rest: ReturnType<typeof setTimeout> | undefined;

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

  /** Loads a thumbnail unless it is there. The returned function says that it is no longer shown. */
  show(file: Pictured): () => void {
    if (this.isMissing(file)) {
      this.wanted.add(file);
    }
    if (this.wanted.size) {
      clearTimeout(this.rest);
      this.rest = setTimeout(() => this.loadWanted(), REST_MS);
    }
    return () => this.wanted.delete(file);
  }

  private loadWanted(): void {
    for (const file of this.wanted) {
      if (this.isMissing(file)) {
        void this.load(file);
      }
    }
    this.wanted.clear();
  }

  private isMissing({ id, version, hasThumbnail }: Pictured): boolean {
    const known = this.state.thumbnails().get(id);
    return hasThumbnail && !(known && known.version >= version);
  }

  private async load({ id, version }: Pictured): Promise<void> {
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
