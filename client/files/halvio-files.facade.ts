import { Service, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { goneBy } from '@client/chat/store/chats/gone-chats';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { maxPreviewStatus } from '@client/chat/store/messages/files/attachments';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { Feedback } from '@client/core/feedback/feedback';
import { DownloadUtils } from '@client/core/files/download-utils';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ServerEventHandlers, ServerEvents } from '@client/core/socket/server-events';
import { copyImageBlobToClipboard } from '@client/ui-kit/context-menu/copy-image';
import { LinkImageService } from '@client/ui-kit/context-menu/link-image.service';
import { FileAccessIntent, FileUploadStatus, PreviewStatus } from '@common/protocol/chat-enums';
import { ChatFile, MessageAttachment } from '@common/protocol/chat-records';

import { FileRequests } from './api/file-requests';
import { libraryEntryToChatFile } from './library-store/library-entries';
import { LibraryFileStore } from './library-store/library-file-store';
import { AttachmentUtils } from './records/attachment-utils';
import { FileEntity, FileReference } from './records/file-records';
import { ContentBudget } from './state/content-budget';
import { FileAccesses } from './state/file-accesses';
import { FilePreviews } from './state/file-previews';
import { FilesState, initialFilesState } from './state/files-state';
import { FullSizes } from './state/full-sizes';
import { isPreviewLoaded } from './state/generated-file';
import { FilePlace, fileIdOf, previewFieldsOf, registeredFile } from './state/registered-file';
import { ShownFiles } from './state/shown-files';
import { Thumbnails } from './state/thumbnails';
import { ANNOUNCEMENT, FileUploads, StartedUpload, UploadFailure } from './uploads/file-uploads';
import { RunningUploads } from './uploads/running-uploads';

export interface RegisterOptions {
  /** Loads an animated picture completely at once, so that it plays in the message. */
  readonly loadInline?: boolean;
}

/**
 * The files that screens display, from chats, announcements and the library. A component registers its file,
 * reads the record from `fileMap`, and asks here for the content. Only this store creates and revokes their
 * object URLs.
 */
@Service()
export class HalvioFilesFacade extends BaseFacade<FilesState> {
  private readonly requests = inject(FileRequests);
  private readonly feedback = inject(Feedback);
  private readonly library = inject(LibraryFileStore);
  private readonly commands = new Commands(this.generation);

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
  private readonly thumbnails = new Thumbnails(this.shown, this.generation);

  /** The preview status of files that aren't registered yet. */
  private readonly earlyStatuses = new Map<string, PreviewStatus>();
  /** Files that were removed. A list that was requested earlier may still contain them. */
  private readonly removedIds = new Set<string>();

  private readonly socketHandlers: ServerEventHandlers = {
    FileUploadCompleted: ({ chatFileId, chatFile }) => this.updateFileOnUploadComplete(chatFileId, chatFile),
    FileUploadError: ({ chatFileId }) =>
      this.patchFileEntity(chatFileId, { uploadStatus: FileUploadStatus.InError }),
    FilePreviewStatusUpdated: ({ chatFileId, previewStatus, chatFile }) => {
      if (!this.shown.get(chatFileId)) {
        const early = this.earlyStatuses.get(chatFileId);
        this.earlyStatuses.set(chatFileId, maxPreviewStatus(early, previewStatus) ?? previewStatus);
      }
      this.followPreview(chatFileId, previewStatus, chatFile);
    },
    LibraryFilePreviewStatusUpdated: ({ fileId, previewStatus }) => this.followPreview(fileId, previewStatus),
    AnnouncementFileUploadCompleted: ({ announcementFileId, announcementFile }) => {
      this.updateFileOnUploadComplete(announcementFileId, announcementFile);
      this.followAnnouncementUpload(announcementFileId, announcementFile.previewStatus);
    },
    AnnouncementFileUploadError: ({ announcementFileId }) => {
      this.patchFileEntity(announcementFileId, { uploadStatus: FileUploadStatus.InError });
      this.runningUploads.remove(announcementFileId);
    },
    AnnouncementFilePreviewStatusUpdated: ({ announcementFileId, previewStatus }) => {
      this.followPreview(announcementFileId, previewStatus);
      this.followAnnouncementUpload(announcementFileId, previewStatus);
    },
    MessageAttachmentChanged: (event) =>
      this.shown.get(event.chatFileId)?.isLibraryFile ? undefined : this.followMove(event.chatFileId, event),
    MessageAttachmentRemoved: ({ chatFileId, messageId }) => this.removeFrom(messageId, chatFileId),
    TeamChatMessageDeleted: ({ messageId }) =>
      this.files()
        .filter((file) => file.messageId === messageId)
        .forEach(({ id }) => this.removeFrom(messageId, id)),
  };

  constructor() {
    super();
    inject(ServerEvents).on(this.socketHandlers);
    // No event tells what has become of the files during the gap.
    this.on('SocketConnected', () =>
      this.runningUploads
        .of(ANNOUNCEMENT)
        .filter(({ progress }) => progress === 100)
        .forEach(({ id }) => this.runningUploads.remove(id)),
    );
    inject(HalvioFacade)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => {
        const isGone = goneBy(event);
        if (isGone) {
          this.shown.removeWhere(({ channelId: id, ...chat }) => isGone({ ...chat, id }));
        }
      });
    // A file that was deleted, or that the person may not see any more, leaves the previewer too.
    effect(() => {
      const gone = [...this.library.fileMap().values()].filter(({ status }) => status !== 'Available');
      untracked(() => gone.forEach(({ libraryFileId: id }) => this.shown.get(id) && this.removeFile(id)));
    });
    inject(LinkImageService).wholePictures.register({
      copyWholeOf: (drawn) => {
        const file = this.files().find(({ thumbnailSrc, fullSrc }) =>
          [thumbnailSrc, fullSrc].includes(drawn),
        );
        return file && this.copyFileImageToClipboard(file.id);
      },
    });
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

  /** Registers the file at once, and resolves when its thumbnail is loaded, if it has one. */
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

  /**
   * Registers a library file that a message links to. A new version replaces the record with all its loaded
   * content.
   */
  async registerLibraryFile(
    file: ChatFile,
    version: number,
    { messageId, loadInline = true }: RegisterOptions & Pick<FileEntity, 'messageId'> = {},
  ): Promise<void> {
    const registered = this.shown.set(file.id, (known) => {
      const isSame = known?.libraryVersion === version;
      return {
        ...(isSame && known),
        ...file,
        messageId: messageId ?? known?.messageId,
        isLibraryFile: true,
        libraryVersion: version,
      };
    });
    await this.loadWhatShows(registered, loadInline);
  }

  removeFile(fileId: string): void {
    this.removedIds.add(fileId);
    this.uploads.cancel(fileId);
    this.shown.remove([fileId]);
    this.budget.forget(fileId);
  }

  /** A file of the library stays, but can't be asked for through that message any more. */
  private removeFrom(messageId: string, fileId: string): void {
    const file = this.shown.get(fileId);
    if (!file?.isLibraryFile) {
      this.removeFile(fileId);
    } else if (file.messageId === messageId) {
      this.patchFileEntity(fileId, { messageId: undefined });
    }
  }

  patchFileEntity(fileId: string, patch: Partial<FileEntity>): void {
    this.shown.change(fileId, () => patch);
  }

  /**
   * Loads `fullSrc` unless it is there. On failure it shows a toast, adds the file to `fullSizeFailedIds` and
   * rejects.
   */
  getFullSize(fileId: string, intent: FileAccessIntent = 'View'): Promise<void> {
    return this.fullSizes.load(fileId, intent);
  }

  /** Loads `generatedFile`, now or as soon as the service has made it. Never rejects. */
  createFilePreview(fileId: string): Promise<void> {
    return this.previews.load(fileId);
  }

  /**
   * Keeps the file's content in memory until the returned function is called. For screens that show all of
   * it.
   */
  keepContent(fileId: string): () => void {
    return this.budget.hold(fileId);
  }

  /**
   * Starts to upload files. Resolves to those that the service has accepted; their content is still being
   * sent then, and a message can name them already. Rejects if all are refused. Toasts report every failure.
   */
  uploadFiles(
    chat: ChatReference,
    files: readonly File[],
    onError?: UploadFailure,
  ): Promise<readonly StartedUpload[]> {
    return this.uploads.toChat(chat, files, onError);
  }

  /** Does the same for the files of an announcement. */
  uploadAnnouncementFiles(
    files: readonly File[],
    onError?: UploadFailure,
  ): Promise<readonly StartedUpload[]> {
    return this.uploads.toAnnouncement(files, onError);
  }

  /**
   * Records a view if the content was loaded before the viewer opened. Otherwise the request for the content
   * does.
   */
  async recordViewIfCached(fileId: string, kind: 'FullSize' | 'Preview'): Promise<void> {
    const file = this.shown.get(fileId);
    const isCached =
      kind === 'FullSize'
        ? file?.fullSrcIntent === 'View'
        : isPreviewLoaded(file?.generatedFile) && !this.previews.isRunning(fileId);
    if (file && isCached) {
      // A toast has reported the failure.
      await this.accesses.record(file, 'View').catch(() => undefined);
    }
  }

  /** Downloads a file, which needn't be registered. Never rejects: a toast reports a failure. */
  async downloadAttachment(file: FileReference): Promise<void> {
    const isRefused = (error: unknown) =>
      file.isLibraryFile && isHttpErrorResponse(error) && error.status === 400;
    await this.commands.works({
      send: async () =>
        DownloadUtils.downloadFile(file.fileName, await this.requests.content(file, 'Download')),
      failure: `Failed to download ${file.isLibraryFile ? 'file' : 'attachment'}`,
      explain: (error) => (isRefused(error) ? "This file can't be downloaded." : undefined),
    });
  }

  /** Never rejects: toasts show the outcome. */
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
      // After a failure the thumbnail stays.
      this.getFullSize(file.id, 'Inline').catch(() => undefined);
    }
    await this.thumbnails.load(file);
  }

  /** Stores what the service has found out about a file whose upload is complete. */
  private updateFileOnUploadComplete(fileId: string, report: ChatFile): void {
    const before = this.shown.get(fileId);
    // Whether the service could make no thumbnail of a picture. Then only its sender could see it here, so they get the
    // same row as everybody.
    const isUnseen = !report.hasThumbnail && AttachmentUtils.hasImageExtension(before?.fileName);
    this.shown.change(fileId, (file) => ({
      ...previewFieldsOf(report),
      hasThumbnail: report.hasThumbnail || (file.hasThumbnail && !isUnseen),
      ...(isUnseen && { thumbnailSrc: undefined }),
      uploadStatus: FileUploadStatus.Completed,
      previewStatus: maxPreviewStatus(file.previewStatus, report.previewStatus),
    }));
    const file = this.shown.get(fileId);
    if (file) {
      if (file.fullSrc && !file.fullSrcIntent && before?.uploadStatus !== FileUploadStatus.Completed) {
        // The person's own file. Until now it could not have been fetched again.
        this.budget.add(fileId, file.fileSize ?? 0);
      }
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
        void this.thumbnails.load(file);
      }
      void this.previews.onReady(fileId);
    }
  }

  /** An announcement's file keeps its progress bar until the service has made the preview. */
  private followAnnouncementUpload(fileId: string, previewStatus?: PreviewStatus): void {
    if (previewStatus === PreviewStatus.Processing) {
      this.runningUploads.change(fileId, { progress: 100, previewStatus });
    } else {
      this.runningUploads.remove(fileId);
    }
  }

  /** A file that has moved to the library stays until its linked copy can take its place in the previewer. */
  private async followMove(
    chatFileId: string,
    { libraryFileId, messageId }: { readonly libraryFileId: string; readonly messageId: string },
  ): Promise<void> {
    if (this.shown.get(chatFileId)) {
      await this.library.ensure([libraryFileId]);
    }
    const file = this.shown.get(chatFileId);
    const entry = this.library.fileMap().get(libraryFileId);
    if (file && entry?.status === 'Available') {
      const linked = libraryEntryToChatFile(entry, file.uploadedById ?? '');
      void this.registerLibraryFile(linked, entry.version ?? 0, { messageId });
    }
    this.removeFile(chatFileId);
  }

  private releaseContent(fileId: string): void {
    this.shown.change(fileId, ({ thumbnailSrc, fullSrc }) => ({
      // A picture that the person has sent is its own thumbnail.
      thumbnailSrc: thumbnailSrc === fullSrc ? undefined : thumbnailSrc,
      fullSrc: undefined,
      fullSrcIntent: undefined,
      generatedFile: undefined,
    }));
  }
}
