import { editableText, leavesNothing, withText } from './edited-message';

const file = { chatFileId: 'f1', fileName: 'plan.pdf' };
const gif = { type: 'GiphyMessageBlock', slug: 'cat' } as const;

it.each([
  ['  ', {}, true],
  ['  ', { attachments: [file] }, false],
  ['  ', { body: [{ type: 'TextMessageBlock', text: 'Look' } as const, gif] }, false],
  [':tada:', { attachments: [] }, false],
  ['<@u1|Ann>', {}, false],
])('an edit to %j of a message with %j leaves nothing: %j', (text, message, expected) => {
  expect(leavesNothing({ body: [], ...message }, text)).toBe(expected);
});

it('changes the first text block, or puts one in front of what is no text', () => {
  const written = { body: [{ id: 'a', type: 'TextMessageBlock', text: 'old' } as const, gif] };
  expect(editableText(written)).toBe('old');
  expect(withText(written, 'new').body).toEqual([{ id: 'a', type: 'TextMessageBlock', text: 'new' }, gif]);
  expect(editableText({ body: [gif] })).toBe('');
  expect(withText({ body: [gif] }, 'new').body).toEqual([{ type: 'TextMessageBlock', text: 'new' }, gif]);
});
