import { FileUploadStatus } from '@client/core/records/chat-enums';
import { MessageAttachment } from '@client/core/records/chat-records';

import { AttachmentUtils } from '../records/attachment-utils';
import { FileEntity } from '../records/file-records';
import { DisplayMode, isAudio, isMedia } from './attachment-layout';

/** What the tile of a file shows. `row` is a small picture beside a name; `document` has its first page above it. */
export type TileView =
  'failed' | 'audio' | 'loading' | 'animation' | 'video' | 'picture' | 'row' | 'document' | 'card';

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
  const isPictureComing = isArriving || (attachment.hasThumbnail && !file?.hasThumbnailFailed);
  return isPictureComing && !isBroken ? 'loading' : 'card';
}
