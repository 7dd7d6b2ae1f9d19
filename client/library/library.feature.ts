/*
 * Registers the library's side panel, its actions for files in chats, its drops on chats and its
 * attachments in the composer. A dragged library file can go two ways: dropped on a chat it opens
 * sharing with that chat, dropped on a draft it is handed to the composer to attach. The panel and
 * the previews are imported when their loaders run. Many of the callbacks call inject, so they
 * have to be run in an injection context.
 */
import { inject } from '@angular/core';

import '@client/chat/composer/enclosures/enclosure-kind';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import { attachLibraryFile } from '@client/files/composer/attach-library-file';
import { LIBRARY_FILE_KIND, roomIn } from '@client/files/composer/attachment-limit';
import { LIBRARY_FILE_TYPE, LibraryAttachment, LibraryDrag } from '@client/files/library-store/library-drag';
import '@client/files/library-store/linked-copy-actions';
import { FILES_PER_MESSAGE } from '@client/files/records/attachment-utils';
import '@client/shell/shell-places';
import { Folder_Duotone, Folder_Outline } from '@client/ui-kit/icons';

import { LibraryChatActions } from './library-chat-actions';
import { OrgLibraryPanelFacade } from './state/org-library-panel.facade';
import { pickLibraryFiles } from './picker/pick-library-files';
import { LibraryShare } from './sharing/library-share';
import { LibraryShareTargets } from './sharing/share-targets';

/**
 * Shared by all entries below, so that the panel, the actions, the drops and the attachments
 * depend on the same flag.
 */
const flags = [FeatureFlag.EnableFileLibrary];

/** The library: files that belong to the whole org. */
export const library: Feature = {
  sidePanels: [
    {
      order: 45,
      flags,
      id: 'org-library',
      name: 'Org Library',
      width: 420,
      minWidth: 360,
      isVisible: () => inject(OrgLibraryPanelFacade).isVisible(),
      load: () =>
        importAgain(() => import('./panel/org-library-panel.component')).then(
          (m) => m.OrgLibraryPanelComponent,
        ),
      button: { icon: Folder_Duotone, run: () => inject(OrgLibraryPanelFacade).toggleVisibility() },
    },
  ],
  libraryActions: [{ order: 10, flags, forFiles: () => inject(LibraryChatActions) }],
  chatDrops: [
    {
      order: 10,
      flags,
      type: LIBRARY_FILE_TYPE,
      // Limits the drop to chats that are among the share targets at the time of asking.
      accepts: (chatId) => inject(LibraryShareTargets).targetIds().has(chatId),
      // The drag data may hold no library file, in which case nothing opens.
      take: (data, chatId) => {
        const file = inject(LibraryDrag).read(data);
        if (file) {
          inject(LibraryShare).open(file, chatId);
        }
      },
    },
  ],
  enclosures: [
    {
      order: 20,
      flags,
      kind: LIBRARY_FILE_KIND,
      tool: { name: 'Attach from Org Library', icon: Folder_Outline, run: pickLibraryFiles },
      // Undefined leaves the tool enabled. Once the draft has room for 0 more files, the returned
      // text is the reason why it is disabled.
      whyDisabled: (draft) =>
        roomIn(draft) > 0 ? undefined : `You can't upload more than ${FILES_PER_MESSAGE} files`,
      drop: {
        type: LIBRARY_FILE_TYPE,
        take: (data, draft) => attachLibraryFile(inject(LibraryDrag).read(data), draft),
        invitation: () =>
          importAgain(() => import('@client/files/composer/file-dropzone.component')).then(
            (m) => m.FileDropzoneComponent,
          ),
      },
      load: () =>
        importAgain(() => import('@client/files/composer/library-file-preview.component')).then(
          (m) => m.LibraryFilePreviewComponent,
        ),
      nameOf: ({ fileName }: LibraryAttachment) => fileName,
      // Reduces the attachments to their ids, in the order given; names stay behind in the draft.
      partsOf: (files: readonly LibraryAttachment[]) => ({
        libraryFileIds: files.map(({ libraryFileId }) => libraryFileId),
      }),
    },
  ],
};
