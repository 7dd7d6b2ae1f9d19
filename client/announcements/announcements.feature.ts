import { inject } from '@angular/core';

import { MessageHeightEstimator } from '@client/chat/conversation/list/rows/message-height-estimator';
import '@client/chat/conversation/message/content/message-part';
import { MessageFormatConverter } from '@client/chat/format/message-format-converter';
import { MentionNames } from '@client/chat/mentions/mention-names';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { filesHeight } from '@client/files/message/attachment-layout';
import { CollapsedAttachmentsService } from '@client/files/message/collapsed-attachments.service';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { Bullhorn_Fill } from '@client/ui-kit/icons';
import { ChatMessage } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { announcementIn, hasAnnouncement } from './message/shown-announcement';

const mayWrite = () => inject(AuthFacade).hasPermission(Permission.HalvioAdmin)();
const isCollapsed = (message: ChatMessage) => inject(CollapsedAttachmentsService).isCollapsed(message);

/** News for everybody in an org: how they are written, and how they show in the chats of those who get them. */
export const announcements: Feature = {
  messageParts: [
    {
      order: 70,
      isIn: hasAnnouncement,
      load: () =>
        importAgain(() => import('./message/announcement-message.component')).then(
          (m) => m.AnnouncementMessageComponent,
        ),
      height: (message, width) => {
        const { body, attachments } = announcementIn(message);
        const files = attachments.length > 0 ? filesHeight(attachments, width, isCollapsed(message)) : 0;
        return inject(MessageHeightEstimator).textHeight(body, width) + files;
      },
      heightKey: (message) => (isCollapsed(message) ? 'folded' : 'open'),
      text: (message) =>
        MessageFormatConverter.toString(announcementIn(message), inject(MentionNames).current()),
    },
  ],
  adminPages: [
    {
      order: 70,
      alias: AdminNavAliases.Announcements,
      isShown: mayWrite,
      link: { name: 'Announcements', icon: Bullhorn_Fill },
      load: () =>
        importAgain(() => import('./list/announcements-list.component')).then(
          (m) => m.AnnouncementsListComponent,
        ),
    },
    {
      order: 71,
      alias: AdminNavAliases.AnnouncementDetails,
      isShown: mayWrite,
      load: () =>
        importAgain(() => import('./editor/announcement-details.component')).then(
          (m) => m.AnnouncementDetailsComponent,
        ),
    },
  ],
};
