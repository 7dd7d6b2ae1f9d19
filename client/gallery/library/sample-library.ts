import { HttpErrorResponse } from '@angular/common/http';

import {
  LibraryFile,
  LibraryFolder,
  LibraryFolderAccess,
  LibraryFolderDetail,
  LibraryFolderLinkedCopies,
  LibraryFolderView,
  LibrarySearchResults,
} from '@common/protocol/library-records';

const LONG = 'A name that goes on and on '.repeat(7).trim();
const DAY = '2027-01-04T09:00:00.000Z';
const MIME_TYPES = ['application/pdf', 'image/png', 'text/plain', 'application/zip', 'video/mp4'];
const ENDINGS = ['pdf', 'png', 'txt', 'zip', 'mp4'];

const options = new URLSearchParams(location.search);

const folderOf = (
  id: string,
  name: string,
  parentFolderId: string | null,
  depth: number,
  access: LibraryFolderAccess | null = null,
): LibraryFolder => ({
  id,
  name,
  parentFolderId,
  depth,
  access,
  isRestricted: access !== null,
  childFolderCount: 0,
  childFileCount: depth,
  accessSummary: access
    ? [
        {
          folderId: id,
          folderName: name,
          audienceType: access.audienceType,
          entries: [{ type: 'Channel', id: 'design', name: 'design' }],
        },
      ]
    : [],
});

const fileOf = (id: string, fileName: string, index: number, folderId: string | null): LibraryFile => ({
  id,
  fileName,
  mimeType: MIME_TYPES[index % 5] ?? '',
  fileSize: 1000 * (index + 1) ** 2,
  version: 1,
  hasThumbnail: false,
  uploadStatus: 'Completed',
  folderId,
  createdByUserId: 'ann',
  createdDateTime: DAY,
});

const design: LibraryFolderAccess = {
  audienceType: 'Specific',
  spaceIds: [],
  channelIds: ['design'],
  userGroupIds: [],
  userIds: [],
};

/** A made-up library: `?files=2000` says how many files it has, with `member` nothing can be changed. */
export class SampleLibrary {
  private folders: readonly LibraryFolder[] = [
    folderOf('marketing', 'Marketing', null, 1),
    folderOf('contracts', 'Contracts', null, 1, design),
    folderOf('long', LONG, null, 1, design),
    folderOf('logos', 'Logos and everything else that has to do with the brand', 'marketing', 2),
    folderOf('old', 'Old', 'logos', 3),
    folderOf('empty', 'Nothing yet', null, 1),
  ];
  private files: readonly LibraryFile[] = [
    fileOf('long-file', `${LONG}.pdf`, 0, null),
    fileOf('old-logo', 'logo 2019.png', 1, 'old'),
    ...Array.from({ length: Number(options.get('files') ?? 12) }, (_, index) =>
      fileOf(`file-${index}`, `Report ${String(index).padStart(4, '0')}.${ENDINGS[index % 5]}`, index, null),
    ),
  ];

  readonly getLibraryItems = (folderId: string | null): Promise<LibraryFolderView> =>
    Promise.resolve({
      folder: this.folders.find(({ id }) => id === folderId) ?? null,
      path: this.pathOf(folderId),
      folders: this.folders.filter(({ parentFolderId }) => parentFolderId === folderId),
      files: this.files.filter((file) => file.folderId === folderId),
      canManage: !options.has('member'),
    });
  readonly getLibraryFolders = () => Promise.resolve(this.folders);
  readonly getLibraryFolder = (folderId: string): Promise<LibraryFolderDetail> => {
    const folder = this.folders.find(({ id }) => id === folderId);
    return folder
      ? Promise.resolve({
          ...folder,
          path: this.pathOf(folderId),
          totalFolderCount: 2,
          totalFileCount: 12,
          totalSize: 5_000_000,
          createdDateTime: DAY,
          createdByUserId: 'ann',
          lastModifiedDateTime: DAY,
          lastModifiedByUserId: 'ann',
        })
      : this.refuse(404);
  };
  readonly getLibraryFolderLinkedCopies = (): Promise<LibraryFolderLinkedCopies> =>
    Promise.resolve({ items: [], hiddenCount: 2 });
  readonly searchLibrary = (text: string): Promise<LibrarySearchResults> => {
    const found = this.files.filter(({ fileName }) => fileName.toLowerCase().includes(text.toLowerCase()));
    return Promise.resolve({
      results: found
        .slice(0, 100)
        .map((file) => ({ itemType: 'File', file, path: this.pathOf(file.folderId) })),
      totalCount: found.length,
    });
  };
  readonly createLibraryFolder = ({
    name,
    parentFolderId,
  }: Pick<LibraryFolder, 'name' | 'parentFolderId'>) => {
    if (name === 'busy') {
      return this.refuse(409, 'Busy');
    }
    const depth = 1 + (this.folders.find(({ id }) => id === parentFolderId)?.depth ?? 0);
    const id = crypto.randomUUID();
    this.folders = [...this.folders, folderOf(id, name, parentFolderId, depth)];
    return Promise.resolve(id);
  };
  readonly updateLibraryFolder = (folderId: string, patch: Partial<LibraryFolder>) => {
    this.folders = this.folders.map((folder) => (folder.id === folderId ? { ...folder, ...patch } : folder));
    return Promise.resolve();
  };
  readonly updateLibraryFile = (fileId: string, patch: Partial<LibraryFile>) => {
    this.files = this.files.map((file) => (file.id === fileId ? { ...file, ...patch } : file));
    return Promise.resolve();
  };
  readonly setLibraryFolderAccess = () => this.refuse(422, 'ExcludesSelf');
  readonly deleteLibraryFolder = () => this.refuse(409, 'ContainsRestrictedItems');
  readonly deleteLibraryFile = (fileId: string) => {
    this.files = this.files.filter(({ id }) => id !== fileId);
    return Promise.resolve();
  };

  private pathOf(folderId: string | null): { id: string; name: string }[] {
    const folder = this.folders.find(({ id }) => id === folderId);
    return folder ? [...this.pathOf(folder.parentFolderId), { id: folder.id, name: folder.name }] : [];
  }

  private refuse(status: number, code?: string): Promise<never> {
    return Promise.reject(new HttpErrorResponse({ status, error: { code } }));
  }
}
