/*
 * Searches the log of file events and shapes the rows into entries for clients. AuditSearch brings
 * the conditions on org, period and text as well as sorting and paging; the filters for action,
 * file and place are added to it before it runs. The statement builds each place as JSON text,
 * which is parsed and stripped of nulls afterwards.
 */
import type { AuditLocation, FileAuditEntry } from '@common/protocol/audit-records';

import { Call } from '../core/endpoints';
import { isObject, isOneOf, isText, readFields, required } from '../core/fields';
import { AuditSearch } from './audit-search';

/** As the chat is now: nobody learns the name of a channel that has become private. */
const kindOf = (chat: 'here' | 'former') =>
  `CASE ${chat}.type WHEN 'Public' THEN 'PublicChannel' WHEN 'Private' THEN 'PrivateChannel'
     WHEN 'Direct' THEN 'DM' ELSE 'OrgLibrary' END`;

/**
 * A public channel gives its name and id. For other chats the name falls back to the folder, which
 * is NULL for an event in a chat, so no name comes out. Without a chat the joined columns are
 * NULL, which makes the kind 'OrgLibrary' and the name the folder's path.
 */
const placeOf = (chat: 'here' | 'former', folder: string) =>
  `json_object('kind', ${kindOf(chat)},
     'name', iif(${chat}.type = 'Public', ${chat}.record ->> 'name', ${folder}),
     'spaceName', (SELECT record ->> 'name' FROM spaces WHERE id = ${chat}.space_id),
     'channelId', iif(${chat}.type = 'Public', ${chat}.id, NULL))`;

/**
 * AuditSearch relies on the alias events and on the key EventDateTime, its default for sorting. A
 * former place is built only if a chat or folder was noted for it, else every event would seem to
 * have been moved.
 */
const FILE_EVENTS = {
  columns: `events.id AS auditEventId, user_id AS userId, events.name, action, file_id AS fileId,
    file_name AS fileName, former_file_name AS previousFileName, is_linked_copy AS linkedCopy, status,
    happened_at AS eventDateTime, ip_address AS ipAddress, ${placeOf('here', 'folder')} AS here,
    iif(coalesce(former_chat_id, former_folder) IS NULL, NULL, ${placeOf('former', 'former_folder')}) AS former`,
  from: `file_events AS events LEFT JOIN chats AS here ON here.id = events.chat_id
    LEFT JOIN chats AS former ON former.id = former_chat_id`,
  sortable: {
    Name: 'events.name COLLATE NOCASE',
    Action: 'events.action',
    FileName: 'events.file_name COLLATE NOCASE',
    EventDateTime: 'events.happened_at',
  },
};

/**
 * The row as SQLite returns it: flags are numbers, places are JSON text, and what is absent is
 * NULL.
 */
interface FileRow extends Omit<FileAuditEntry, 'where' | 'from' | 'linkedCopy' | 'previousFileName'> {
  readonly previousFileName: string | null;
  readonly linkedCopy: number;
  readonly here: string;
  readonly former: string | null;
}

/**
 * One unknown action fails the whole list. An empty list passes and then doesn't narrow the
 * search.
 */
const isActionList = (value: unknown): value is readonly string[] =>
  Array.isArray(value) &&
  value.every(isOneOf('Uploaded', 'Viewed', 'Downloaded', 'Updated', 'Moved', 'Deleted', 'Shared'));

export function searchFileEvents(call: Call): FileAuditEntry[] {
  const search = new AuditSearch(call);
  const fields = readFields(search.filter, { actions: isActionList, where: isObject, fileId: isText });
  if (fields.actions?.length) {
    // The list is bound as a single JSON text, so the statement needs one placeholder for two
    // actions as for seven.
    search.and('action IN (SELECT value FROM json_each(?))', JSON.stringify(fields.actions));
  }
  if (fields.fileId !== undefined) {
    search.and('file_id = ?', fields.fileId);
  }
  if (fields.where) {
    const { kind, channelId } = readFields(fields.where, {
      kind: isOneOf('PublicChannel', 'PrivateChannel', 'DM', 'OrgLibrary'),
      channelId: isText,
    });
    // Uses the same expression as the output, so the filter and the kind that is shown agree, even
    // after a channel has changed its type. Only the place of the event counts, not the one a file
    // came from.
    search.and(`${kindOf('here')} = ?`, required(kind, 'kind'));
    if (channelId !== undefined) {
      search.and('events.chat_id = ?', channelId);
    }
  }
  return search.run<FileRow>(FILE_EVENTS).map(toEntry);
}

const toEntry = ({ here, former, previousFileName, linkedCopy, ...row }: FileRow): FileAuditEntry => ({
  ...row,
  ...(previousFileName !== null && { previousFileName }),
  where: toPlace(here),
  ...(former !== null && { from: toPlace(former) }),
  linkedCopy: linkedCopy === 1,
});

/**
 * Drops the nulls that json_object writes for missing parts: a library folder keeps just its kind
 * and name, without spaceName or channelId.
 */
const toPlace = (text: string): AuditLocation =>
  Object.fromEntries(
    Object.entries(JSON.parse(text) as object).filter(([, value]) => value !== null),
  ) as unknown as AuditLocation;
