import { computed, inject, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { withoutKey } from '@client/core/utils/without-key';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { LibraryFolderView } from '@common/protocol/library-records';

import { LibraryApi } from '../api/library-api';
import { ROOT_FOLDER_KEY, folderKey } from '../tree/folder-tree';
import { LibraryLoadState, OrgLibraryState, ancestorsOf, pathOfFiles, staleKeys } from './library-state';
import { persistFolder } from './remembered-folder';

const idOf = (key: string) => (key === ROOT_FOLDER_KEY ? null : key);

/** Reads the listings of folders, and finds a way up when the current folder is gone. Create it in a field. */
export class FolderListings {
  private readonly api = inject(LibraryApi);
  private readonly auth = inject(AuthFacade);
  private readonly fileStore = inject(LibraryFileStore);
  private readonly feedback = inject(Feedback);
  private readonly isOnline = inject(BrowserWindowService).isOnline;

  /** Folders that are read again because access rights have changed. */
  private readonly doubtedAccess = new Set<string>();

  private readonly loader: Loader<string, LibraryFolderView>;

  private readonly currentKey = computed(() => folderKey(this.state.currentFolderId()));
  readonly currentView = computed(() => this.state.folders().get(this.currentKey()) ?? null);
  readonly loadState = computed((): LibraryLoadState => {
    const status = this.loader.status(this.currentKey());
    if (this.currentView()) {
      return 'Loaded';
    }
    // Fails at once without a connection. The request would wait for it, but nobody should have to watch that.
    if (!this.isOnline()) {
      return 'Error';
    }
    if (this.state.isLeaving() || status === 'loading') {
      return 'Loading';
    }
    return status === 'failed' ? 'Error' : 'Idle';
  });

  constructor(
    private readonly state: SignalState<OrgLibraryState>,
    private readonly generation: Generation,
  ) {
    this.loader = new Loader<string, LibraryFolderView>(
      {
        read: ([key = ROOT_FOLDER_KEY]) => this.api.getLibraryItems(idOf(key)),
        write: (view, [key = ROOT_FOLDER_KEY]) => {
          this.doubtedAccess.delete(key);
          this.fileStore.seedFromViews(view.files, pathOfFiles(view));
          patchState(this.state, ({ folders }) => ({ folders: new Map(folders).set(key, view) }));
        },
        onRefusal: ([key = ROOT_FOLDER_KEY]) => this.onRefusal(key),
        held: (key) => this.state.folders().get(key),
        isShown: (key) => key === this.currentKey() && this.state.folders().has(key),
        mostKeys: 1,
      },
      generation,
    );
  }

  /** Makes a folder the current one. What was read of it before shows at once, and is read again if it may be outdated. */
  readonly open = (folderId: string | null): Promise<void> => {
    this.enter(folderId);
    return this.loader.load(folderKey(folderId));
  };

  /** Reads the current folder again. */
  readonly reload = (): Promise<void> => this.loader.refreshOrJoin(untracked(this.currentKey));

  /** Distrusts the listings that a change may concern, and resolves when the current one is up to date. */
  readonly follow = (
    changedIds: readonly (string | null)[],
    subtreeIds?: readonly (string | null)[],
  ): Promise<void> => {
    const stale = staleKeys(untracked(this.state.folders), changedIds, subtreeIds);
    // Includes folders that are being read for the first time, since nobody knows yet where they lie.
    this.loader.distrust(...stale, ...untracked(this.loader.loadingKeys));
    return untracked(this.currentView) ? this.loader.load(untracked(this.currentKey)) : Promise.resolve();
  };

  readonly followAccess = (): void => {
    this.doubtedAccess.add(untracked(this.currentKey));
    this.loader.distrust();
  };

  readonly distrustAll = (): void => this.loader.distrust();

  readonly forget = (folderId: string): void =>
    patchState(this.state, ({ folders }) => ({ folders: withoutKey(folders, folderId) }));

  reset(): void {
    this.doubtedAccess.clear();
  }

  private enter(folderId: string | null): void {
    patchState(this.state, { currentFolderId: folderId, isLeaving: false });
    persistFolder(untracked(this.auth.currentOrgId), folderId);
  }

  private onRefusal(key: string): void {
    const error = this.loader.errorOf(key);
    const isGone = isHttpErrorResponse(error) && error.status === 404 && key !== ROOT_FOLDER_KEY;
    if (!isGone) {
      return;
    }
    const lost = untracked(this.state.folders).get(key);
    const isAboutAccess = this.doubtedAccess.delete(key);
    this.forget(key);
    if (untracked(this.currentKey) === key) {
      void this.leave(key, lost, isAboutAccess);
    }
  }

  /** Goes to the nearest folder above that is still there, unless the person opens another one meanwhile. */
  private async leave(
    key: string,
    lost: LibraryFolderView | undefined,
    isAboutAccess: boolean,
  ): Promise<void> {
    const belongs = this.generation.ofCommand();
    const isStillThere = () => belongs() && untracked(this.currentKey) === key;
    patchState(this.state, { isLeaving: true });
    const above = ancestorsOf(lost).map(({ id }) => id);
    for (const folderId of [...above.reverse(), null]) {
      await this.loader.refreshOrJoin(folderKey(folderId));
      if (!isStillThere()) {
        return;
      }
      if (folderId === null || this.loader.isThere(folderId)) {
        this.enter(folderId);
        break;
      }
    }
    // Tells only of a folder that was shown. The one of the last visit, for instance, isn't missed.
    if (lost) {
      const name = lost.folder?.name;
      this.feedback.showSuccess(
        isAboutAccess && name ? `You no longer have access to "${name}"` : 'That folder was deleted.',
      );
    }
  }
}
