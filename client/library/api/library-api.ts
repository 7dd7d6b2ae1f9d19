import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import { FileChunk, chunkForm } from '@client/core/api/chat/file-uploads-api';
import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { UploadOptions } from '@client/core/http/base-api.service';
import { withRetry } from '@client/core/http/retry-context';
import {
  LibraryFile,
  LibraryFolder,
  LibraryFolderAccess,
  LibraryFolderDetail,
  LibraryFolderLinkedCopies,
  LibraryFolderView,
  LibrarySaveAttachmentRequest,
  LibrarySearchResults,
  NewLibraryFile,
  StartedLibraryUpload,
} from '@common/protocol/library-records';

const LIBRARY = 'v1/orgs/[org]/library';
const folderPath = (id: string) => LIBRARY + path`/folders/${id}`;
const filePath = (id: string) => LIBRARY + path`/files/${id}`;

/** The REST client of the library's folders, of what changes its files, and of uploads. Null stands for the root. */
@Service()
export class LibraryApi extends FeatureApi {
  getLibraryItems(folderId: string | null): Promise<LibraryFolderView> {
    return this.get(folderId === null ? `${LIBRARY}/items` : `${folderPath(folderId)}/items`);
  }

  getLibraryFolders(): Promise<readonly LibraryFolder[]> {
    return this.get(`${LIBRARY}/folders`);
  }

  getLibraryFolder(folderId: string): Promise<LibraryFolderDetail> {
    return this.get(folderPath(folderId));
  }

  getLibraryFolderLinkedCopies(folderId: string): Promise<LibraryFolderLinkedCopies> {
    return this.get(`${folderPath(folderId)}/linkedCopies`);
  }

  searchLibrary(searchText: string, top: number): Promise<LibrarySearchResults> {
    return this.post(`${LIBRARY}/search`, { searchText, top });
  }

  createLibraryFolder(body: Pick<LibraryFolder, 'name' | 'parentFolderId'>): Promise<string | undefined> {
    return this.post(`${LIBRARY}/folders`, body, { returnLocationHeader: true });
  }

  updateLibraryFolder(
    folderId: string,
    patch: Partial<Pick<LibraryFolder, 'name' | 'parentFolderId'>>,
  ): Promise<unknown> {
    return this.patch(folderPath(folderId), patch);
  }

  setLibraryFolderAccess(folderId: string, access: LibraryFolderAccess | null): Promise<unknown> {
    return this.put(`${folderPath(folderId)}/access`, { access });
  }

  deleteLibraryFolder(folderId: string): Promise<unknown> {
    return this.delete(folderPath(folderId));
  }

  updateLibraryFile(
    fileId: string,
    patch: Partial<Pick<LibraryFile, 'fileName' | 'folderId'>>,
  ): Promise<unknown> {
    return this.patch(filePath(fileId), patch);
  }

  deleteLibraryFile(fileId: string): Promise<unknown> {
    return this.delete(filePath(fileId));
  }

  saveAttachmentToLibrary(body: LibrarySaveAttachmentRequest): Promise<string | undefined> {
    return this.post(`${LIBRARY}/files/fromAttachment`, body, { returnLocationHeader: true });
  }

  initiateLibraryFileUpload(body: NewLibraryFile): Promise<StartedLibraryUpload> {
    return this.post(`${LIBRARY}/files/initiate`, body);
  }

  uploadLibraryFileChunk(
    uploadId: string,
    chunk: FileChunk,
    options?: UploadOptions,
  ): Promise<HttpResponse<unknown>> {
    return this.postFormData(LIBRARY + path`/files/uploads/${uploadId}/chunks`, chunkForm(chunk), options);
  }

  finalizeLibraryFileUpload(uploadId: string): Promise<unknown> {
    return this.post(LIBRARY + path`/files/uploads/${uploadId}/finalize`, null, { context: withRetry(true) });
  }
}
