import { MessageFormatConverter } from '@client/chat/format/message-format-converter';

import { termsOf, textOf } from './excerpt';
import { highlightedPieces } from './highlighted-pieces';

it('takes the terms out of the first two excerpts', () => {
  expect(termsOf(['the **Budget** and **plan**', 'a **budget**', 'the **third**'])).toEqual([
    'Budget',
    'plan',
    'budget',
  ]);
});

it.each([
  ['The **Budget** is ready...', '…The Budget is ready…'],
  ['…of the year (**Budget**).', '…of the year (Budget…'],
  [
    '<img src=x> *\u2060**stars**\u2060* and [a](https://b.example)',
    '…<img src=x> *stars* and [a](https://b.example…',
  ],
  ['# 1. ++**under**++ `code` ~~gone~~', '…# 1. ++under++ `code` ~~gone~~…'],
])('shows an excerpt as it is written: %s', (excerpt, expected) => {
  const html = MessageFormatConverter.toHtml(textOf(excerpt), {
    usersMap: new Map(),
    groupNames: new Map(),
    channelResolutions: new Map(),
  });
  const page = new DOMParser().parseFromString(html, 'text/html');
  expect(page.body.textContent.trim()).toBe(expected);
  expect(page.querySelector('img, em, strong, u, code, s, h1')).toBeNull();
});

it('marks the terms in a name as it is written', () => {
  const marked = (name: string, ...terms: string[]) =>
    highlightedPieces(name, terms)
      .map(({ text, isTerm }) => (isTerm ? `[${text}]` : text))
      .join('');
  expect(marked('Report highlights.pdf', 'report', 'light')).toBe('[Report] high[light]s.pdf');
  expect(marked('plan (a+b).txt', '(a+')).toBe('plan [(a+]b).txt');
  expect(marked('plan.txt')).toBe('plan.txt');
});
