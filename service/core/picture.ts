import { imageSize } from 'image-size';

import { HttpError } from './http-error';

/** Image types that browsers show and that can't contain scripts, by the beginning of their files. */
const KINDS: readonly (readonly [type: string, start: RegExp])[] = [
  ['image/png', /^\x89PNG/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8/],
  ['image/webp', /^RIFF.{4}WEBP/s],
];

export interface Picture {
  readonly type: string;
  readonly content: Buffer;
}

/** The address that holds the picture itself. */
export const dataUrlOf = ({ type, content }: Picture): string =>
  `data:${type};base64,${content.toString('base64')}`;

/** Clients show the texts of the fields that are wrong. */
export const pictureError = (status: number, text: string) =>
  new HttpError(status, text, { error_message: text, imageData: [text] });

const MOST_PIXELS = 2048;

/**
 * Reads a picture that everybody's client draws, such as a photo or an emoji. However small its file is, each pixel
 * takes four bytes of their memory.
 */
export function readSmallPicture(text: string): Picture {
  const picture = readPicture(text);
  if (longestSide(picture) > MOST_PIXELS) {
    throw pictureError(400, 'The picture may be at most 2,048 pixels wide and high.');
  }
  return picture;
}

function longestSide({ type, content }: Picture): number {
  try {
    const { width, height } = imageSize(content);
    return Math.max(width, height, HIDDEN_SIDES[type]?.(content) ?? 0);
  } catch {
    throw pictureError(400, 'The picture can’t be read.');
  }
}

/** Browsers draw a GIF at least as large as its first frame, whatever size the file names. */
function firstFrameSide(gif: Buffer): number {
  const flags = gif.readUInt8(10);
  // Behind the header and its colours come extensions, made of blocks that begin with their lengths.
  let at = 13 + (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  while (gif.readUInt8(at) === 0x21) {
    at += 2;
    for (let length = gif.readUInt8(at); length > 0; length = gif.readUInt8(at)) {
      at += length + 1;
    }
    at++;
  }
  const [left, top, width, height] = [1, 3, 5, 7].map((offset) => gif.readUInt16LE(at + offset)) as number[];
  return Math.max((left ?? 0) + (width ?? 0), (top ?? 0) + (height ?? 0));
}

/** The head of a frame, of which a JPEG can name several: what browsers skip can hold a small one for us to find. */
const JPEG_FRAME = /\xff[\xc0-\xcf]\0[\x0b\x11\x14]\x08(.{4})[\x01\x03\x04]/gs;

function largestFrameSide(jpeg: Buffer): number {
  const sides = Array.from(jpeg.toString('latin1').matchAll(JPEG_FRAME), ([, size = '']) => {
    const bytes = Buffer.from(size, 'latin1');
    return Math.max(bytes.readUInt16BE(0), bytes.readUInt16BE(2));
  });
  return Math.max(0, ...sides);
}

/** How large browsers draw pictures that don't say so where it is expected. */
const HIDDEN_SIDES: Readonly<Record<string, (content: Buffer) => number>> = {
  'image/gif': firstFrameSide,
  'image/jpeg': largestFrameSide,
};

/**
 * Reads a picture from base64 or a data URL. Its type is decided by its bytes, not by what the client says.
 */
export function readPicture(text: string): Picture {
  const content = Buffer.from(text.replace(/^data:[^,]*,/, ''), 'base64');
  const start = content.subarray(0, 16).toString('latin1');
  const type = KINDS.find(([, pattern]) => pattern.test(start))?.[0];
  if (!type) {
    throw pictureError(400, 'The picture has to be a PNG, JPEG, GIF or WebP file.');
  }
  return { type, content };
}
