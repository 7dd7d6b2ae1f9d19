import { Signal, computed, inject } from '@angular/core';

import { Folder_Outline, FolderAdd_Outline, Icon, Send_Outline } from '@client/ui-kit/icons';
import { FileUploadStatus } from '@common/protocol/chat-enums';

import { LibraryFileStore } from '../library-store/library-file-store';
import { lastFolderId } from '../library-store/library-entries';
import { LINKED_COPY_ACTION_LABELS, LinkedCopyActions } from '../library-store/linked-copy-actions';
import { FileEntity } from '../records/file-records';

export interface LibraryCommand {
  readonly name: string;
  readonly icon: Icon;
  readonly run: () => void;
}

/**
 * The actions that the org's library offers for the displayed file; none without a library. Call it in a field
 * initializer.
 */
export function libraryCommands(
  file: Signal<FileEntity | undefined>,
  onLeave: () => void,
): Signal<readonly LibraryCommand[]> {
  const { actions } = inject(LinkedCopyActions);
  const { fileMap } = inject(LibraryFileStore);
  return computed(() => {
    const library = actions();
    const shown = file();
    if (!library || !shown || shown.isAnnouncementFile) {
      return [];
    }
    const { id, fileName, fileSize = 0, messageId, channelId, uploadedById: senderUserId = '' } = shown;
    const isStored = !shown.uploadStatus || shown.uploadStatus === FileUploadStatus.Completed;
    if (shown.isLibraryFile) {
      return [
        {
          name: LINKED_COPY_ACTION_LABELS.Share,
          icon: Send_Outline,
          run: () => library.share({ libraryFileId: id, fileName }),
        },
        {
          name: LINKED_COPY_ACTION_LABELS.OpenInLibrary,
          icon: Folder_Outline,
          run: () => {
            library.openInLibrary(lastFolderId(fileMap().get(id)));
            onLeave();
          },
        },
      ];
    }
    return isStored && library.canSaveToLibrary() && messageId && channelId
      ? [
          {
            name: LINKED_COPY_ACTION_LABELS.SaveToLibrary,
            icon: FolderAdd_Outline,
            run: () =>
              library.saveToLibrary({
                chatId: channelId,
                messageId,
                chatFileId: id,
                fileName,
                fileSize,
                senderUserId,
              }),
          },
        ]
      : [];
  });
}
