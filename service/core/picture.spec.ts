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
