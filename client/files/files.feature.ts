import { Injector, inject } from '@angular/core';

import '@client/chat/composer/enclosures/enclosure-kind';
import '@client/chat/conversation/message/content/message-part';
import '@client/chat/conversation/panels/panel';
import { isMember } from '@client/chat/screen-state/conversation/is-member';
import { DraftAttachment, FILE_KIND } from '@client/chat/screen-state/drafts/draft-attachment';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { Senders } from '@client/core/http/senders';
import { importAgain } from '@client/core/utils/async/import-again';
import { Attach, Folder_Outline } from '@client/ui-kit/icons';
import { ChatMessage } from '@common/protocol/chat-records';

import { attachTo, loadAttachedFiles } from './composer/attach-to';
import { roomIn } from './composer/attachment-limit';
import { filesIn, pickFiles } from './composer/offered-files';
import { gifsIn } from './gifs/gif';
import { gifEnclosure } from './gifs/gif-enclosure';
import { GifFilms } from './gifs/gif-films';
import { filesHeight, filesLabel } from './message/attachment-layout';
import { CollapsedAttachmentsService } from './message/collapsed-attachments.service';
import { FILES_PER_MESSAGE } from './records/attachment-utils';
import { RunningUploads } from './uploads/running-uploads';

const isCollapsed = (message: ChatMessage) => inject(CollapsedAttachmentsService).isCollapsed(message);

const loadDropzone = () =>
  importAgain(() => import('./composer/file-dropzone.component')).then((m) => m.FileDropzoneComponent);

/** Pictures, documents, sound and video in conversations. */
export const files: Feature = {
  panels: [
    {
      order: 30,
      path: 'files',
      flags: [FeatureFlag.EnableFileLibrary],
      load: () =>
        importAgain(() => import('./panel/channel-files.component')).then((m) => m.ChannelFilesComponent),
      button: { name: 'Files', icon: Folder_Outline, isShown: isMember },
    },
  ],
  messageParts: [
    {
      order: 60,
      isIn: (message) => Boolean(message.attachments?.length) || gifsIn(message).length > 0,
      load: () =>
        importAgain(() => import('./message/message-files.component')).then((m) => m.MessageFilesComponent),
      height: (message, width) =>
        filesHeight(
          message.attachments ?? [],
          width,
          isCollapsed(message),
          inject(GifFilms).heightOf(gifsIn(message), width),
        ),
      heightKey: (message) =>
        (isCollapsed(message) ? 'folded' : 'open') +
        (gifsIn(message).length > 0 ? inject(GifFilms).contentRating() : ''),
      text: (message) => filesLabel(message.attachments ?? [], gifsIn(message).length),
    },
  ],
  enclosures: [
    {
      order: 10,
      kind: FILE_KIND,
      tool: {
        name: 'Upload from computer',
        icon: Attach,
        run: (draft) => pickFiles(attachTo(draft)),
      },
      whyDisabled: (draft) => {
        if (!inject(HalvioDataState).canUploadFiles()) {
          return "You don't have permission to upload files";
        }
        return roomIn(draft) > 0 ? undefined : `You can't upload more than ${FILES_PER_MESSAGE} files`;
      },
      paste: (files, draft) => void attachTo(draft)({ files, folders: [] }),
      drop: {
        type: 'Files',
        take: (data, draft) => void attachTo(draft)(filesIn(data)),
        invitation: loadDropzone,
      },
      progress: {
        isShown: (chatId) => inject(RunningUploads).of(chatId).length > 0,
        load: () =>
          importAgain(() => import('./composer/progress-bar.component')).then((m) => m.ProgressBarComponent),
      },
      load: () =>
        importAgain(() => import('./composer/file-upload-preview.component')).then(
          (m) => m.FileUploadPreviewComponent,
        ),
      nameOf: ({ file }: DraftAttachment) => file.name,
      partsOf: async (attachments: readonly DraftAttachment[], chatId) => {
        const [injector, asSender] = [inject(Injector), inject(Senders).fixed()];
        const attachedFiles = injector.get(await loadAttachedFiles());
        return { fileIds: await attachedFiles.idsFor(attachments, chatId, asSender) };
      },
    },
    gifEnclosure,
  ],
};
