import { EnvironmentInjector, inject, runInInjectionContext } from '@angular/core';

import { chatLabel } from '@client/chat/conversation/view/conversation-texts';
import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { importAgain } from '@client/core/utils/async/import-again';
import { attachLibraryFile } from '@client/files/composer/attach-library-file';
import { roomIn } from '@client/files/composer/attachment-limit';
import { LibraryAttachment } from '@client/files/library-store/library-drag';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { ChatTypes } from '@common/protocol/chat-enums';

/** Lets the person pick files of the library, which go into the given draft, whichever chat is shown by then. */
export async function pickLibraryFiles(draft: ChatDraft): Promise<void> {
  // The composer may be gone by the time that the files are picked.
  const injector = inject(EnvironmentInjector);
  const maxSelections = roomIn(draft);
  if (maxSelections <= 0) {
    return;
  }
  const chat = inject(HalvioDataState).channelMap().get(draft.chatId);
  const destination = chat && chat.type !== ChatTypes.Thread ? chatLabel(chat) : 'this thread';
  const files = await inject(LoadedDialogs).ask<readonly LibraryAttachment[]>(
    () =>
      importAgain(() => import('./file-picker-dialog.component')).then((m) => m.FilePickerDialogComponent),
    { width: '520px', data: { maxSelections, destination } },
  );
  runInInjectionContext(injector, () => files?.forEach((file) => attachLibraryFile(file, draft)));
}
