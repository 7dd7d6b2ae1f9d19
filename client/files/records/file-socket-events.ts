import { ChatSocketMessage } from '@client/core/records/chat-socket-events';
import { LibrarySocketMessage } from '@client/core/records/library-records';
import { TextOf, textEnum } from '@client/core/utils/text-enum';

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

/** One socket message about files, told apart by its `type`. */
export type FileSocketMessage = ChatSocketMessage | LibrarySocketMessage;
