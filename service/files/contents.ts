import { Database } from '../core/database';

export const addContent = (db: Database, id: string): void => {
  db.run('INSERT INTO contents (id) VALUES (?)', id);
};

export const hasContent = (db: Database, id: string): boolean =>
  db.get('SELECT id FROM contents WHERE id = ?', id) !== undefined;

export const deleteContent = (db: Database, id: string): void => {
  db.run('DELETE FROM contents WHERE id = ?', id);
};

/** Gives the content to another file, with all that was made from it. */
export const moveContent = (db: Database, from: string, to: string): void => {
  db.run('UPDATE contents SET id = ? WHERE id = ?', to, from);
};

/** A piece that arrives again takes the place of the first. */
export function saveChunk(db: Database, id: string, position: number, content: Uint8Array): void {
  db.run(
    'INSERT OR REPLACE INTO content_chunks (content_id, position, content) VALUES (?, ?, ?)',
    id,
    position,
    content,
  );
}

export const dropChunks = (db: Database, id: string): void => {
  db.run('DELETE FROM content_chunks WHERE content_id = ?', id);
};

export function* contentOf(db: Database, id: string): Generator<Uint8Array> {
  for (let position = 0; ; position++) {
    const chunk = db.get<{ content: Uint8Array }>(
      'SELECT content FROM content_chunks WHERE content_id = ? AND position = ?',
      id,
      position,
    );
    if (!chunk) {
      return;
    }
    yield chunk.content;
  }
}

/** Whether all pieces have arrived. */
export function isWhole(db: Database, id: string, totalSize: number): boolean {
  const pieces = db.get<{ size: number; count: number; last: number }>(
    `SELECT coalesce(sum(length(content)), 0) AS size, count(*) AS count, coalesce(max(position), -1) AS last
     FROM content_chunks WHERE content_id = ?`,
    id,
  );
  return pieces?.size === totalSize && pieces.count === pieces.last + 1;
}
