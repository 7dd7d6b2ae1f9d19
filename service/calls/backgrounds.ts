import { randomUUID } from 'node:crypto';

import { measurePicture } from '@common/files/picture-size';
import type { CallBackground } from '@common/protocol/call-records';

import { requireOwnerOrAdmin } from '../accounts/rights';
import { MOST_PIXELS, smallPicture } from '../files/views/small-picture';
import { Call, Endpoints } from '../core/endpoints';
import { isLongText, isText, requiredField } from '../core/fields';
import { found } from '../core/http-error';
import { pictureError, readPicture } from '../core/picture';

interface Files {
  readonly mime_type: string;
  readonly content: Uint8Array;
  readonly thumbnail: Uint8Array | null;
}

const MAX_BYTES = 10 * 1024 * 1024;

/** The picture that a person can put behind themselves in calls. It follows them into every org. */
export function personBackgroundRoutes(on: Endpoints): void {
  const path = '/user/calls/backgroundImage';
  const own = (call: Call) => found(listOf(call, call.caller.personId)[0], 'There is no picture yet.');

  on.get(path, own);
  on.get(`${path}/image`, (call) => sendImage(call, own(call)));
  on.get(`${path}/thumbnail`, (call) => sendThumbnail(call, own(call)));
  on.create(path, (call) => {
    const { personId } = call.caller;
    const id = add(call, personId);
    call.context.db.run('DELETE FROM call_backgrounds WHERE owner_id = ? AND id <> ?', personId, id);
    return id;
  });
  on.delete(path, (call) => remove(call, own(call)));
}

/** The pictures that an org offers its members for their calls. */
export function orgBackgroundRoutes(on: Endpoints): void {
  const path = '/calls/backgroundImages';
  const one = (call: Call<'imageId'>) =>
    found(
      listOf(call, call.caller.orgId).find(({ id }) => id === call.params.imageId),
      'There is no such picture.',
    );

  on.get(path, (call) => listOf(call, call.caller.orgId));
  on.get(`${path}/:imageId/image`, (call) => sendImage(call, one(call)));
  on.get(`${path}/:imageId/thumbnail`, (call) => sendThumbnail(call, one(call)));
  on.create(path, (call) => {
    requireOwnerOrAdmin(call.context, call.caller);
    return add(call, call.caller.orgId);
  });
  on.delete(`${path}/:imageId`, (call) => {
    requireOwnerOrAdmin(call.context, call.caller);
    remove(call, one(call));
  });
}

const listOf = ({ context }: Call, ownerId: string) =>
  context.db.all<CallBackground>(
    'SELECT id, name FROM call_backgrounds WHERE owner_id = ? ORDER BY rowid',
    ownerId,
  );

const filesOf = ({ context }: Call, { id }: CallBackground) =>
  found(context.db.get<Files>('SELECT * FROM call_backgrounds WHERE id = ?', id));

function add({ context, body }: Call, ownerId: string): string {
  const { type, content } = readPicture(requiredField(body, 'imageData', isLongText));
  if (content.length > MAX_BYTES) {
    throw pictureError(413, 'The picture may have at most 10 MB.');
  }
  const { width = 0, height = 0 } = measurePicture(content);
  if (width * height > MOST_PIXELS) {
    throw pictureError(413, 'The picture may have at most 50 million pixels.');
  }
  const id = randomUUID();
  context.db.run(
    'INSERT INTO call_backgrounds (id, owner_id, name, mime_type, content) VALUES (?, ?, ?, ?, ?)',
    id,
    ownerId,
    requiredField(body, 'name', isText),
    type,
    content,
  );
  return id;
}

function remove({ context }: Call, { id }: CallBackground): void {
  context.db.run('DELETE FROM call_backgrounds WHERE id = ?', id);
}

function sendImage(call: Call, background: CallBackground): Buffer {
  const { mime_type, content } = filesOf(call, background);
  call.reply.type(mime_type);
  return Buffer.from(content);
}

/** Sends the small picture, which is made when somebody first asks for it. */
async function sendThumbnail(call: Call, background: CallBackground): Promise<Buffer> {
  const { content, thumbnail } = filesOf(call, background);
  const small = thumbnail ?? found((await smallPicture(content).catch(() => undefined))?.thumbnail);
  if (!thumbnail) {
    call.context.db.run('UPDATE call_backgrounds SET thumbnail = ? WHERE id = ?', small, background.id);
  }
  call.reply.type('image/webp');
  return Buffer.from(small);
}
