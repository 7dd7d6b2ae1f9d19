import { inject } from '@angular/core';

import '@client/chat/conversation/message/content/message-part';
import '@client/chat/conversation/panels/panel';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { ChatMessage } from '@client/core/records/chat-records';
import { importAgain } from '@client/core/utils/async/import-again';
import { Folder_Outline } from '@client/ui-kit/icons';

import { filesHeight } from './message/attachment-layout';
import { CollapsedAttachmentsService } from './message/collapsed-attachments.service';

const isCollapsed = ({ id, chatId }: ChatMessage) =>
  inject(CollapsedAttachmentsService).getCollapsedAttachmentsForChannel(chatId)().has(id);

/** Pictures, documents, sound and video in conversations. */
export const files: Feature = {
  panels: [
    {
      order: 30,
      path: 'files',
      flags: [FeatureFlag.EnableFileLibrary],
      load: () =>
        importAgain(() => import('./panel/channel-files.component')).then((m) => m.ChannelFilesComponent),
      button: { name: 'Files', icon: Folder_Outline },
    },
  ],
  messageParts: [
    {
      order: 60,
      isIn: ({ attachments = [] }) => attachments.length > 0,
      load: () =>
        importAgain(() => import('./message/message-files.component')).then((m) => m.MessageFilesComponent),
      height: (message, width) => filesHeight(message.attachments ?? [], width, isCollapsed(message)),
      heightKey: (message) => (isCollapsed(message) ? 'collapsed' : ''),
      text: ({ attachments = [] }) =>
        attachments.length > 1 ? `${attachments.length} files` : (attachments[0]?.fileName ?? ''),
    },
  ],
};
