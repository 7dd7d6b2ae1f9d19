import { Announcement, ChatMessage, MessageAttachment } from '@common/protocol/chat-records';

/** Messages carry copies of the announcements that they show. */
export const shows =
  (announcementId: string) =>
  ({ announcements }: ChatMessage): boolean =>
    announcements?.some(({ id }) => id === announcementId) ?? false;

export const showsDeleted = ({ announcements }: ChatMessage): boolean =>
  announcements?.some(({ status }) => status === 'Deleted') ?? false;

export const withAnnouncement =
  ({ id, body, attachments, status }: Announcement) =>
  (message: ChatMessage): ChatMessage => ({
    ...message,
    announcements: message.announcements?.map((copy) =>
      copy.id === id ? { id, body, attachments, status } : copy,
    ),
  });

/** The announcement with news about one of its files. */
export function withFileNews(
  announcement: Announcement,
  fileId: string,
  change: (file: MessageAttachment) => MessageAttachment,
): Announcement {
  const { attachments } = announcement;
  return {
    ...announcement,
    attachments: attachments?.map((file) => (file.chatFileId === fileId ? change(file) : file)),
  };
}
