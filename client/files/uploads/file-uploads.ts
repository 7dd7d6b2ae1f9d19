import { inject, untracked } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { FileUploadsApi } from '@client/core/api/chat/file-uploads-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feedback } from '@client/core/feedback/feedback';
import { Senders } from '@client/core/http/senders';
import { LeaveGuard } from '@client/core/window/leave-guard';
import { FileUploadStatus } from '@common/protocol/chat-enums';

import { AnnouncementFilesApi } from '../api/announcement-files-api';
import { AttachmentUtils } from '../records/attachment-utils';
import { ShownFiles } from '../state/shown-files';
import { FilePieces } from './file-pieces';
import { pictureSizeOf } from './picture-size';
import { RunningUploads } from './running-uploads';
import { UploadTarget } from './upload-target';

/** Takes the place of the chat id for files of announcements. */
export const ANNOUNCEMENT = 'announcement';

export interface StartedUpload {
  readonly fileId: string;
  readonly file: File;
}

/** Called with the file whose upload has failed, or without one if the service has refused all files. */
export type UploadFailure = (file?: File) => void;

/** Uploads files, from their announcement to the last piece. Create it in a field: it uses `inject`. */
export class FileUploads {
  private readonly api = inject(FileUploadsApi);
  private readonly announcements = inject(AnnouncementFilesApi);
  private readonly auth = inject(AuthFacade);
  private readonly feedback = inject(Feedback);
  private readonly senders = inject(Senders);
  private readonly leaving = inject(LeaveGuard);
  private readonly running = inject(RunningUploads);
  private readonly pieces = inject(FilePieces);
  private session = new AbortController();
  /** Ends the upload of one file. */
  private readonly cancels = new Map<string, AbortController>();

  constructor(private readonly shown: ShownFiles) {}

  toChat(chat: ChatReference, files: readonly File[], onError?: UploadFailure): Promise<StartedUpload[]> {
    const target: UploadTarget = {
      chatId: chat.id,
      chat,
      initiate: (file) => this.api.initiateFileUpload(chat, file),
      sendChunk: (...piece) => this.api.uploadFileChunk(chat, ...piece),
      finalize: (fileId) => this.api.finalizeFileUpload(chat, fileId),
    };
    return this.start(target, files, onError);
  }

  toAnnouncement(files: readonly File[], onError?: UploadFailure): Promise<StartedUpload[]> {
    const target: UploadTarget = {
      chatId: ANNOUNCEMENT,
      initiate: (file) => this.announcements.initiateAnnouncementFileUpload(file),
      sendChunk: (...piece) => this.announcements.uploadAnnouncementFileChunk(...piece),
      finalize: (fileId) => this.announcements.finalizeAnnouncementFileUpload(fileId),
    };
    return this.start(target, files, onError);
  }

  /** Aborts all uploads, since further pieces would be sent in another session. */
  end(): void {
    const names = untracked(this.running.all).map(({ displayName }) => displayName);
    if (names.length > 0) {
      this.feedback.showError('File upload ended', names.join(', '));
    }
    this.running.clear();
    this.session.abort();
    this.session = new AbortController();
  }

  /** Aborts the upload of a file that isn't wanted any more. */
  cancel(fileId: string): void {
    this.cancels.get(fileId)?.abort();
    this.running.remove(fileId);
  }

  /** Resolves when the service knows all the files. Their pieces are still being sent then. */
  private async start(
    target: UploadTarget,
    files: readonly File[],
    onError?: UploadFailure,
  ): Promise<StartedUpload[]> {
    const approval = AttachmentUtils.filesAreValid(files);
    if (!approval.approved) {
      this.feedback.showError('File upload error', approval.error);
      onError?.();
      throw new Error(approval.error);
    }
    const next = (untracked(() => this.running.of(target.chatId)).at(-1)?.index ?? -1) + 1;
    const lanes = files.length > 1 ? 1 : 3;
    const { signal } = this.session;
    const starts = await Promise.allSettled(
      files.map((file, position) => this.startOne(target, file, next + position, lanes, onError)),
    );
    const reason = starts.find(({ status }) => status === 'rejected') as PromiseRejectedResult | undefined;
    if (reason && !signal.aborted) {
      const names = files
        .filter((_, position) => starts[position]?.status === 'rejected')
        .map(({ name }) => name);
      this.feedback.showError(`Failed to upload ${names.join(', ')}`, reason.reason);
    }
    return starts.flatMap((start) => (start.status === 'fulfilled' ? start.value : []));
  }

  private async startOne(
    target: UploadTarget,
    file: File,
    index: number,
    lanes: number,
    onError?: UploadFailure,
  ): Promise<StartedUpload> {
    const session = this.session.signal;
    const asSender = this.senders.fixed();
    const { name, size, type } = file;
    const picture = await pictureSizeOf(file);
    const { fileId } = await asSender(() =>
      target.initiate({ fileName: name, totalSize: size, mimeType: type, ...picture }),
    );
    session.throwIfAborted();
    const cancel = new AbortController();
    const signal = AbortSignal.any([session, cancel.signal]);
    this.cancels.set(fileId, cancel);
    this.running.add({ id: fileId, chatId: target.chatId, progress: 0, displayName: name, index });
    this.showOwnFile(fileId, file, target.chat);

    const sending = this.pieces.send(
      file,
      {
        sendPiece: (...piece) => asSender(() => target.sendChunk(fileId, ...piece)),
        finalize: () => asSender(() => target.finalize(fileId)),
      },
      { lanes, signal, onProgress: (progress) => this.running.change(fileId, { progress }) },
    );
    void this.leaving
      .during(sending)
      .then(
        () => this.onArrival(fileId, target, signal),
        (error: unknown) => {
          this.onFailure(fileId, error, signal);
          onError?.(file);
        },
      )
      .finally(() => this.cancels.delete(fileId));
    return { fileId, file };
  }

  private onArrival(fileId: string, target: UploadTarget, signal: AbortSignal): void {
    if (!signal.aborted) {
      this.feedback.showSuccess('File uploaded successfully');
      // Files of announcements stay in the list until the service has made their previews.
      if (target.chatId !== ANNOUNCEMENT) {
        this.running.remove(fileId);
      }
    }
  }

  private onFailure(fileId: string, error: unknown, signal: AbortSignal): void {
    if (!signal.aborted) {
      // Only reading the file fails like this.
      const reason = error instanceof DOMException ? 'The file was changed.' : error;
      this.feedback.showError('File upload failed', reason);
      this.running.remove(fileId);
      this.shown.change(fileId, () => ({ uploadStatus: FileUploadStatus.InError }));
    }
  }

  /** Whoever sends a picture sees it at once, without waiting for the service. */
  private showOwnFile(id: string, file: File, chat: ChatReference | undefined): void {
    const hasPicture = AttachmentUtils.hasImageExtension(file.name);
    const src = AttachmentUtils.viewUrl(file, file.name);
    this.shown.set(id, () => ({
      id,
      fileName: file.name,
      mimeType: file.type,
      fileSize: file.size,
      uploadedById: this.auth.currentUserId(),
      createdDateTime: new Date().toISOString(),
      uploadStatus: FileUploadStatus.InProgress,
      previewStatus: 'None',
      hasThumbnail: hasPicture,
      thumbnailSrc: hasPicture ? src : undefined,
      fullSrc: src,
      channelId: chat?.id,
      parentChannelId: chat?.parentChannelId,
      spaceId: chat?.spaceId,
      chatType: chat?.type,
      isAnnouncementFile: chat === undefined,
    }));
  }
}
