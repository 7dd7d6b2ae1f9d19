import { FileUploadStatus, PreviewStatus } from '@common/protocol/chat-enums';
import { ChatFile, ChatMessage, MessageAttachment } from '@common/protocol/chat-records';

import { withFields } from '../../with-fields';

const PREVIEW_ORDER: readonly (PreviewStatus | undefined)[] = ['None', 'Processing', 'Ready'];

/** The later of two stages of a preview, which never goes back to an earlier one. */
export function maxPreviewStatus(a: PreviewStatus | undefined, b: PreviewStatus | undefined) {
  return PREVIEW_ORDER.indexOf(b) > Math.max(0, PREVIEW_ORDER.indexOf(a)) ? b : a;
}

const SIZES = [
  'thumbnailHeight',
  'thumbnailWidth',
  'height',
  'width',
  'videoDurationInSeconds',
  'fileSize',
  'mimeType',
] as const satisfies (keyof MessageAttachment & keyof ChatFile)[];

/**
 * An attachment with what a report says about its file. The report may be older or newer than the attachment.
 */
export function mergeAttachment(
  stored: MessageAttachment,
  report: Partial<MessageAttachment & ChatFile> | undefined,
): MessageAttachment {
  if (!report) {
    return stored;
  }
  const sizes = Object.fromEntries(SIZES.flatMap((field) => (report[field] ? [[field, report[field]]] : [])));
  return withFields(stored, {
    ...sizes,
    uploadStatus: mergeUploadStatus(stored.uploadStatus, report.uploadStatus),
    hasThumbnail: report.hasThumbnail || stored.hasThumbnail,
    previewStatus: maxPreviewStatus(stored.previewStatus, report.previewStatus),
  });
}

/** A finished upload stays finished; only one that runs can fail. */
function mergeUploadStatus(stored: FileUploadStatus | undefined, reported: FileUploadStatus | undefined) {
  const hasEnded = reported === FileUploadStatus.Completed || reported === FileUploadStatus.InError;
  return stored !== FileUploadStatus.Completed && hasEnded ? reported : stored;
}

/** The file that was uploaded, or a linked copy from the org's library. */
const isFile = (fileId: string) => (attachment: MessageAttachment) =>
  attachment.chatFileId === fileId || attachment.libraryFileId === fileId;

export function withoutFile(fileId: string) {
  return (message: ChatMessage): ChatMessage => {
    const { attachments, fileIds } = message;
    if (!attachments?.some(isFile(fileId)) && !fileIds?.includes(fileId)) {
      return message;
    }
    return {
      ...message,
      attachments: attachments?.filter((attachment) => !isFile(fileId)(attachment)),
      fileIds: fileIds?.filter((id) => id !== fileId),
    };
  };
}
