import type { ChatMessage } from '@common/protocol/chat-records';

import { directMessageOf } from '../chat/chats/making-chats';
import { chatById } from '../chat/chats/chat';
import { findMessages } from '../chat/messages/message';
import { postMessage, removeMessage } from '../chat/messages/posting';
import { inBackground } from '../core/background';
import { ServiceContext } from '../core/context';
import { Work, ownWork } from '../core/work';
import { orgById } from '../orgs/orgs';
import { StoredAnnouncement, findAnnouncements, publicRecord } from './announcement';

/** The time for which deliveries run in one go, while others wait for the service. */
const SLICE_MS = 8;
/** The pause after that, which leaves as much time to everybody else. */
const PAUSE_MS = 8;
/** The pause after a failure, such as a full disk. */
const LONG_PAUSE_MS = 60_000;

interface Due {
  readonly announcementId: string;
  readonly userId: string;
  readonly messageId: string | null;
}

/** Writes announcements into the chats of their recipients, and removes them when they are deleted. */
export class Deliveries {
  private timer: NodeJS.Timeout | undefined;

  constructor(private readonly context: ServiceContext) {
    // Goes on with what was left when the service last stopped.
    this.start();
  }

  start(pause = PAUSE_MS): void {
    this.timer ??= setTimeout(() => void inBackground(() => this.go()), pause).unref();
  }

  stop(): void {
    clearTimeout(this.timer);
  }

  private go(): void {
    this.timer = undefined;
    const end = performance.now() + SLICE_MS;
    let due: Due | undefined;
    let pause = LONG_PAUSE_MS;
    try {
      while (performance.now() < end && (due = this.next())) {
        this.settle(due);
      }
      pause = PAUSE_MS;
    } finally {
      if (due) {
        this.start(pause);
      }
    }
  }

  private next(): Due | undefined {
    return this.context.db.get<Due>(
      `SELECT announcement_id AS announcementId, user_id AS userId, message_id AS messageId
       FROM announcement_recipients WHERE is_due LIMIT 1`,
    );
  }

  /** Notes in the same transaction what is done: whenever the service ends, nobody gets an announcement twice. */
  private settle({ announcementId, userId, messageId }: Due): void {
    const { db } = this.context;
    const note = (message?: ChatMessage) =>
      db.run(
        `UPDATE announcement_recipients SET is_due = 0, message_id = ?, chat_id = ?
         WHERE announcement_id = ? AND user_id = ?`,
        message?.id ?? null,
        message?.chatId ?? null,
        announcementId,
        userId,
      );
    try {
      db.transaction(() => {
        const [announcement] = findAnnouncements(db, 'id = ?', announcementId);
        const work = ownWork(this.context);
        if (announcement?.status === 'Published') {
          note(deliver(work, announcement, userId));
        } else {
          withdraw(work, messageId);
          note();
        }
      });
    } catch (error) {
      // Only logged, since the others still have to get theirs.
      console.error(`The announcement ${announcementId} could not reach ${userId}:`, error);
      note();
    }
  }
}

function deliver(work: Work, announcement: StoredAnnouncement, userId: string): ChatMessage {
  const { context } = work;
  const { zibUserId = '' } = orgById(context, announcement.orgId);
  const chat = directMessageOf(work, announcement.orgId, [userId, zibUserId], zibUserId);
  return postMessage(
    work,
    { chat, channel: chat },
    {
      userId: zibUserId,
      body: [{ type: 'AnnouncementMessageBlock', announcementId: announcement.id }],
      announcements: [publicRecord(context.db, announcement)],
    },
  );
}

/** Clients take the message away themselves, so that nobody loses what they are just reading. */
function withdraw(work: Work, messageId: string | null): void {
  const { db } = work.context;
  const [message] = findMessages(db, 'id = ?', messageId ?? '');
  const chat = message && chatById(db, message.chatId);
  if (message && chat) {
    removeMessage(work, chat, message);
  }
}
