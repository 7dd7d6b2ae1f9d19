import { Database } from '../../core/database';

/** A thumbnail is a WebP picture, a preview is the PDF of an Office document. */
export type ViewKind = 'thumbnail' | 'preview';

/** The stored view; null if it can't be made, `undefined` if nobody has tried yet. */
export const findView = (db: Database, contentId: string, kind: ViewKind): Uint8Array | null | undefined =>
  db.get<{ content: Uint8Array | null }>(
    'SELECT content FROM content_views WHERE content_id = ? AND kind = ?',
    contentId,
    kind,
  )?.content;

export function saveView(db: Database, contentId: string, kind: ViewKind, content: Uint8Array | null): void {
  db.run(
    'INSERT OR REPLACE INTO content_views (content_id, kind, content) VALUES (?, ?, ?)',
    contentId,
    kind,
    content,
  );
}
