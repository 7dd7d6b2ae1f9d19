import { Service, inject } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { maxPreviewStatus } from '@client/chat/store/messages/files/attachments';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Loader } from '@client/core/facade/loader';
import { Feedback } from '@client/core/feedback/feedback';
import { DownloadUtils } from '@client/core/files/download-utils';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { FileAccessIntent, FileUploadStatus, PreviewStatus } from '@client/core/records/chat-enums';
import { ChatFile, MessageAttachment } from '@client/core/records/chat-records';
import { copyImageBlobToClipboard } from '@client/ui-kit/context-menu/copy-image';
import { LinkImageService } from '@client/ui-kit/context-menu/link-image.service';

import { FileRequests } from './api/file-requests';
import { AttachmentUtils } from './records/attachment-utils';
import { FileEntity, FileReference } from './records/file-records';
import { FileSocketMessage } from './records/file-socket-events';
import { ContentBudget } from './state/content-budget';
import { FileAccesses } from './state/file-accesses';
import { FilePreviews } from './state/file-previews';
import { FilesState, initialFilesState } from './state/files-state';
import { FullSizes } from './state/full-sizes';
import { isPreviewLoaded } from './state/generated-file';
import { FilePlace, fileIdOf, previewFieldsOf, registeredFile } from './state/registered-file';
import { ShownFiles } from './state/shown-files';
import { FileUploads, StartedUpload, UploadFailure } from './uploads/file-uploads';
import { RunningUploads } from './uploads/running-uploads';

export interface RegisterOptions {
  /** Fetches an animated picture at once, so that it plays where it stands. */
  readonly loadInline?: boolean;
}

/**
 * The files that screens display, whether they lie in a chat, in an announcement or in the library. Whoever shows a
 * file registers it, reads its record from `fileMap`, and asks here for its content; the object URLs are this
 * store's to make and to revoke.
 */
@Service()
export class HalvioFilesFacade extends BaseFacade<FilesState> {
  private readonly requests = inject(FileRequests);
  private readonly feedback = inject(Feedback);

  readonly state = this.initState(initialFilesState);
  readonly files = this.state.files.entities;
  readonly fileMap = this.state.files.entityMap;
  private readonly runningUploads = inject(RunningUploads);
  readonly uploadState = this.runningUploads.all;
  readonly fullSizeFailedIds = this.state.fullSizeFailedIds;

  private readonly shown = new ShownFiles(this.state);
  private readonly budget = new ContentBudget((fileId) => this.releaseContent(fileId));
  private readonly fullSizes = new FullSizes(this.state, this.shown, this.budget, this.generation);
  private readonly previews = new FilePreviews(this.shown, this.budget, this.generation);
  private readonly accesses = new FileAccesses(this.shown, this.fullSizes);
  private readonly uploads = new FileUploads(this.shown);
  private readonly thumbnails = this.thumbnailLoader('Failed to load image thumbnail');
  /** For pictures that may not be there, such as that of a document's first page. */
  private readonly hopedForThumbnails = this.thumbnailLoader();

  /** Of files that aren't registered yet. */
  private readonly earlyStatuses = new Map<string, PreviewStatus>();
  /** A list that was asked for before may still name them. */
  private readonly removedIds = new Set<string>();

  constructor() {
    super();
    this.on('MessageReceived', (message) => this.handleSocketEvent(message as unknown as FileSocketMessage));
    inject(LinkImageService).wholePictures.register({
      copyWholeOf: (drawn) => {
        const file = this.files().find(({ thumbnailSrc, fullSrc }) =>
          [thumbnailSrc, fullSrc].includes(drawn),
        );
        return file && this.copyFileImageToClipboard(file.id);
      },
    });
  }

  override initData(): void {
    // Whoever shows a file registers it.
  }

  override reset(): void {
    this.uploads.end();
    this.shown.removeWhere(() => true);
    super.reset();
    this.fullSizes.forget();
    this.previews.forget();
    this.budget.clear();
    this.earlyStatuses.clear();
    this.removedIds.clear();
  }

  /** Ends when the picture is there that stands for the file, if it has one. The record is there at once. */
  async registerFile(
    source: MessageAttachment | ChatFile,
    place: FilePlace,
    { loadInline = true }: RegisterOptions = {},
  ): Promise<void> {
    const id = fileIdOf(source);
    if (this.removedIds.has(id)) {
      return;
    }
    const earlyStatus = this.earlyStatuses.get(id);
    this.earlyStatuses.delete(id);
    const file = this.shown.set(id, (known) => registeredFile(known, source, place, earlyStatus));
    await this.loadWhatShows(file, loadInline);
  }

  /** A linked copy. Another version is another file: nothing of the former one stays. */
  async registerLibraryFile(
    file: ChatFile,
    version: number,
    { messageId, displayOrder }: Pick<FileEntity, 'messageId' | 'displayOrder'> = {},
    { loadInline = true }: RegisterOptions = {},
  ): Promise<void> {
    const registered = this.shown.set(file.id, (known) => {
      const isSame = known?.libraryVersion === version;
      return {
        ...(isSame && known),
        ...file,
        messageId: messageId ?? known?.messageId,
        displayOrder: displayOrder ?? known?.displayOrder,
        isLibraryFile: true,
        libraryVersion: version,
      };
    });
    await this.loadWhatShows(registered, loadInline);
  }

  removeFile(fileId: string): void {
    this.removedIds.add(fileId);
    this.shown.remove([fileId]);
    this.budget.forget(fileId);
  }

  patchFileEntity(fileId: string, patch: Partial<FileEntity>): void {
    this.shown.change(fileId, () => patch);
  }

  /** Makes sure that `fullSrc` is there; a failure has been told, and stands in `fullSizeFailedIds`. */
  getFullSize(fileId: string, intent: FileAccessIntent = 'View'): Promise<void> {
    return this.fullSizes.load(fileId, intent);
  }

  /** Makes sure that `generatedFile` is there, or comes once the service has made it. Never fails. */
  createFilePreview(fileId: string): Promise<void> {
    return this.previews.load(fileId);
  }

  /** For screens that show a file's whole content: until the returned function is called, it isn't released. */
  keepContent(fileId: string): () => void {
    return this.budget.hold(fileId);
  }

  /**
   * Ends when the service knows of them, with those that it has taken; their pieces go on, and a message may already
   * carry them. Fails when the list is refused as a whole. Toasts tell of all that goes wrong.
   */
  uploadFiles(
    chat: ChatReference,
    files: readonly File[],
    onError?: UploadFailure,
  ): Promise<readonly StartedUpload[]> {
    return this.uploads.toChat(chat, files, onError);
  }

  /** The same for the files of an announcement. */
  uploadAnnouncementFiles(
    files: readonly File[],
    onError?: UploadFailure,
  ): Promise<readonly StartedUpload[]> {
    return this.uploads.toAnnouncement(files, onError);
  }

  /** For content that was there already when a viewer showed it. */
  async recordViewIfCached(fileId: string, kind: 'FullSize' | 'Preview'): Promise<void> {
    const file = this.shown.get(fileId);
    const isCached =
      kind === 'FullSize'
        ? file?.fullSrcIntent === 'View'
        : isPreviewLoaded(file?.generatedFile) && !this.previews.isRunning(fileId);
    if (file && isCached) {
      // A toast has told it.
      await this.accesses.record(file, 'View').catch(() => undefined);
    }
  }

  /** The file needn't be registered. A failure has been told. */
  async downloadAttachment(file: FileReference): Promise<void> {
    try {
      DownloadUtils.downloadFile(file.fileName, await this.requests.content(file, 'Download'));
    } catch (error) {
      if (!file.isLibraryFile) {
        this.feedback.showError('Failed to download attachment', error);
      } else if (isHttpErrorResponse(error) && error.status === 400) {
        this.feedback.showError("This file can't be downloaded.");
      } else {
        this.feedback.showError('Failed to download file', error);
      }
      throw error;
    }
  }

  /** Never fails: toasts tell how it went. */
  async copyFileImageToClipboard(fileId: string): Promise<void> {
    const file = this.shown.get(fileId);
    if (!file?.mimeType?.startsWith('image/')) {
      this.feedback.showError('Failed to copy image');
      return;
    }
    let isTold = false;
    const image = this.imageToCopy(file).catch((error: unknown) => {
      isTold = true;
      throw error;
    });
    try {
      await copyImageBlobToClipboard(image);
      this.feedback.showSuccess('Image Copied');
    } catch {
      if (!isTold) {
        this.feedback.showError('Failed to copy image');
      }
    }
  }

  private async imageToCopy(file: FileEntity): Promise<Blob> {
    if (!file.fullSrc) {
      await this.getFullSize(file.id, 'Download');
    } else if (file.fullSrcIntent) {
      await this.accesses.record(file, 'Download');
    }
    const { fullSrc = '' } = this.shown.get(file.id) ?? {};
    return (await fetch(fullSrc)).blob();
  }

  private async loadWhatShows(file: FileEntity, loadInline: boolean): Promise<void> {
    if (file.uploadStatus === FileUploadStatus.InProgress) {
      return;
    }
    if (loadInline && !file.fullSrc && AttachmentUtils.isAnimatedImage(file.fileName)) {
      // Its place keeps the thumbnail.
      this.getFullSize(file.id, 'Inline').catch(() => undefined);
    }
    await this.loadThumbnail(file);
  }

  /** Asked for once: the loader itself tries again what may still come. */
  private async loadThumbnail(file: FileEntity): Promise<void> {
    const { id, hasThumbnail, thumbnailSrc, previewStatus, isLibraryFile } = file;
    const loader = hasThumbnail && !isLibraryFile ? this.thumbnails : this.hopedForThumbnails;
    const isWanted = !thumbnailSrc && (hasThumbnail || previewStatus === PreviewStatus.Ready);
    if (isWanted && loader.status(id) !== 'failed') {
      await loader.load(id);
    }
  }

  private thumbnailLoader(failure?: string): Loader<string, Blob | undefined> {
    return this.loader<string, Blob | undefined>({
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
    });
  }

  /** What the service has found out about a file that has just arrived there. */
  private updateFileOnUploadComplete(fileId: string, report: ChatFile): void {
    const before = this.shown.get(fileId);
    this.shown.change(fileId, (file) => ({
      ...previewFieldsOf(report),
      hasThumbnail: report.hasThumbnail || file.hasThumbnail,
      uploadStatus: FileUploadStatus.Completed,
      previewStatus: maxPreviewStatus(file.previewStatus, report.previewStatus),
    }));
    const file = this.shown.get(fileId);
    if (file) {
      void this.loadWhatShows(file, true);
      if (before?.previewStatus !== file.previewStatus && file.previewStatus === PreviewStatus.Ready) {
        void this.previews.onReady(fileId);
      }
    }
  }

  private followPreview(fileId: string, previewStatus: PreviewStatus, report?: ChatFile): void {
    const known = this.shown.get(fileId);
    if (!known || maxPreviewStatus(known.previewStatus, previewStatus) === known.previewStatus) {
      return;
    }
    this.shown.change(fileId, () => ({ ...previewFieldsOf(report), previewStatus }));
    const file = this.shown.get(fileId);
    if (file && previewStatus === PreviewStatus.Ready) {
      if (report?.hasThumbnail !== false) {
        void this.loadThumbnail(file);
      }
      void this.previews.onReady(fileId);
    }
  }

  /** Its progress stays in sight until the service has made the preview. */
  private followAnnouncementUpload(fileId: string, previewStatus?: PreviewStatus): void {
    if (previewStatus === PreviewStatus.Processing) {
      this.runningUploads.change(fileId, { progress: 100, previewStatus });
    } else {
      this.runningUploads.remove(fileId);
    }
  }

  private releaseContent(fileId: string): void {
    this.shown.change(fileId, () => ({
      fullSrc: undefined,
      fullSrcIntent: undefined,
      generatedFile: undefined,
    }));
  }

  private handleSocketEvent(message: FileSocketMessage): void {
    switch (message.type) {
      case 'FileUploadCompleted':
        this.updateFileOnUploadComplete(message.chatFileId, message.chatFile);
        break;
      case 'FileUploadError':
        this.patchFileEntity(message.chatFileId, { uploadStatus: FileUploadStatus.InError });
        break;
      case 'FilePreviewStatusUpdated':
        if (!this.shown.get(message.chatFileId)) {
          const early = this.earlyStatuses.get(message.chatFileId);
          this.earlyStatuses.set(
            message.chatFileId,
            maxPreviewStatus(early, message.previewStatus) ?? message.previewStatus,
          );
        }
        this.followPreview(message.chatFileId, message.previewStatus, message.chatFile);
        break;
      case 'LibraryFilePreviewStatusUpdated':
        this.followPreview(message.fileId, message.previewStatus);
        break;
      case 'AnnouncementFileUploadCompleted':
        this.updateFileOnUploadComplete(message.announcementFileId, message.announcementFile);
        this.followAnnouncementUpload(message.announcementFileId, message.announcementFile.previewStatus);
        break;
      case 'AnnouncementFileUploadError':
        this.patchFileEntity(message.announcementFileId, { uploadStatus: FileUploadStatus.InError });
        break;
      case 'AnnouncementFilePreviewStatusUpdated':
        this.followPreview(message.announcementFileId, message.previewStatus);
        this.followAnnouncementUpload(message.announcementFileId, message.previewStatus);
        break;
      case 'MessageAttachmentChanged':
      case 'MessageAttachmentRemoved':
        if (!this.shown.get(message.chatFileId)?.isLibraryFile) {
          this.removeFile(message.chatFileId);
        }
        break;
      case 'TeamChatMessageDeleted':
        this.files()
          .filter(({ messageId, isLibraryFile }) => messageId === message.messageId && !isLibraryFile)
          .forEach(({ id }) => this.removeFile(id));
        break;
    }
  }
}
