import { randomUUID } from 'node:crypto';

import type { AuditEventStatus, FileAuditAction } from '@common/protocol/audit-records';
import type { MessageAttachment } from '@common/protocol/chat-records';

import type { Chat } from '../chat/chats/chat';
import { nextTime } from '../chat/clock';
import { fold } from '../core/database';
import type { Call } from '../core/endpoints';
import { StoredLibraryFile, libraryFileById } from '../library/library';
import type { LibrarySight } from '../library/library-sight';
import { userById } from '../people/users';
import { addressOf } from './sign-in-log';

/** A chat, whose threads count as the chat itself, or a folder of the library by its path. */
export type FilePlace = { readonly chatId: string } | { readonly folder: string };

interface FileDeed {
  readonly action: FileAuditAction;
  readonly file: { readonly id: string; readonly fileName: string };
  readonly where: FilePlace;
  readonly from?: FilePlace;
  readonly formerName?: string;
  /** Whether it was done with a copy in a chat, which follows the library's file. */
  readonly isLinkedCopy?: boolean;
  readonly status?: AuditEventStatus;
}

type Actor = Pick<Call, 'context' | 'caller' | 'reply'>;

export const inChat = ({ membersId }: Pick<Chat, 'membersId'>): FilePlace => ({ chatId: membersId });
export const inFolder = (sight: LibrarySight, folderId: string | null): FilePlace => ({
  folder: `/${sight
    .pathOf(folderId)
    .map(({ name }) => name)
    .join('/')}`,
});
export const libraryFile = ({ id, facts }: StoredLibraryFile): FileDeed['file'] => ({
  id,
  fileName: facts.fileName,
});

const columnsOf = (place: FilePlace | undefined) => [
  place && 'chatId' in place ? place.chatId : null,
  place && 'folder' in place ? place.folder : null,
];

/** Notes what somebody does with a file. Only a request that succeeds leaves a trace. */
export function noteFile({ context, caller, reply }: Actor, deed: FileDeed): void {
  const { action, file, where, from, formerName, isLinkedCopy = false, status = 'Success' } = deed;
  const user = userById(context, caller.userId);
  const name = user?.fullName ?? user?.email ?? '';
  context.db.run(
    `INSERT INTO file_events
       (id, org_id, user_id, name, action, file_id, file_name, former_file_name, chat_id, folder, former_chat_id,
        former_folder, is_linked_copy, status, happened_at, ip_address, words)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    randomUUID(),
    caller.orgId,
    caller.userId,
    name,
    action,
    file.id,
    file.fileName,
    formerName ?? null,
    ...columnsOf(where),
    ...columnsOf(from),
    Number(isLinkedCopy),
    status,
    nextTime(),
    addressOf(reply.request),
    fold([name, user?.email, file.fileName, formerName].join(' ')),
  );
}

/** Notes that the content of a file was given out. What a message plays by itself, nobody has opened. */
export function noteAccess(
  call: Actor,
  intent: unknown,
  deed: Pick<FileDeed, 'file' | 'where' | 'isLinkedCopy'>,
): void {
  if (intent !== 'inline') {
    noteFile(call, { ...deed, action: intent === 'view' ? 'Viewed' : 'Downloaded' });
  }
}

/** Notes that files have been removed from a message. Of a linked file only the copy goes. */
export function noteDeleted(call: Actor, chat: Chat, attachments: readonly MessageAttachment[] = []): void {
  for (const { chatFileId, libraryFileId, fileName } of attachments) {
    const linked = libraryFileId ? libraryFileById(call.context.db, libraryFileId) : undefined;
    // Once the library's file has gone, nobody knows its name, and its own deletion is noted.
    if (linked || !libraryFileId) {
      noteFile(call, {
        action: 'Deleted',
        file: linked ? libraryFile(linked) : { id: chatFileId, fileName },
        where: inChat(chat),
        isLinkedCopy: Boolean(linked),
      });
    }
  }
}

/** Lets a file keep its history when the library takes it over from a chat. */
export function continueHistory({ context }: Actor, chatFileId: string, libraryFileId: string): void {
  context.db.run('UPDATE file_events SET file_id = ? WHERE file_id = ?', libraryFileId, chatFileId);
}
