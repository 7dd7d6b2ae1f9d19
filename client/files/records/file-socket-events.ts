import { TextOf, textEnum } from '@common/protocol/text-enum';

/** The types of the socket messages about files, apart from those that the chat has of its own. */
export const FileSocketEvent = textEnum(
  'FilePreviewStatusUpdated',
  'AnnouncementFileUploadCompleted',
  'AnnouncementFileUploadError',
  'AnnouncementFilePreviewStatusUpdated',
  'LibraryFilePreviewStatusUpdated',
  'MessageAttachmentRemoved',
  'LibraryFileChanged',
  'LibraryAccessChanged',
);
export type FileSocketEvent = TextOf<typeof FileSocketEvent>;
