import { inject } from '@angular/core';

import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { LibraryAttachment } from '../library-store/library-drag';
import { LIBRARY_FILE_KIND, TOO_MANY_FILES, roomIn } from './attachment-limit';

/** Links a file of the org's library to a draft, unless it is linked already. */
export function attachLibraryFile(file: LibraryAttachment | undefined, draft: ChatDraft): void {
  if (!file || draft.enclosures().some(({ id }) => id === file.libraryFileId)) {
    return;
  }
  if (roomIn(draft) > 0) {
    draft.enclose({ id: file.libraryFileId, kind: LIBRARY_FILE_KIND, content: file, isKept: true });
  } else {
    inject(NotificationService).showError(TOO_MANY_FILES);
  }
}
