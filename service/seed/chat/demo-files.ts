import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import { kindOf, safeTypeOf } from '@common/files/file-types';
import { measurePicture } from '@common/files/picture-size';
import type { ChatFile, ChatMessage } from '@common/protocol/chat-records';

import { insertFile } from '../../chat/files/chat-file';
import { saveView } from '../../files/views/stored-views';
import { Database } from '../../core/database';
import { saveChunk } from '../../files/contents';

const FILES = join(import.meta.dirname, 'files');

/** What the service finds out when it looks into an uploaded file. Here it is written down to keep the start short. */
const KNOWN: Readonly<Record<string, Partial<ChatFile>>> = {
  'price-list-draft-3.csv': { mimeType: 'text/csv' },
  'harbour-bell.mp3': { videoDurationInSeconds: 6.06 },
  'house-guide.pdf': {
    previewStatus: 'Ready',
    hasThumbnail: true,
    thumbnailWidth: 338,
    thumbnailHeight: 480,
  },
  'boats.webm': {
    videoDurationInSeconds: 5,
    hasThumbnail: true,
    width: 480,
    height: 270,
    thumbnailWidth: 480,
    thumbnailHeight: 270,
  },
};

/** Thumbnails that the service can't make on every machine. */
const THUMBNAILS: Readonly<Record<string, string>> = { 'boats.webm': 'boats.webp' };

/** Reads a file of the demo, with what the service would find out about it. */
export function demoFile(fileName: string) {
  const content = readFileSync(join(FILES, fileName));
  const facts = {
    fileName,
    fileSize: content.length,
    mimeType: safeTypeOf(fileName),
    previewStatus: 'None' as const,
    hasThumbnail: false,
    ...(kindOf(fileName) === 'picture' && { ...measurePicture(content), hasThumbnail: true }),
    ...KNOWN[fileName],
  };
  return { content, facts };
}

/** Stores a file of the demo as if the author of the message had uploaded it. Its thumbnail is made when it is asked for. */
export function addDemoFile(db: Database, message: ChatMessage, fileName: string): ChatFile {
  const { content, facts } = demoFile(fileName);
  const file: ChatFile = {
    ...facts,
    id: randomUUID(),
    uploadedById: message.userId,
    createdDateTime: message.createdDateTime,
    uploadStatus: 'Completed',
  };
  insertFile(db, message.chatId, file);
  saveChunk(db, file.id, 0, content);
  const thumbnail = THUMBNAILS[fileName];
  if (thumbnail) {
    saveView(db, file.id, 'thumbnail', readFileSync(join(FILES, thumbnail)));
  }
  return file;
}
