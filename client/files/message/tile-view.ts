import { FileUploadStatus } from '@common/protocol/chat-enums';
import { MessageAttachment } from '@common/protocol/chat-records';

import { AttachmentUtils } from '../records/attachment-utils';
import { FileEntity } from '../records/file-records';
import { DisplayMode, TileSize, isAudio, isMedia } from './attachment-layout';

/**
 * What the tile of a file shows. `row` is a small picture beside a name; `document` has its first page above it; `chip`
 * is a card that opens nothing.
 */
export type TileView =
  'failed' | 'audio' | 'loading' | 'animation' | 'video' | 'picture' | 'row' | 'document' | 'card' | 'chip';

/** The first condition that holds decides. `file` is what is known of the file so far. */
export function tileViewOf(
  attachment: MessageAttachment,
  file: FileEntity | undefined,
  mode: DisplayMode,
  isBroken: boolean,
): TileView {
  const { uploadStatus } = file ?? attachment;
  const { fileName } = attachment;
  const hasPicture = Boolean(file?.thumbnailSrc) && !isBroken;
  const isArriving = uploadStatus === FileUploadStatus.InProgress;
  if (uploadStatus === FileUploadStatus.InError) {
    return 'failed';
  }
  if (attachment.libraryFileId && !file) {
    return 'loading';
  }
  if (isAudio(attachment)) {
    return isArriving ? 'card' : 'audio';
  }
  if (!isMedia(attachment)) {
    return hasPicture && mode === 'default' ? 'document' : 'card';
  }
  if (mode === 'bundledMixedFiles') {
    return hasPicture ? 'row' : 'card';
  }
  if (hasPicture && AttachmentUtils.hasVideoExtension(fileName)) {
    return 'video';
  }
  if (hasPicture) {
    return file?.fullSrc && AttachmentUtils.isAnimatedImage(fileName) ? 'animation' : 'picture';
  }
  return isPictureComing(attachment, file) && !isBroken ? 'loading' : 'card';
}

/** What the chip of a file shows in a text that is being written: a small picture, or a card without any controls. */
export function chipViewOf(
  attachment: MessageAttachment,
  file: FileEntity | undefined,
  isBroken: boolean,
): TileView {
  if ((file ?? attachment).uploadStatus === FileUploadStatus.InError) {
    return 'failed';
  }
  if (isBroken || !AttachmentUtils.hasImageExtension(attachment.fileName)) {
    return 'chip';
  }
  if (file?.thumbnailSrc) {
    return 'picture';
  }
  return isPictureComing(attachment, file) ? 'loading' : 'chip';
}

export const chipSizeOf = (view: TileView): TileSize => ({
  width: view === 'picture' || view === 'loading' ? 64 : 240,
  height: 64,
});

const isPictureComing = (attachment: MessageAttachment, file: FileEntity | undefined) =>
  (file ?? attachment).uploadStatus === FileUploadStatus.InProgress ||
  (attachment.hasThumbnail && !file?.hasThumbnailFailed);
