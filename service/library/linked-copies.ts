import type { LibraryLinkedCopy } from '@common/protocol/library-records';

import { Database } from '../core/database';

interface CopyRow {
  readonly chatId: string;
  readonly type: string;
  readonly messageId: string;
  readonly parentId: string | null;
  readonly sharedBy: string;
  readonly sharedAt: string;
  readonly isMember: number;
}

/** The messages that carry any of these files: those that a person can read, and how many there are in all. */
export function linkedCopiesOf(
  db: Database,
  fileIds: readonly string[],
  userId: string,
): { readonly copies: readonly LibraryLinkedCopy[]; readonly count: number } {
  const rows = db.all<CopyRow>(
    `SELECT coalesce(chats.parent_id, chats.id) AS chatId, chats.type, message_id AS messageId,
       iif(chats.parent_id IS NULL, NULL, chats.id) AS parentId, author_id AS sharedBy,
       messages.created_at AS sharedAt,
       EXISTS (SELECT 1 FROM memberships WHERE place_id = members_id AND user_id = ?2) AS isMember
     FROM chat_files JOIN messages ON messages.id = message_id JOIN chats ON chats.id = chat_files.chat_id
     WHERE library_file_id IN (SELECT value FROM json_each(?1)) AND archived_at IS NULL
     ORDER BY messages.created_at DESC`,
    JSON.stringify(fileIds),
    userId,
  );
  return { copies: rows.filter(({ isMember }) => isMember).map(toCopy), count: rows.length };
}

const toCopy = ({ chatId, type, messageId, parentId, sharedBy, sharedAt }: CopyRow): LibraryLinkedCopy => ({
  chatId,
  chatType: type === 'Direct' ? 'Direct' : 'Channel',
  messageId,
  ...(parentId && { threadId: parentId }),
  sharedByUserId: sharedBy,
  sharedDateTime: sharedAt,
});
