import { expect, it, vi } from 'vitest';

import { ClipboardSource, clipboardContents } from './clipboard-contents';

/** A type without content can't be read. */
const item = (contents: Record<string, string | undefined>): ClipboardSource => ({
  types: Object.keys(contents),
  getType: async (type) => {
    const content = contents[type];
    if (content === undefined) {
      throw new Error('gone');
    }
    return new Blob([content], { type });
  },
});

it.each([
  ['nothing', [], { text: '', html: '' }],
  [
    'a picture',
    [item({ 'image/jpeg': 'j' })],
    { text: '', html: '', imageDataUrl: 'data:image/jpeg;base64,ag==' },
  ],
  [
    'a picture in two formats',
    [item({ 'image/jpeg': 'j', 'image/png': 'p' })],
    { text: '', html: '', imageDataUrl: 'data:image/png;base64,cA==' },
  ],
  [
    'a format that fails',
    [item({ 'text/html': undefined, 'text/plain': 'a' }), item({ 'text/html': '<b>b</b>' })],
    { text: 'a', html: '' },
  ],
])('reads %s', async (_, items, contents) =>
  expect(await clipboardContents(items, vi.fn())).toEqual(contents),
);
