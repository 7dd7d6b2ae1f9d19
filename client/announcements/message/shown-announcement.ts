import { MessageBlockType } from '@common/protocol/chat-enums';
import { Announcement, ChatMessage, MessageAttachment, MessageBlock } from '@common/protocol/chat-records';

const GONE: readonly MessageBlock[] = [
  { type: MessageBlockType.Text, text: 'Original message has been deleted' },
];

interface ShownAnnouncement {
  readonly body: readonly MessageBlock[];
  readonly attachments: readonly MessageAttachment[];
}

const idIn = ({ body }: ChatMessage) =>
  body.find(({ type }) => type === MessageBlockType.AnnouncementMessageBlock)?.announcementId;

export const hasAnnouncement = (message: ChatMessage): boolean => idIn(message) !== undefined;

/** What a message shows of its announcement. */
export function announcementIn(message: ChatMessage): ShownAnnouncement {
  const id = idIn(message);
  const shown: Announcement | undefined = message.announcements?.find((one) => one.id === id);
  return shown && shown.status !== 'Deleted'
    ? { body: shown.body, attachments: shown.attachments ?? [] }
    : { body: GONE, attachments: [] };
}
