import { expect, it } from 'vitest';

import { replaceAddresses } from './addresses';
import { codePieces, codeText } from './code-pieces';
import { withoutEmphasis } from './emphasis';
import { hasLink } from './links';
import { extractMentions } from './mentions';
import { markdownToText } from './plain-text';
import { replaceEmoji } from './tokens';

const LENGTH = 1_000_000;

// A reader that searches for the end again from each of these would need minutes, far longer than a test may
// take.
it.each(['[a](', '[a](b(', '[', '*a ', '++a ', '__a ', 'a.', 'a@b.', '`a ', '\\', ':a', '<@a|', '| '])(
  'a long text of nothing but %j is read like any other',
  (piece) => {
    const text = piece.repeat(LENGTH / piece.length);
    expect(hasLink(text)).toBe(false);
    expect(withoutEmphasis(text)).toHaveLength(text.length);
    expect(replaceAddresses(text, () => '')).toHaveLength(text.length);
    expect(replaceEmoji(text, () => undefined)).toHaveLength(text.length);
    expect(codePieces(text).length).toBeGreaterThan(0);
    expect(extractMentions(text).userIds).toEqual([]);
    expect(markdownToText(text, { usersMap: new Map() }).length).toBeLessThan(LENGTH);
  },
);

it('one long word of code is read like any other', () => {
  const word = ` ${'a'.repeat(LENGTH)}`;
  expect(codeText({ kind: 'span', text: `\`${word}\`` })).toBe(word);
});
