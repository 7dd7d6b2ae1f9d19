import { MessageFormatConverter } from '@client/chat/format/message-format-converter';

import { readableBlocks } from './readable-blocks';
import {
  isPlainMarkup,
  onlyIncludesEmoji,
  withHighlights,
  withPartedWords,
  withoutData,
} from './rendered-text';

const seen = (html: string, ...terms: string[]) =>
  withHighlights(html, terms)
    .replaceAll('<span class="highlight">', '[')
    .replaceAll(/\[([^<]*)<\/span>/g, '[$1]');

it.each([
  ['<p>A span of time</p>', ['span'], '<p>A [span] of time</p>'],
  ['<a href="https://time.example">on Time</a>', ['time'], '<a href="https://time.example">on [Time]</a>'],
  ['<p>Q&amp;A, C++ and a&lt;b</p>', ['amp', 'lt', 'c++', 'a<'], '<p>Q&amp;A, [C++] and [a&lt;]b</p>'],
  ['<p>nothing</p>', [''], '<p>nothing</p>'],
])('%s highlights %j', (html, terms, expected) => {
  expect(seen(html, ...terms)).toBe(expected);
});

it('parts very long words, never within a sign', () => {
  const signs = 'कि'.repeat(499);
  expect(withPartedWords(`<p>&lt; a${signs}कि${signs} ${signs}</p>`)).toBe(
    `<p>&lt; <span>a${signs}</span><span>कि${signs}</span> ${signs}</p>`,
  );
});

it('takes data out of tags, and leaves words that look like it', () => {
  const words = 'write &lt;p data-id="7"&gt;';
  expect(
    withoutData(`<p><span class="mention" data-id="a>b" data-value="Ann">@Ann</span> ${words}</p>`),
  ).toBe(`<p><span class="mention">@Ann</span> ${words}</p>`);
});

it.each([
  ['<p>1 &lt; 2 and <strong>so</strong><br>on</p>', true],
  [MessageFormatConverter.toHtml('- a\n- b\n\n1. c\n\n> d', { usersMap: new Map() }), true],
  ['<p><a href="https://a.example">a</a></p>', false],
  ['<p><span class="mention user-7" role="button" tabindex="0">@Ann</span><span> (edited)</span></p>', true],
  ['<p><span class="mention" onclick="go()">@Ann</span></p>', false],
  ['<p onclick="go()">a</p>', false],
  ['<p/onclick=go()>a</p>', false],
  ['<P\n>a<script>go()</script>', false],
  ['<svg><style>', false],
  ['<!-- <p> -->', false],
])('%s needs no sanitizer: %j', (html, expected) => {
  expect(isPlainMarkup(html)).toBe(expected);
});

const emoji = '<span class="qv-ql-emoji"><span class="qv-ql-emoji-native">🎉</span></span>';

it.each([
  [`<p>${emoji}\u200B ${emoji}</p>`, true],
  [`<p>${emoji}!</p>`, false],
  ['<p>qv-ql-emoji</p>', false],
])('%s shows large emoji: %j', (html, expected) => {
  expect(onlyIncludesEmoji(html)).toBe(expected);
});

it.each([
  ['  \n', false],
  [':tada:', true],
  ['<@u1|Ann>', true],
  ['[{"insert":"\\n"}]', false],
  ['[{"insert":{"mention":{"id":"u1","value":"Ann","denotationChar":"@"}}}]', true],
])('the text %j is shown: %j', (text, expected) => {
  expect(readableBlocks([{ type: 'TextMessageBlock', text }]).length > 0).toBe(expected);
});
