import { FileUploadStatus } from '@common/protocol/chat-enums';
import { MessageAttachment } from '@common/protocol/chat-records';

import { AttachmentUtils } from '../records/attachment-utils';

/** How the files of a message are arranged. Sound files always have their players. */
export type DisplayMode = 'default' | 'bundledImagesAndVideos' | 'bundledMixedFiles';

/** In pixels. A tile that is wider than its message shrinks, and pictures keep their proportions. */
export interface TileSize {
  readonly width: number;
  readonly height: number;
}

export interface TileRow {
  readonly mode: DisplayMode;
  readonly attachments: readonly MessageAttachment[];
}

const GAP = 12;
/** The label above the files, with the gap below it. */
const LABEL = 24;
const LIBRARY_PATH = 22;
/** The height of the name and size below a document's first page. */
const CARD_TEXT = 48;
const LARGEST_BUNDLED = 240;
const AUDIO: TileSize = { width: 364, height: 78 };
const ROW: TileSize = { width: 304, height: 64 };
/** The size of a picture that the service hasn't measured yet. */
const UNKNOWN_MEDIA: TileSize = { width: 256, height: 180 };
const SMALLEST_MEDIA = 64;

export const isAudio = ({ fileName }: MessageAttachment) => AttachmentUtils.hasAudioExtension(fileName);

export const isMedia = ({ fileName }: MessageAttachment) =>
  AttachmentUtils.hasImageExtension(fileName) || AttachmentUtils.hasVideoExtension(fileName);

/** The id under which the files facade holds the file. */
export const shownIdOf = ({ libraryFileId, chatFileId }: MessageAttachment) => libraryFileId ?? chatFileId;

export const inOrder = (attachments: readonly MessageAttachment[]) =>
  attachments.toSorted((a, b) => (a.displayOrder ?? 0) - (b.displayOrder ?? 0));

/** Divides the files into rows: the sound files, then all others, each in the order of the message. */
export function rowsOf(attachments: readonly MessageAttachment[]): readonly TileRow[] {
  const sorted = inOrder(attachments);
  const others = sorted.filter((attachment) => !isAudio(attachment));
  const rows: readonly TileRow[] = [
    { mode: 'default', attachments: sorted.filter(isAudio) },
    { mode: modeOf(others), attachments: others },
  ];
  return rows.filter((row) => row.attachments.length > 0);
}

function modeOf(others: readonly MessageAttachment[]): DisplayMode {
  if (others.length < 2) {
    return 'default';
  }
  return others.every(isMedia) ? 'bundledImagesAndVideos' : 'bundledMixedFiles';
}

/** The size of a file's tile. It is final before the picture is loaded, so that the page doesn't move. */
export function tileSizeOf(attachment: MessageAttachment, { mode, attachments }: TileRow): TileSize {
  if (isAudio(attachment)) {
    return AUDIO;
  }
  if (mode === 'bundledMixedFiles') {
    return ROW;
  }
  if (mode === 'bundledImagesAndVideos') {
    const sizes = attachments.map(naturalSizeOf);
    const largest = (side: keyof TileSize) =>
      Math.min(LARGEST_BUNDLED, Math.max(...sizes.map((size) => size?.[side] ?? 0)) || LARGEST_BUNDLED);
    return { width: largest('width'), height: largest('height') };
  }
  return singleSizeOf(attachment);
}

function singleSizeOf(attachment: MessageAttachment): TileSize {
  const { uploadStatus, hasThumbnail } = attachment;
  const natural = naturalSizeOf(attachment);
  // The service measures a picture when its first piece is there, long before it has a thumbnail.
  const isPictureComing = isMedia(attachment) && uploadStatus === FileUploadStatus.InProgress;
  if (uploadStatus === FileUploadStatus.InError || !(hasThumbnail || isPictureComing)) {
    return ROW;
  }
  if (isMedia(attachment)) {
    return natural
      ? {
          width: Math.max(SMALLEST_MEDIA, natural.width),
          height: Math.max(SMALLEST_MEDIA, natural.height),
        }
      : UNKNOWN_MEDIA;
  }
  return natural ? { width: natural.width, height: natural.height + CARD_TEXT } : ROW;
}

/** The size of the thumbnail if it is known, otherwise that of the picture itself. */
function naturalSizeOf(attachment: MessageAttachment): TileSize | undefined {
  const { thumbnailWidth, thumbnailHeight, width, height } = attachment;
  return sizeOf(thumbnailWidth, thumbnailHeight) ?? sizeOf(width, height);
}

function sizeOf(width = 0, height = 0): TileSize | undefined {
  return width > 0 && height > 0 ? { width, height } : undefined;
}

/** The label above the files and GIFs of a message. */
export function filesLabel(attachments: readonly MessageAttachment[], gifCount = 0): string {
  const count = attachments.length + gifCount;
  if (attachments.length === 0) {
    return gifCount === 1 ? 'gif' : `${gifCount} gifs`;
  }
  // A linked file has no name for those who can't open it.
  return count === 1 ? attachments[0]?.fileName || '1 file' : `${count} files`;
}

/** The estimated height of a message's files, in a column of this width. Its GIFs stand above them. */
export function filesHeight(
  attachments: readonly MessageAttachment[],
  column: number,
  isCollapsed: boolean,
  gifsHeight = 0,
): number {
  if (isCollapsed) {
    return LABEL;
  }
  const rows = [
    ...(gifsHeight ? [gifsHeight] : []),
    ...rowsOf(attachments).map((row) => rowHeight(row, column)),
  ];
  return LABEL + rows.reduce((sum, height) => sum + height, 0) + GAP * (rows.length - 1);
}

function rowHeight(row: TileRow, column: number): number {
  const [first] = row.attachments;
  if (!first) {
    return 0;
  }
  const { width, height } = tileSizeOf(first, row);
  const perLine = Math.max(1, Math.floor((column + GAP) / (width + GAP)));
  const lines = Math.ceil(row.attachments.length / perLine);
  const shown = row.mode === 'default' && isMedia(first) ? height * Math.min(1, column / width) : height;
  const linked = Array.from({ length: lines }, (_, line) =>
    row.attachments.slice(line * perLine, (line + 1) * perLine).some(({ libraryFileId }) => libraryFileId),
  );
  return lines * shown + GAP * (lines - 1) + LIBRARY_PATH * linked.filter(Boolean).length;
}
