import { FastifyReply, FastifyRequest } from 'fastify';
import { Readable } from 'node:stream';

import type { ChatFile } from '@common/protocol/chat-records';

import { Database } from '../core/database';
import { isText } from '../core/fields';
import { badRequest } from '../core/http-error';
import { contentOf } from './contents';
import { readableName } from './readable-name';

const LARGEST_CHUNK = 4 * 1024 * 1024;

/** Whether a value can be the name of a file, which may be as long as file systems allow. */
export const isFileName = (value: unknown): value is string =>
  isText(value) && readableName(value).trim() !== '' && value.length <= 255;

export interface Chunk {
  readonly position: number;
  readonly content: Buffer;
}

/** Reads one piece of a file that may have at most `largestFile` bytes. `onBytes` hears that it is arriving. */
export async function readChunk(
  request: FastifyRequest,
  largestFile: number,
  onBytes: () => void = () => undefined,
): Promise<Chunk> {
  const part = await request.file({ limits: { fileSize: LARGEST_CHUNK, files: 1 } });
  const pieces: Buffer[] = [];
  for await (const piece of part?.file ?? []) {
    pieces.push(piece as Buffer);
    onBytes();
  }
  const index = part?.fields['chunkIndex'];
  const text = index && 'value' in index ? String(index.value) : '';
  const position = Number(text);
  if (!part || part.file.truncated || !/^\d+$/.test(text) || position >= largestFile / LARGEST_CHUNK) {
    throw badRequest('A piece needs its index and its bytes.');
  }
  return { position, content: Buffer.concat(pieces) };
}

/** Sends a whole file. The headers keep browsers from opening an uploaded file as a page of this site. */
export function sendFile(
  reply: FastifyReply,
  db: Database,
  contentId: string,
  {
    fileName,
    fileSize,
    mimeType = 'application/octet-stream',
  }: Pick<ChatFile, 'fileName' | 'fileSize' | 'mimeType'>,
): Readable {
  reply
    .type(mimeType)
    .header('Content-Length', fileSize)
    .header('X-Content-Type-Options', 'nosniff')
    // Names that were stored before they were checked would fail here.
    .header(
      'Content-Disposition',
      `attachment; filename*=UTF-8''${encodeURIComponent(readableName(fileName))}`,
    );
  return Readable.from(contentOf(db, contentId));
}
