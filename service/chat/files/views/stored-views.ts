import { Database } from '../../../core/database';

/** A thumbnail is a WebP picture, a preview is the PDF of an Office document. */
export type ViewKind = 'thumbnail' | 'preview';

/** Null if the view can't be made, `undefined` if nobody has tried yet. */
export const findView = (db: Database, fileId: string, kind: ViewKind): Uint8Array | null | undefined =>
  db.get<{ content: Uint8Array | null }>(
    'SELECT content FROM chat_file_views WHERE file_id = ? AND kind = ?',
    fileId,
    kind,
  )?.content;

export function saveView(db: Database, fileId: string, kind: ViewKind, content: Uint8Array | null): void {
  db.run(
    'INSERT OR REPLACE INTO chat_file_views (file_id, kind, content) VALUES (?, ?, ?)',
    fileId,
    kind,
    content,
  );
}
