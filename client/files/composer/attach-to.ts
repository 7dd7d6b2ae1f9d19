import { Injector, inject } from '@angular/core';

import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { DraftAttachment, FILE_KIND } from '@client/chat/screen-state/drafts/draft-attachment';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { Senders } from '@client/core/http/senders';
import { importAgain } from '@client/core/utils/async/import-again';
import { GuidUtils } from '@client/core/utils/guid-utils';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import type { AttachedFiles } from './attached-files';
import { TOO_MANY_FILES, roomIn } from './attachment-limit';
import { OfferedFiles, sendableOf } from './offered-files';

export const loadAttachedFiles = () =>
  importAgain(() => import('./attached-files')).then((m) => m.AttachedFiles);

/**
 * Attaches files to a draft, on behalf of the person who is signed in now. Those that can't be sent are refused with a
 * toast. The others are in the draft at once: its text may leave before the code that uploads them is there.
 */
export function attachTo(draft: ChatDraft): (offered: OfferedFiles) => Promise<void> {
  const [injector, asSender] = [inject(Injector), inject(Senders).fixed()];
  const [chats, toasts] = [inject(HalvioDataState), inject(NotificationService)];
  return async (offered) => {
    const { files, refusal } = sendableOf(offered);
    if (!chats.canUploadFiles()) {
      toasts.showError("You don't have permission to upload files");
      return;
    }
    if (files.length > roomIn(draft)) {
      toasts.showError(TOO_MANY_FILES);
      return;
    }
    if (refusal) {
      toasts.showError(refusal);
    }
    let uploads: AttachedFiles | undefined;
    const attachments = files.map((file): DraftAttachment => ({ fileId: GuidUtils.createGuid(), file }));
    for (const content of attachments) {
      const toKeep = () => toStore(content, uploads);
      draft.enclose({ id: content.fileId, kind: FILE_KIND, content, toKeep });
    }
    try {
      uploads = injector.get(await loadAttachedFiles());
      await uploads.begin(files, draft.chatId, asSender);
    } catch {
      attachments.forEach(({ fileId }) => draft.removeEnclosure(fileId));
      toasts.showError('Failed to attach. Check your connection and try again.');
    }
  };
}

/** A file that the service doesn't have whole is lost with the page. Its name stays, so that people notice. */
function toStore({ fileId, file }: DraftAttachment, uploads: AttachedFiles | undefined): DraftAttachment {
  const { name, size, type } = file;
  return { fileId, file: { name, size, type }, uploaded: uploads?.wholeUploadOf(file) };
}
