import { PreviewStatus } from '@client/core/records/chat-enums';
import { ChatSocketMessage } from '@client/core/records/chat-socket-events';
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

interface LibrarySocketFields {
  LibraryFilePreviewStatusUpdated: { readonly fileId: string; readonly previewStatus: PreviewStatus };
  LibraryFileChanged: {
    readonly orgId?: string;
    readonly libraryFileId: string;
    readonly isDeleted?: boolean;
  };
  LibraryAccessChanged: { readonly orgId?: string; readonly folderId?: string };
}

export type LibrarySocketMessage = {
  [Type in keyof LibrarySocketFields]: { readonly type: Type } & LibrarySocketFields[Type];
}[keyof LibrarySocketFields];

/** One socket message about files, told apart by its `type`. */
export type FileSocketMessage = ChatSocketMessage | LibrarySocketMessage;
