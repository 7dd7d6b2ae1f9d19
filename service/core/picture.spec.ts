import sharp from 'sharp';
import { expect, it } from 'vitest';

import { readSmallPicture } from './picture';

const drawn = (side: number) => sharp({ create: { width: side, height: 8, channels: 3, background: 'red' } });
const read = (content: Buffer) => () => readSmallPicture(content.toString('base64'));

it.each(['png', 'jpeg', 'gif', 'webp'] as const)(
  'refuses a %s that takes much memory to draw, however small its file is',
  async (format) => {
    expect(read(await drawn(2048).toFormat(format).toBuffer())().type).toBe(`image/${format}`);
    expect(read(await drawn(2049).toFormat(format).toBuffer())).toThrow('2,048');
  },
);

it('looks at the first frame of a GIF, which may be larger than the file says', async () => {
  const gif = await drawn(3000).gif().toBuffer();
  gif.writeUInt16LE(1, 6);
  expect(read(gif)).toThrow('2,048');
  expect(read(gif.subarray(0, 20))).toThrow('can’t be read');
});

it('finds the frame of a JPEG behind a smaller one, which browsers skip', async () => {
  const jpeg = await drawn(3000).jpeg().toBuffer();
  // The mark \x01 has no length. Whoever reads one there ends at the small frame in the comment.
  const start = Buffer.from('\xff\xd8\xff\x01\xff\xe0\0\x04\0\0', 'latin1');
  const comment = Buffer.alloc(65_535, ' ');
  comment.write('\xff\xfe\xff\xfd', 'latin1');
  comment.write('\xff\xc0\0\x11\x08\0\x10\0\x10\x03', 0xffe0 - 6, 'latin1');
  expect(read(Buffer.concat([start, comment, jpeg.subarray(2)]))).toThrow('2,048');
});
