import { Service, inject } from '@angular/core';

import { ChatFilesApi } from '@client/core/api/chat/chat-files-api';
import { ChatReference } from '@client/core/api/chat/chat-paths';
import { FileAccessIntent } from '@common/protocol/chat-enums';

import { FileReference } from '../records/file-records';
import { AnnouncementFilesApi } from './announcement-files-api';
import { LibraryFilesApi } from './library-files-api';

export const isPdf = ({ mimeType }: Pick<FileReference, 'mimeType'>) =>
  mimeType?.startsWith('application/pdf') ?? false;

/**
 * Fetches the content and previews of files from the chat, the announcement or the library that they belong
 * to.
 */
@Service()
export class FileRequests {
  private readonly chats = inject(ChatFilesApi);
  private readonly announcements = inject(AnnouncementFilesApi);
  private readonly library = inject(LibraryFilesApi);

  thumbnail(file: FileReference): Promise<Blob> {
    if (file.isAnnouncementFile) {
      return this.announcements.getAnnouncementFileThumbnail(file.id);
    }
    return file.isLibraryFile
      ? this.library.getLibraryFileThumbnail(file.id, file.messageId)
      : this.chats.getMessageAttachmentThumbnail(chatOf(file), file.id);
  }

  /** Fetches the whole file. The service records the purpose. */
  content(file: FileReference, intent: FileAccessIntent): Promise<Blob> {
    if (file.isAnnouncementFile) {
      return this.announcements.getAnnouncementFileBlob(file.id);
    }
    return file.isLibraryFile
      ? this.library.getLibraryFileContent(file.id, intent, file.messageId)
      : this.chats.getMessageAttachmentBlob(chatOf(file), file.id, intent);
  }

  /** Fetches a document as a PDF. */
  preview(file: FileReference): Promise<Blob> {
    if (isPdf(file)) {
      return this.content(file, 'View');
    }
    if (file.isAnnouncementFile) {
      return this.announcements.getAnnouncementFilePreview(file.id);
    }
    return file.isLibraryFile
      ? this.library.getLibraryFilePreview(file.id, file.messageId)
      : this.chats.getMessageAttachmentPreview(chatOf(file), file.id);
  }

  /** Records the use of a file that was loaded earlier. Announcements have no such records. */
  async recordAccess(file: FileReference, intent: FileAccessIntent): Promise<void> {
    if (file.isLibraryFile) {
      await this.library.recordLibraryFileAccess(file.id, intent, file.messageId);
    } else if (!file.isAnnouncementFile) {
      await this.chats.recordMessageAttachmentAccess(chatOf(file), file.id, intent);
    }
  }
}

const chatOf = ({ channelId = '', spaceId, chatType }: FileReference): ChatReference => ({
  id: channelId,
  spaceId,
  type: chatType,
});
