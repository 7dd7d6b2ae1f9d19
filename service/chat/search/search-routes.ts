import { randomUUID } from 'node:crypto';

import type { RecentFile, RecentSearchSummary, SearchFilter } from '@common/protocol/search-records';

import { Database } from '../../core/database';
import { Call, Endpoints } from '../../core/endpoints';
import { isCount, isFlag, isIdList, isLongText, isText, readFields } from '../../core/fields';
import { badRequest } from '../../core/http-error';
import { pageSize } from '../../core/paging';
import { LibrarySight } from '../../library/library-sight';
import { nextTime, normalizedTime } from '../clock';
import { findMessages } from '../messages/message';
import { FileRow, fileOf, searchFiles, searchMessages } from './search';

/** For so many milliseconds after a search, one that continues its text replaces it among the recent ones. */
const STILL_TYPING = 30_000;

/** The age in days up to which the summary shows files and mentions. */
const RECENT_DAYS = 7;

const LONGEST_TEXT = 500;

export function searchRoutes(on: Endpoints): void {
  on.post('/search/messages', (call) => {
    const { context, caller } = call;
    const filter = filterOf(call);
    // Clients search for files at the same time, which counts no second time: it may come after the person has removed
    // the search from the recent ones.
    if (filter.searchText && filter.skip === 0) {
      remember(context.db, caller.userId, filter.searchText);
    }
    return searchMessages(context.db, caller.userId, filter);
  });
  on.post('/search/files', (call) => searchFiles(call, filterOf(call)));

  on.get('/search/recents/summary', (call): RecentSearchSummary => {
    const { context, caller, query } = call;
    const { userId } = caller;
    const sight = new LibrarySight(context, caller);
    return {
      searches: context.db.all<{ id: string; searchText: string }>(
        `SELECT id, text AS searchText FROM recent_searches WHERE user_id = ?
         ORDER BY searched_at DESC LIMIT ?`,
        userId,
        pageSize(query['searchesCount'] ?? '5'),
      ),
      sentFiles: recentFiles(call, '=', sight),
      receivedFiles: recentFiles(call, '<>', sight),
      mentions: findMessages(
        context.db,
        `id IN (
           SELECT message_id FROM mentions JOIN chats ON chats.id = chat_id
           WHERE user_id = ?1 AND mentions.created_at >= ?3 AND archived_at IS NULL
             AND members_id IN (SELECT place_id FROM memberships WHERE user_id = ?1))
         ORDER BY created_at DESC LIMIT ?2`,
        userId,
        pageSize(query['maxMentionsCount'] ?? '10'),
        startOfRecent(),
      ),
    };
  });

  on.delete('/search/recents', ({ context, caller }) => {
    context.db.run('DELETE FROM recent_searches WHERE user_id = ?', caller.userId);
  });
  on.delete('/search/recents/:searchId', ({ context, caller, params }) => {
    context.db.run(
      'DELETE FROM recent_searches WHERE user_id = ? AND id = ?',
      caller.userId,
      params.searchId,
    );
  });
}

function filterOf({ body }: Call): SearchFilter {
  const fields = readFields(body, {
    searchText: isLongText,
    fromUserIds: isIdList,
    spaceIds: isIdList,
    channelIds: isIdList,
    includeDms: isFlag,
    fromDateTime: isText,
    toDateTime: isText,
    skip: isCount,
    top: isCount,
  });
  const time = (text: string | undefined) => {
    const normalized = text && normalizedTime(text);
    if (text && !normalized) {
      throw badRequest('The filter holds something that is no time.');
    }
    return normalized || undefined;
  };
  return {
    searchText: fields.searchText?.trim().slice(0, LONGEST_TEXT) ?? '',
    fromUserIds: fields.fromUserIds ?? [],
    spaceIds: fields.spaceIds ?? [],
    channelIds: fields.channelIds ?? [],
    includeDms: fields.includeDms ?? false,
    fromDateTime: time(fields.fromDateTime),
    toDateTime: time(fields.toDateTime),
    skip: fields.skip ?? 0,
    top: pageSize(String(fields.top ?? 10)),
  };
}

const startOfRecent = () => new Date(Date.now() - RECENT_DAYS * 24 * 60 * 60_000).toISOString();

/** A search that is run again keeps its id, by which the person may just be removing it. */
function remember(db: Database, userId: string, text: string): void {
  const known = db.get<{ id: string }>(
    'SELECT id FROM recent_searches WHERE user_id = ? AND text = ?',
    userId,
    text,
  );
  db.run(
    `DELETE FROM recent_searches
     WHERE user_id = ?1 AND (text = ?2 OR (searched_at > ?3 AND instr(?2, text) = 1))`,
    userId,
    text,
    new Date(Date.now() - STILL_TYPING).toISOString(),
  );
  db.run(
    'INSERT INTO recent_searches (id, user_id, text, searched_at) VALUES (?, ?, ?, ?)',
    known?.id ?? randomUUID(),
    userId,
    text,
    nextTime(),
  );
}

/**
 * The newest files that the person shared, or that others shared with them. A file of the library counts once, where
 * it was shared last, and only for those who may see it there.
 */
function recentFiles(call: Call, isOwn: '=' | '<>', sight: LibrarySight): RecentFile[] {
  const { context, caller, query } = call;
  return context.db
    .all<FileRow & { space_id: string | null; chat_id: string; message_id: string }>(
      `SELECT shown_files.record, library_file_id, space_id, chat_id, message_id, max(listed_at) AS shared_at
       FROM shown_files JOIN chats ON chats.id = chat_id
       WHERE uploaded_by ${isOwn} ?1 AND listed_at >= ?3
         AND (library_file_id IS NULL OR library_file_id IN (SELECT value FROM json_each(?4)))
         AND shown_files.record ->> 'uploadStatus' <> 'InError'
         -- Reads only the files of these chats, and not those of all.
         AND shown_files.chat_id IN (
           SELECT chats.id FROM memberships JOIN chats ON members_id = place_id
           WHERE user_id = ?1 AND archived_at IS NULL)
       GROUP BY coalesce(library_file_id, shown_files.id)
       ORDER BY shared_at DESC LIMIT ?2`,
      caller.userId,
      pageSize(query['maxFilesCount'] ?? '15'),
      startOfRecent(),
      JSON.stringify(sight.filesNamed('')),
    )
    .map((row) => ({
      ...fileOf(call, row, sight),
      ...(row.space_id && { spaceId: row.space_id }),
      channelId: row.chat_id,
      messageId: row.message_id,
    }));
}
