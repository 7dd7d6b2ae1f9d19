import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ServerEvents } from '@client/core/socket/server-events';
import {
  LibraryFileEntry,
  LibraryFileStatus,
  LibraryFileSummary,
  LibraryPathEntry,
} from '@common/protocol/library-records';

import { LibraryFilesApi } from '../api/library-files-api';
import { isSameEntry, toLibraryFileEntry } from './library-entries';

interface LibraryFilesState {
  readonly files: ReadonlyMap<string, LibraryFileEntry>;
}

/** What messages and file lists say of a library file that they link to. Some bring its record along. */
export interface LinkedCopy {
  readonly libraryFileId?: string | null;
  readonly libraryFile?: LibraryFileEntry | null;
}

/** Holds the library files that are shown on any screen, and keeps them up to date. */
@Service()
export class LibraryFileStore extends BaseFacade<LibraryFilesState> {
  private readonly api = inject(LibraryFilesApi);

  readonly state = this.initState({ files: new Map() });
  readonly fileMap = this.state.files;

  /** Files that messages link to. After a change of access rights these are loaded again and others are dropped. */
  private readonly linkedIds = new Set<string>();

  private readonly details = this.loader<string, LibraryFileSummary>({
    read: ([id = '']) => this.api.getLibraryFile(id),
    write: (file) => {
      if (!this.isDeleted(file.id)) {
        this.seedFromDetail(file);
      }
    },
    onRefusal: ([id = '']) => {
      const error = this.details.errorOf(id);
      if (isHttpErrorResponse(error) && error.status === 404 && !this.isDeleted(id)) {
        this.setStatus(id, LibraryFileStatus.NoAccess);
      }
    },
    mostKeys: 1,
  });

  constructor() {
    super();
    inject(ServerEvents).onHere({
      LibraryFileChanged: ({ libraryFileId, isDeleted }) => {
        if (this.fileMap().has(libraryFileId) && isDeleted) {
          this.setStatus(libraryFileId, LibraryFileStatus.Deleted);
        } else if (this.fileMap().has(libraryFileId)) {
          void this.refetch(libraryFileId);
        }
      },
      LibraryAccessChanged: ({ folderId }) => this.followAccess(folderId),
    });
  }

  override reset(): void {
    super.reset();
    this.linkedIds.clear();
  }

  seed(entries: readonly LibraryFileEntry[], { linked = false } = {}): void {
    const known = entries.filter(({ libraryFileId }) => libraryFileId);
    if (linked) {
      known.forEach(({ libraryFileId }) => this.linkedIds.add(libraryFileId));
    }
    this.change((files) => {
      const news = known.filter((entry) => {
        const stored = files.get(entry.libraryFileId);
        return !stored || !isSameEntry(stored, entry);
      });
      return news.length
        ? new Map([...files, ...news.map((entry) => [entry.libraryFileId, entry] as const)])
        : files;
    });
  }

  /** Stores the files of one folder listing. */
  seedFromViews(files: readonly LibraryFileSummary[], path: readonly LibraryPathEntry[]): void {
    this.seed(files.map((file) => toLibraryFileEntry(file, path)));
  }

  seedFromDetail(file: LibraryFileSummary): void {
    this.seedFromViews([file], file.path ?? []);
  }

  /** Loads the files that messages link to, unless they are loaded already. Never rejects. */
  async ensure(ids: readonly string[]): Promise<void> {
    const linked = [...new Set(ids)].filter(Boolean);
    linked.forEach((id) => this.linkedIds.add(id));
    const missing = linked.filter((id) => !this.fileMap().has(id));
    if (missing.length) {
      await this.details.refreshOrJoin(...missing);
    }
  }

  /** Stores the records that messages bring with their links, and loads those of the other links. */
  learnFrom(copies: readonly LinkedCopy[]): void {
    const linked = copies.filter(({ libraryFileId }) => libraryFileId);
    this.seed(
      linked.flatMap(({ libraryFile }) => libraryFile ?? []),
      { linked: true },
    );
    void this.ensure(linked.flatMap(({ libraryFileId }) => libraryFileId ?? []));
  }

  refetch(id: string): Promise<void> {
    return this.details.refresh(id);
  }

  /** Access rights have changed for one folder. If none is named, more files may be open now. */
  private followAccess(folderId: string | null | undefined): void {
    const isTouched = ({ status, path = [] }: LibraryFileEntry) =>
      status === LibraryFileStatus.NoAccess ||
      (status === LibraryFileStatus.Available && path.some(({ id }) => id === folderId));
    const touched = [...this.fileMap().values()].filter(isTouched).map(({ libraryFileId }) => libraryFileId);
    const unlinked = new Set(touched.filter((id) => !this.linkedIds.has(id)));
    this.change((files) => (unlinked.size ? new Map([...files].filter(([id]) => !unlinked.has(id))) : files));
    touched.filter((id) => !unlinked.has(id)).forEach((id) => void this.refetch(id));
  }

  private isDeleted(id: string): boolean {
    return this.fileMap().get(id)?.status === LibraryFileStatus.Deleted;
  }

  private setStatus(libraryFileId: string, status: LibraryFileStatus): void {
    this.change((files) => new Map(files).set(libraryFileId, { libraryFileId, status }));
  }

  private change(change: (files: LibraryFilesState['files']) => LibraryFilesState['files']): void {
    patchState(this.state, ({ files }) => ({ files: change(files) }));
  }
}
