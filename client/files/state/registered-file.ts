import { ChatReference } from '@client/core/api/chat/chat-paths';
import { maxPreviewStatus } from '@client/chat/store/messages/files/attachments';
import { withFields } from '@client/chat/store/with-fields';
import { FileUploadStatus, PreviewStatus } from '@common/protocol/chat-enums';
import { ChatFile, MessageAttachment } from '@common/protocol/chat-records';

import { FileEntity } from '../records/file-records';

/** The chat and message that show a file. */
export interface FilePlace {
  readonly chat?: ChatReference;
  readonly messageId?: string;
  readonly isAnnouncementFile?: boolean;
}

/** Sizes that the service sends only once, when it has examined the file. */
const SIZES = ['thumbnailHeight', 'thumbnailWidth', 'height', 'width', 'videoDurationInSeconds'] as const;

export const fileIdOf = (file: MessageAttachment | ChatFile): string =>
  'chatFileId' in file ? file.chatFileId : file.id;

/** Names a request for a file's content: a new version of a library file doesn't wait for that of the old one. */
export const versionKeyOf = ({ id, libraryVersion = 0 }: FileEntity): string => `${id}@v${libraryVersion}`;

/**
 * Merges the known record of a file with that of a message or list. Either may be older, so a completed
 * upload stays completed, and the preview status never goes back.
 */
export function registeredFile(
  known: FileEntity | undefined,
  source: MessageAttachment | ChatFile,
  { chat, messageId, isAnnouncementFile = source.isAnnouncementFile ?? false }: FilePlace,
  earlyStatus?: PreviewStatus,
): FileEntity {
  const { fileName, mimeType, fileSize, uploadedById, createdDateTime } = source;
  const hasEnded = known?.uploadStatus === FileUploadStatus.Completed;
  const file: FileEntity = {
    id: fileIdOf(source),
    fileName,
    mimeType,
    fileSize,
    uploadedById,
    createdDateTime,
    ...sizesOf(source),
    ...(known && sizesOf(known)),
    uploadStatus: hasEnded ? known.uploadStatus : source.uploadStatus,
    previewStatus: [source.previewStatus, earlyStatus].reduce(maxPreviewStatus, known?.previewStatus),
    hasThumbnail: known?.hasThumbnail || source.hasThumbnail,
    messageId: messageId ?? known?.messageId,
    channelId: chat?.id ?? known?.channelId,
    parentChannelId: chat?.parentChannelId ?? known?.parentChannelId,
    spaceId: chat?.spaceId ?? known?.spaceId,
    chatType: chat?.type ?? known?.chatType,
    isAnnouncementFile,
  };
  return known ? withFields(known, file) : file;
}

/** The fields that a report about a file's preview adds to its record. */
export function previewFieldsOf(file: ChatFile | undefined): Partial<FileEntity> {
  return file ? { ...(file.hasThumbnail && { hasThumbnail: true }), ...sizesOf(file) } : {};
}

function sizesOf(file: Partial<ChatFile>): Partial<ChatFile> {
  return Object.fromEntries(SIZES.flatMap((size) => (file[size] ? [[size, file[size]]] : [])));
}
