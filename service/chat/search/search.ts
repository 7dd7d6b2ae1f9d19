import type { ChatFile, ChatMessage } from '@client/core/records/chat-records';
import type { SearchFilter, SearchResult, SearchResultsPage } from '@client/core/records/search-records';

import { Database, fold } from '../../core/database';

/** Stands around matched terms, so that clients can highlight them. */
const MARK = '**';

interface Hit {
  readonly id: string;
  readonly chat_id: string;
  readonly space_id: string | null;
  readonly message_id: string;
  readonly excerpt: string;
  readonly record: string;
}

/**
 * The conversations that the person may read and the filter names, by the bound values: person, chats,
 * spaces, whether direct messages count, authors, and the two ends of the time.
 */
const WITHIN = `
  chats.members_id IN (SELECT place_id FROM memberships WHERE user_id = ?1) AND chats.archived_at IS NULL
  AND CASE WHEN ?2 <> '[]'
    THEN chats.id IN (SELECT value FROM json_each(?2)) OR parent_id IN (SELECT value FROM json_each(?2))
    ELSE chats.space_id IN (SELECT value FROM json_each(?3)) OR (chats.space_id IS NULL AND ?4 = 1) END
  AND (?5 = '[]' OR author_id IN (SELECT value FROM json_each(?5)))
  AND messages.created_at >= ?6 AND messages.created_at <= ?7`;

const within = (userId: string, filter: SearchFilter) => [
  userId,
  JSON.stringify(filter.channelIds),
  JSON.stringify(filter.spaceIds),
  Number(filter.includeDms),
  JSON.stringify(filter.fromUserIds),
  filter.fromDateTime ?? '',
  filter.toDateTime ?? '~',
];

/** Every word has to occur; the star lets each one also match as the beginning of a longer word. */
const matchOf = (text: string) => (text.match(/[\p{L}\p{N}]+/gu) ?? []).map((word) => `"${word}"*`).join(' ');

export function searchMessages(db: Database, userId: string, filter: SearchFilter): SearchResultsPage {
  const match = matchOf(filter.searchText);
  if (!match) {
    return { results: [], totalCount: 0 };
  }
  const from = `
    FROM message_texts JOIN messages ON messages.rowid = message_texts.rowid
      JOIN chats ON chats.id = messages.chat_id
    WHERE message_texts MATCH ?8 AND ${WITHIN}`;
  const hits = db.all<Hit>(
    `SELECT messages.id, messages.chat_id, space_id, messages.id AS message_id, messages.record,
       snippet(message_texts, 0, '${MARK}', '${MARK}', '…', 16) AS excerpt
     ${from} ORDER BY messages.created_at DESC LIMIT ?9 OFFSET ?10`,
    ...within(userId, filter),
    match,
    filter.top,
    filter.skip,
  );
  return {
    results: hits.map((hit) => ({ ...toResult(hit), message: JSON.parse(hit.record) as ChatMessage })),
    totalCount: count(db, from, ...within(userId, filter), match),
  };
}

/** Files are found by any part of their name. */
export function searchFiles(db: Database, userId: string, filter: SearchFilter): SearchResultsPage {
  const text = fold(filter.searchText.trim());
  const from = `
    FROM chat_files JOIN messages ON messages.id = message_id JOIN chats ON chats.id = chat_files.chat_id
    WHERE instr(fold(chat_files.record ->> 'fileName'), ?8) > 0
      AND chat_files.record ->> 'uploadStatus' <> 'InError' AND ${WITHIN}`;
  const hits = db.all<Hit>(
    `SELECT chat_files.id, chat_files.chat_id, space_id, message_id, chat_files.record,
       chat_files.record ->> 'fileName' AS excerpt
     ${from} ORDER BY listed_at DESC LIMIT ?9 OFFSET ?10`,
    ...within(userId, filter),
    text,
    filter.top,
    filter.skip,
  );
  return {
    results: hits.map((hit) => {
      const name = hit.excerpt.normalize();
      const start = fold(name).indexOf(text);
      const end = start + text.length;
      const marked = [name.slice(0, start), name.slice(start, end), name.slice(end)];
      return {
        ...toResult({ ...hit, excerpt: marked.join(MARK) }),
        chatFile: JSON.parse(hit.record) as ChatFile,
      };
    }),
    totalCount: count(db, from, ...within(userId, filter), text),
  };
}

const count = (db: Database, from: string, ...values: (string | number)[]) =>
  db.get<{ count: number }>(`SELECT count(*) AS count ${from}`, ...values)?.count ?? 0;

const toResult = (hit: Hit): SearchResult => ({
  searchResultId: hit.id,
  channelId: hit.chat_id,
  ...(hit.space_id && { spaceId: hit.space_id }),
  messageId: hit.message_id,
  searchHighlights: [hit.excerpt],
});
