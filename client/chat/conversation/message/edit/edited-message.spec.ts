import { editableText, leavesNothing, withText } from './edited-message';

const file = { chatFileId: 'f1', fileName: 'plan.pdf' };

it.each([
  ['  ', [], true],
  ['  ', [file], false],
  [':tada:', [], false],
  ['<@u1|Ann>', undefined, false],
])('an edit to %j with the files %j leaves nothing: %j', (text, attachments, expected) => {
  expect(leavesNothing({ attachments }, text)).toBe(expected);
});

it('changes the first text block, or puts one in front of what is no text', () => {
  const gif = { type: 'GiphyMessageBlock', slug: 'cat' } as const;
  const written = { body: [{ id: 'a', type: 'TextMessageBlock', text: 'old' } as const, gif] };
  expect(editableText(written)).toBe('old');
  expect(withText(written, 'new').body).toEqual([{ id: 'a', type: 'TextMessageBlock', text: 'new' }, gif]);
  expect(editableText({ body: [gif] })).toBe('');
  expect(withText({ body: [gif] }, 'new').body).toEqual([{ type: 'TextMessageBlock', text: 'new' }, gif]);
});
