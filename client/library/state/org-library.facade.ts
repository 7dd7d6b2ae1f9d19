import { Service, computed, inject, untracked } from '@angular/core';

import { isChannel } from '@client/core/api/chat/chat-paths';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { fileSearch } from '@client/core/features/file-search';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { ServerEvents } from '@client/core/socket/server-events';
import { LibraryFilesApi } from '@client/files/api/library-files-api';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { LIBRARY_MAX_DEPTH } from '@common/library/library-rules';
import {
  LibraryFileDetail,
  LibraryFolder,
  LibraryFolderDetail,
  LibraryFolderView,
} from '@common/protocol/library-records';

import { LibraryApi } from '../api/library-api';
import { FolderListings } from './folder-listings';
import { LibrarySearch } from './library-search';
import { EMPTY_LIBRARY, OrgLibraryState, pathOfFiles, placeOf } from './library-state';
import { LibraryWrites } from './library-writes';
import {
  LinkedCopySummary,
  fileLinkedCopySummary,
  folderLinkedCopySummary,
  linkedCopiesPhrase,
} from './linked-copy-phrases';
import { readPersistedFolder } from './remembered-folder';

/** The org's file library as its panel shows it: the folders seen so far, the current one, its search, and all writes. */
@Service()
export class OrgLibraryFacade extends BaseFacade<OrgLibraryState> {
  private readonly api = inject(LibraryApi);
  private readonly filesApi = inject(LibraryFilesApi);
  private readonly fileStore = inject(LibraryFileStore);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly chats = inject(HalvioFacade);
  private readonly logger = inject(LoggerService);
  private readonly fileSearch = fileSearch();

  readonly state = this.initState(EMPTY_LIBRARY);
  private readonly listings = new FolderListings(this.state, this.generation);
  private readonly search = new LibrarySearch(this.state, this.generation);
  private readonly writes = new LibraryWrites(this.listings, this.search);
  private hasStarted = false;

  readonly isFeatureEnabled = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableFileLibrary);
  readonly isOnline = inject(BrowserWindowService).isOnline;
  readonly orgName = computed(() => this.orgs.currentOrg()?.name ?? 'your organization');

  readonly currentFolderId = this.state.currentFolderId;
  readonly loadState = this.listings.loadState;
  readonly currentView = this.listings.currentView;
  private readonly place = computed(() => placeOf(this.state.folders(), this.currentFolderId()));
  readonly currentFolder = computed(() => this.place()?.folder ?? null);
  /** The folders above the current one. */
  readonly currentPath = computed(() => this.place()?.path ?? []);
  readonly folders = computed(() => this.currentView()?.folders ?? []);
  readonly files = computed(() => this.currentView()?.files ?? []);
  readonly isEmpty = computed(
    () => this.currentView() !== null && this.folders().length + this.files().length === 0,
  );
  /**
   * Whether the person may manage the library. It is the same for all folders, so it is known while another one loads.
   * Undefined before the first listing.
   */
  readonly canManage = computed(
    () => (this.currentView() ?? [...this.state.folders().values()].at(-1))?.canManage,
  );
  readonly canWrite = computed(() => this.canManage() === true && this.isOnline());
  /** Whether the current folder can't have folders of its own. */
  readonly isAtMaxDepth = computed(() => (this.currentFolder()?.depth ?? 0) >= LIBRARY_MAX_DEPTH);

  readonly filterText = this.state.filterText;
  readonly searchResults = this.state.searchResults;
  readonly searchState = this.state.searchState;
  readonly isFiltering = this.search.isFiltering;
  readonly canSearchAllFiles = computed(() => this.isFiltering() && this.fileSearch() !== undefined);
  readonly setFilterText = this.search.setFilterText;
  readonly clearFilter = this.search.clearFilter;

  readonly createFolder = (name: string, parentId = untracked(this.currentFolderId)) =>
    this.writes.createFolder(name, parentId);
  readonly saveAttachment = this.writes.saveAttachment;
  readonly rename = this.writes.rename;
  readonly move = this.writes.move;
  readonly delete = this.writes.delete;
  readonly setFolderAccess = this.writes.setFolderAccess;

  /** The functions below are for dialogs and the picker. They reject when they fail. */
  readonly searchForPicker = this.search.search;
  readonly getAllFolders = (): Promise<readonly LibraryFolder[]> => this.api.getLibraryFolders();
  readonly getFolderDetail = (folderId: string): Promise<LibraryFolderDetail> =>
    this.api.getLibraryFolder(folderId);

  constructor() {
    super();
    inject(ServerEvents).onHere({
      LibraryAccessChanged: () => {
        this.search.repeat();
        this.listings.followAccess();
      },
      LibraryFolderContentsChanged: ({ folderId = null }) => this.listings.follow([folderId]),
    });
    this.on('FirstSocketConnected', () => this.initData());
  }

  override initData(): void {
    this.search.repeat();
    this.listings.distrustAll();
  }

  override handleOnline(): void {
    this.search.repeat();
  }

  override reset(): void {
    super.reset();
    this.hasStarted = false;
    this.listings.reset();
  }

  /** Called each time the panel opens: the first time it shows the folder of the last visit. */
  async start(): Promise<void> {
    if (!untracked(this.isFeatureEnabled)) {
      return;
    }
    const folderId = this.hasStarted
      ? untracked(this.currentFolderId)
      : readPersistedFolder(untracked(this.auth.currentOrgId));
    this.hasStarted = true;
    await this.listings.open(folderId);
  }

  /** Null opens the root. */
  async openFolder(folderId: string | null): Promise<void> {
    this.hasStarted = true;
    this.clearFilter();
    await this.listings.open(folderId);
  }

  retry(): Promise<void> {
    return this.listings.reload();
  }

  /** Reads one folder again: at once if it is the current one. */
  refreshFolder(folderId: string | null): Promise<void> {
    return this.listings.follow([folderId], []);
  }

  /** Takes the typed text to the search among all files of the org. */
  searchAllFiles(): void {
    untracked(this.fileSearch)?.(untracked(this.search.text));
  }

  async getFileDetail(fileId: string): Promise<LibraryFileDetail> {
    const belongs = this.generation.ofCommand();
    const detail = await this.filesApi.getLibraryFile(fileId);
    if (belongs()) {
      this.fileStore.seedFromDetail(detail);
    }
    return detail;
  }

  /** Reads a folder for the picker, without a change to what the panel shows. */
  async browseFolder(folderId: string | null): Promise<LibraryFolderView> {
    const belongs = this.generation.ofCommand();
    const view = await this.api.getLibraryItems(folderId);
    if (belongs()) {
      this.fileStore.seedFromViews(view.files, pathOfFiles(view));
    }
    return view;
  }

  /** The conversation's name, with a "#" for channels, if the person is in it. */
  readonly conversationName = (chatId: string): string | undefined => {
    const chat = this.chats.channelMap().get(chatId);
    return chat && (isChannel(chat) ? `#${chat.name}` : chat.name);
  };

  /** Names the conversations with linked copies of a file; null if there are none or they can't be loaded. */
  fileLinkedCopiesPhrase(fileId: string): Promise<string | null> {
    return this.phraseOf(async () =>
      fileLinkedCopySummary(await this.getFileDetail(fileId), this.conversationName),
    );
  }

  /** Like `fileLinkedCopiesPhrase`, for all files below a folder. */
  folderLinkedCopiesPhrase(folderId: string): Promise<string | null> {
    return this.phraseOf(async () =>
      folderLinkedCopySummary(await this.api.getLibraryFolderLinkedCopies(folderId), this.conversationName),
    );
  }

  private async phraseOf(read: () => Promise<LinkedCopySummary | undefined>): Promise<string | null> {
    try {
      return linkedCopiesPhrase(await read());
    } catch (error) {
      this.logger.warn('[OrgLibraryFacade] Could not load linked copies', error);
      return null;
    }
  }
}
