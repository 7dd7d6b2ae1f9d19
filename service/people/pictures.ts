import { FastifyInstance } from 'fastify';

import { Database } from '../core/database';
import { Call } from '../core/endpoints';
import { isLongText, requiredField } from '../core/fields';
import { found } from '../core/http-error';
import { Picture, readSmallPicture } from '../core/picture';

/**
 * Stores the picture of a user or an org. Its version grows each time and is a part of the address that
 * clients use.
 */
export function storePicture(db: Database, ownerId: string, { type, content }: Picture): void {
  db.run(
    `INSERT INTO pictures (owner_id, version, mime_type, content) VALUES (?1, 1, ?2, ?3)
     ON CONFLICT DO UPDATE SET version = version + 1, mime_type = ?2, content = ?3`,
    ownerId,
    type,
    content,
  );
}

/** Stores the picture that a request brings. */
export const storeSentPicture = ({ context, body }: Call, ownerId: string): void =>
  storePicture(context.db, ownerId, readSmallPicture(requiredField(body, 'imageData', isLongText)));

export function removePicture(db: Database, ownerId: string): void {
  db.run('DELETE FROM pictures WHERE owner_id = ?', ownerId);
}

/** Anybody who knows the id can read a picture, because pages show them without sending a token. */
export function pictureRoutes(app: FastifyInstance, db: Database): void {
  app.get<{ Params: { ownerId: string }; Querystring: { v?: string; version?: string } }>(
    '/pictures/:ownerId',
    (request, reply) => {
      const picture = found(
        db.get<{ mime_type: string; content: Uint8Array }>(
          'SELECT mime_type, content FROM pictures WHERE owner_id = ?',
          request.params.ownerId,
        ),
      );
      const isVersioned = Boolean(request.query.v ?? request.query.version);
      return reply
        .header('Cache-Control', isVersioned ? 'public, max-age=31536000, immutable' : 'no-cache')
        .type(picture.mime_type)
        .send(Buffer.from(picture.content));
    },
  );
}
