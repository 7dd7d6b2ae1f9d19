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

/** Clients show the texts of the fields that are wrong. */
export const pictureError = (status: number, text: string) =>
  new HttpError(status, text, { error_message: text, imageData: [text] });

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
