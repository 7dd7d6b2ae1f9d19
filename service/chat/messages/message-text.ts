import { deltaToText, parseDelta } from '@common/messages/delta';
import { CurrentNames, markdownToText } from '@common/messages/plain-text';

import { Database } from '../../core/database';

/**
 * The text without formats, on one line, and with the names that people had when it was written. Emoji that `emojiOf`
 * doesn't know keep their names.
 */
export function plainText(db: Database, text: string, emojiOf?: (id: string) => string | undefined): string {
  const delta = parseDelta(text);
  const plain = delta ? deltaToText(delta, true) : markdownToText(text, currentNames(db), emojiOf);
  return plain.replace(/\s+/g, ' ').trim();
}

/** Of channels only the public ones: the text may be for somebody who can't open the others. */
function currentNames(db: Database): CurrentNames {
  const lookup = (sql: string) => ({ get: (id: string) => db.get<{ name: string }>(sql, id)?.name });
  const users = lookup("SELECT record ->> 'fullName' AS name FROM users WHERE id = ?");
  return {
    onlyFillGaps: true,
    usersMap: { get: (id) => ({ displayName: users.get(id) }) },
    groupNames: lookup('SELECT name FROM user_groups WHERE id = ?'),
    channelResolutions: {
      get: (id) => db.get("SELECT record ->> 'name' AS name FROM chats WHERE id = ? AND type = 'Public'", id),
    },
  };
}
