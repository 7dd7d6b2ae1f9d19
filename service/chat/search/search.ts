import type { ChatFile, ChatMessage } from '@common/protocol/chat-records';
import type { LibraryFileEntry } from '@common/protocol/library-records';
import type { SearchFilter, SearchResult, SearchResultsPage } from '@common/protocol/search-records';
import { foldAccents, piecesOf } from '@common/search/named';

import { Database } from '../../core/database';
import { Call } from '../../core/endpoints';
import { entryFor } from '../../library/library-entries';
import { LibrarySight } from '../../library/library-sight';
import { TERM_END, TERM_START, withMarks, withSigns } from './marked-text';
import { matchOf, withGaps, withoutGaps } from './search-words';

interface Hit {
  readonly id: string;
  readonly chat_id: string;
  readonly space_id: string | null;
  readonly message_id: string;
  readonly excerpt: string;
  readonly record: string;
}

export interface FileRow {
  readonly record: string;
  readonly library_file_id: string | null;
}

type FileHit = Omit<Hit, 'excerpt'> & FileRow;

/** The length of an excerpt. In scripts without blanks each letter counts as a word. */
const EXCERPT_WORDS = 16;
const EXCERPT_LETTERS = 48;

/** The conversations that the person may read and the filter names. */
const CHATS = `
  FROM chats
  WHERE members_id IN (SELECT place_id FROM memberships WHERE user_id = ?1) AND archived_at IS NULL
    AND (space_id IN (SELECT value FROM json_each(?3)) OR (space_id IS NULL AND ?4 = 1))
    AND (?2 = '[]' OR id IN (SELECT value FROM json_each(?2))
      OR parent_id IN (SELECT value FROM json_each(?2)))`;

/**
 * The condition for keys of messages in conversations that the person may read and the filter names. Its bound
 * values are: person, chats, spaces, whether direct messages count, authors, and the two ends of the time. It is
 * asked of every hit, so it leaves out what isn't chosen.
 */
const whereWithin = ({ fromUserIds, fromDateTime, toDateTime }: SearchFilter): string =>
  [
    `keys.chat IN (SELECT chats.rowid ${CHATS})`,
    fromUserIds.length &&
      'keys.author IN (SELECT rowid FROM users WHERE id IN (SELECT value FROM json_each(?5)))',
    fromDateTime && 'keys.created_at >= ?6',
    toDateTime && 'keys.created_at <= ?7',
  ]
    .filter(Boolean)
    .join(' AND ');

const within = (userId: string, filter: SearchFilter) => [
  userId,
  JSON.stringify(filter.channelIds),
  JSON.stringify(filter.spaceIds),
  Number(filter.includeDms),
  JSON.stringify(filter.fromUserIds),
  filter.fromDateTime ?? '',
  filter.toDateTime ?? '',
];

/** Newest first. Only the texts and keys of the hits are read, and the messages of this one page. */
export function searchMessages(db: Database, userId: string, filter: SearchFilter): SearchResultsPage {
  const match = matchOf(filter.searchText);
  if (!match) {
    return { results: [], totalCount: 0 };
  }
  const wordsIn = withGaps(filter.searchText) === filter.searchText ? EXCERPT_WORDS : EXCERPT_LETTERS;
  // The cross join has the texts looked through first.
  const from = `
    FROM message_texts CROSS JOIN message_keys AS keys ON keys.id = message_texts.rowid
    WHERE message_texts MATCH ?8 AND ${whereWithin(filter)}`;
  const hits = db.all<Hit>(
    `SELECT messages.id, chat_id, space_id, messages.id AS message_id, messages.record, excerpt
     FROM (
       SELECT message_texts.rowid AS number,
         snippet(message_texts, 0, '${TERM_START}', '${TERM_END}', '…', ${wordsIn}) AS excerpt
       ${from} ORDER BY message_texts.rowid DESC LIMIT ?9 OFFSET ?10
     ) JOIN messages ON messages.rowid = number JOIN chats ON chats.id = chat_id
     ORDER BY number DESC`,
    ...within(userId, filter),
    match,
    filter.top,
    filter.skip,
  );
  return {
    results: hits.map((hit) => ({
      ...toResult({ ...hit, excerpt: withSigns(hit.excerpt, filter.searchText) }),
      message: JSON.parse(hit.record) as ChatMessage,
    })),
    totalCount: count(db, from, ...within(userId, filter), match),
  };
}

/** Files are found by any parts of their name; what links to the library, only by those who may see it there. */
export function searchFiles(call: Pick<Call, 'context' | 'caller'>, filter: SearchFilter): SearchResultsPage {
  const { db } = call.context;
  const text = filter.searchText;
  const sight = new LibrarySight(call.context, call.caller);
  const values = [...within(call.caller.userId, filter), text, JSON.stringify(sight.filesNamed(text))];
  const from = `
    FROM shown_files JOIN messages ON messages.id = message_id
      JOIN message_keys AS keys ON keys.id = messages.rowid JOIN chats ON chats.rowid = keys.chat
    -- The first condition has only the files of these chats read. Without it, those of all would be.
    WHERE shown_files.chat_id IN (SELECT chats.id ${CHATS})
      AND (library_file_id IN (SELECT value FROM json_each(?9))
        OR (library_file_id IS NULL AND is_named(shown_files.record ->> 'fileName', ?8)))
      AND shown_files.record ->> 'uploadStatus' <> 'InError' AND ${whereWithin(filter)}`;
  const hits = db.all<FileHit>(
    `SELECT shown_files.id, shown_files.chat_id, space_id, message_id, shown_files.record, library_file_id
     ${from} ORDER BY listed_at DESC LIMIT ?10 OFFSET ?11`,
    ...values,
    filter.top,
    filter.skip,
  );
  return {
    results: hits.map((hit) => {
      const found = fileOf(call, hit, sight);
      const { fileName = '' } = 'chatFile' in found ? found.chatFile : found.libraryFile;
      return { ...toResult({ ...hit, excerpt: withTerms(fileName.normalize(), piecesOf(text)) }), ...found };
    }),
    totalCount: count(db, from, ...values),
  };
}

/** The file of a conversation, or the one of the library that it links to. */
export function fileOf(
  call: Pick<Call, 'context' | 'caller'>,
  { record, library_file_id }: FileRow,
  sight: LibrarySight,
): { readonly chatFile: ChatFile } | { readonly libraryFile: LibraryFileEntry } {
  const libraryFile = library_file_id && entryFor(call, library_file_id, sight);
  return libraryFile ? { libraryFile } : { chatFile: JSON.parse(record) };
}

/** Marks the pieces in a name as it is written, accents included. */
function withTerms(name: string, pieces: readonly string[]): string {
  const letters = [...name].map((letter) => ({ letter, plain: foldAccents(letter) }));
  const plain = letters.map((letter) => letter.plain).join('');
  const ranges = pieces.map((piece) => [plain.indexOf(piece), plain.indexOf(piece) + piece.length] as const);
  let at = 0;
  return letters
    .map((letter) => {
      const isTerm = ranges.some(([start, end]) => start <= at && at < end);
      at += letter.plain.length;
      return isTerm ? TERM_START + letter.letter + TERM_END : letter.letter;
    })
    .join('')
    .replaceAll(TERM_END + TERM_START, '');
}

const count = (db: Database, from: string, ...values: (string | number)[]) =>
  db.get<{ count: number }>(`SELECT count(*) AS count ${from}`, ...values)?.count ?? 0;

const toResult = (hit: Omit<Hit, 'record'>): SearchResult => ({
  searchResultId: hit.id,
  channelId: hit.chat_id,
  ...(hit.space_id && { spaceId: hit.space_id }),
  messageId: hit.message_id,
  searchHighlights: [withMarks(withoutGaps(hit.excerpt))],
});
