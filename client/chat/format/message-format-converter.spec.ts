import { extractMentions } from '@common/messages/mentions';

import { MessageFormatConverter as Converter } from './message-format-converter';
import { ReaderContext } from './message-format.types';

const context: ReaderContext = {
  usersMap: new Map([['u1', { displayName: 'Ann *K* :tada:' }]]),
  groupNames: new Map([['g1', 'Design']]),
  channelResolutions: new Map([['c1', { status: 'resolved', name: 'general' }]]),
  emojiLookup: (id) => ({ tada: { native: '🎉' }, 'ship-it': { native: '', imageUrl: 'ship.png' } })[id],
};

/** What a person sees: the tags that carry meaning, without attributes. */
function seen(text: string): string {
  const body = new DOMParser().parseFromString(Converter.toHtml(text, context), 'text/html').body;
  return body.innerHTML
    .replace(/<(a|span|td|th|code|table|ul|ol|blockquote)\s[^>]*>/g, (tag, name) =>
      name === 'a' ? `<a ${/href="([^"]*)"/.exec(tag)?.[1] ?? ''}>` : name === 'span' ? '' : `<${name}>`,
    )
    .replaceAll('</span>', '');
}

describe('message text as HTML', () => {
  it.each([
    // emphasis and escapes
    [
      '**a** *b* ~~c~~ ++d++ ***e***',
      '<p><strong>a</strong> <em>b</em> <del>c</del> <u>d</u> <em><strong>e</strong></em></p>',
    ],
    // pictures, which have a text for whoever copies them or listens
    [':tada: :ship-it: :unknown:', '<p>🎉 :ship-it: :unknown:</p>'],
    ['\\*a\\* \\~\\~b\\~\\~ \\+\\+c\\+\\+ \\[d\\](e)', '<p>*a* ~~b~~ ++c++ [d](e)</p>'],
    ['snake_case_word &amp; R&D', '<p>snake_case_word &amp;amp; R&amp;D</p>'],
    ['_a_ __b__ _c_d_ e_f_ _____', '<p><em>a</em> <strong>b</strong> <em>c_d</em> e_f_ _____</p>'],
    ['* one *two*\n* three', '<ul><li>one <em>two</em></li><li>three</li></ul>'],
    ['2 * 3 * 4 ** 5 ** 6, *a * b* 7', '<p>2 * 3 * 4 ** 5 ** 6, <em>a * b</em> 7</p>'],
    // tokens
    ['Hi <@u1|Old> and <@u2|Ben>!', '<p>Hi @Ann *K* :tada: and @Ben!</p>'],
    ['<@usergroup:g1> <@here> <#c1|old>', '<p>@Design @here <a #channel-c1>#general</a></p>'],
    ['\\<@u1\\> \\\\<@u1>', '<p>&lt;@u1&gt; \\@Ann *K* :tada:</p>'],
    ['12:30:tada: :nope:', '<p>12:30🎉 :nope:</p>'],
    // links
    ['[C++](https://x.org/C++) ++u++', '<p><a https://x.org/C++>C++</a> <u>u</u></p>'],
    ['[a\\]b](https://x.org/a_(b))', '<p><a https://x.org/a_(b)>a]b</a></p>'],
    ['[x](javascript:alert(1))', '<p>[x](javascript:alert(1))</p>'],
    ['![x](https://x.org/p.png)', '<p>!<a https://x.org/p.png>x</a></p>'],
    ['https://x.org/a\\_b', '<p><a https://x.org/a_b>https://x.org/a_b</a></p>'],
    ['see https://x.org/a_b_c, ok', '<p>see <a https://x.org/a_b_c>https://x.org/a_b_c</a>, ok</p>'],
    // bare addresses
    [
      '(https://x.org/a), (see https://x.org/A_(b))',
      '<p>(<a https://x.org/a>https://x.org/a</a>), (see <a https://x.org/A_(b)>https://x.org/A_(b)</a>)</p>',
    ],
    [
      '++ann@x.org++ _ann@x.org_ a\\_b@x.org',
      '<p><u><a mailto:ann@x.org>ann@x.org</a></u> <em><a mailto:ann@x.org>ann@x.org</a></em> <a mailto:a_b@x.org>a_b@x.org</a></p>',
    ],
    [
      '_https://x.org/a_b_ ++**www.x.org**++',
      '<p><em><a https://x.org/a_b>https://x.org/a_b</a></em> <u><strong><a https://www.x.org>www.x.org</a></strong></u></p>',
    ],
    ['a www... b http://.', '<p>a www... b http://.</p>'],
    // markup that others write
    ['<img src=x onerror=alert(1)>', '<p>&lt;img src=x onerror=alert(1)&gt;</p>'],
    ['\\\\<img src=x>', '<p>\\&lt;img src=x&gt;</p>'],
    ['\\`<img src=x>\\`', '<p>`&lt;img src=x&gt;`</p>'],
    ['`a\n\n<img src=x>`', '<p>`a</p>\n<p>&lt;img src=x&gt;`</p>'],
    ['```\n<@u1|x> **b**', '<pre><code>&lt;@u1|x&gt; **b**</code></pre>'],
    ['a<br>b', '<p>a<br>b</p>'],
    // code
    ['`**a** <@u1>`', '<p><code>**a** &lt;@u1&gt;</code></p>'],
    ['```ts\na *b*\n```', '<pre><code>a *b*</code></pre>'],
    ['````\n```\n````', '<pre><code>```</code></pre>'],
    // blank lines
    ['a\n\n\n\nb', '<p>a<br><br><br></p>\n<p>b</p>'],
    [
      '| a | b |\n| --- | --- |\n| 1 | x \\| y |\n\n\n\nb',
      '<table><thead><tr><th>a</th><th>b</th></tr></thead><tbody><tr><td>1</td><td>x | y</td></tr></tbody></table><br><br><p>b</p>',
    ],
    ['> a\n>\n>\n> b', '<blockquote><p>a<br><br></p>\n<p>b</p></blockquote>'],
    ['- a\n\n\n- b', '<ul><li><p>a</p></li></ul><br><ul><li><p>b</p></li></ul>'],
    // not a heading, not a definition
    ['a\n---', '<p>a</p>\n<hr>'],
    ['[1]: https://x.org', '<p>[1]: <a https://x.org>https://x.org</a></p>'],
  ])('%j', (text, html) => expect(seen(text)).toBe(html));

  it.each(['>', '> ', '- ', '1. ', '[a]('])('endures a text of nothing but %j', (marker) => {
    const lines = `${marker.repeat(20_000)}\n${'|a\n'.repeat(20_000)}`;
    // Text after the part that is too complex to parse is still shown.
    expect(Converter.toHtml(`${lines}<b>end`, context)).toMatch(/&lt;b&gt;end<\/p>$/);
  });

  it('shows the rest of a very long text in pieces that a browser can draw, without losing a sign', () => {
    const family = '👨‍👩‍👧';
    const text = `a${family.repeat(8000)}\n${'word '.repeat(2500)}\nend`;
    const html = Converter.toHtml(text, context);
    const pieces = [...new DOMParser().parseFromString(html, 'text/html').querySelectorAll('p')].map(
      ({ textContent }) => textContent,
    );
    expect(pieces.slice(1).every(({ length }) => length <= 10_000)).toBe(true);
    expect(pieces.join('|').replaceAll(family, '')).toMatch(/^[a-z |]*$/);
    expect(pieces.join('')).toBe(text.replaceAll('\n', ''));
    expect(html.split('<p>')).toHaveLength(2);
    expect(Converter.toHtml(`${'a'.repeat(49_000)}\n\n${'b'.repeat(2000)}`, context)).toContain('<p>b');
  });

  it('shows no escapes in the rest of a very long text, but every backslash of its code', () => {
    const html = Converter.toHtml(`${'a'.repeat(49_999)}\n\\[worker\\] \`C:\\[x]\``, context);
    expect(html).toContain('>[worker] `C:\\[x]`</p>');
  });

  it('reads a long quote with the rows of a table in it at once', () => {
    // A parser that begins anew at each row needs far longer than a test may take.
    const html = Converter.toHtml(`> a\n${'    |-|-|\n'.repeat(4800)}`, context);
    expect(html).toMatch(/^<blockquote[^>]*>.*<\/blockquote>$/s);
  });

  it('stacks only so many marks on a letter, since thousands take browsers seconds', () => {
    const text = `e\u0301 a${'\u0301'.repeat(10_000)}b`;
    const drawn = `e\u0301 a${'\u0301'.repeat(16)}b`;
    expect([seen(text), Converter.markdownToString(text, context)]).toEqual([`<p>${drawn}</p>`, drawn]);
  });

  it('carries who is mentioned in classes, but no broadcast', () => {
    const html = Converter.toHtml('<@u 1> <@usergroup:g1> <@here>', context);
    const spans = new DOMParser().parseFromString(html, 'text/html').querySelectorAll('.mention');
    expect([...spans].map(Converter.parseMentionIdFromClassList)).toEqual([
      { kind: 'User', id: 'u1' },
      { kind: 'Group', id: 'g1' },
      undefined,
    ]);
  });

  it('puts "(edited)" at the end of the last line, and after what has none', () => {
    const edited = '<span class="secondary"> (edited)</span>';
    expect(Converter.toHtml('a', context, edited)).toBe(`<p>a${edited}</p>`);
    expect(Converter.toHtml('```\na\n```', context, edited)).toMatch(/<\/pre><span/);
    expect(Converter.toHtml('| a |\n| --- |', context, edited)).toMatch(/<\/table><span/);
  });

  it.each<[string, object[], string]>([
    [
      'what stands in the text',
      [
        { insert: 'Hi ' },
        { insert: { mention: { id: 'u1', value: 'Old', denotationChar: '@' } } },
        { insert: { halvioLink: { url: 'javascript:x', displayText: 'bad' } } },
        { insert: { unknown: 1 } },
        { insert: '!\n' },
      ],
      '<p>Hi @Ann *K* :tada:bad!</p>',
    ],
    [
      'formats',
      [
        { insert: 'a', attributes: { bold: true, italic: true } },
        { insert: 'b', attributes: { strike: true, underline: true, link: 'https://x.org' } },
        { insert: 'c', attributes: { code: true } },
        { insert: '\nd\n\ne\n' },
      ],
      '<p><strong><em>a</em></strong><a https://x.org><u><del>b</del></u></a><code>c</code><br>d<br><br>e</p>',
    ],
    [
      'blocks',
      [
        { insert: 'a' },
        { insert: '\n', attributes: { header: 2 } },
        { insert: 'b' },
        { insert: '\n', attributes: { blockquote: true } },
        { insert: 'c <i>\nd' },
        { insert: '\n', attributes: { 'code-block': true } },
        { insert: 'e' },
      ],
      '<h2>a</h2><blockquote><p>b</p></blockquote><p>c &lt;i&gt;</p><pre><code>d</code></pre><p>e</p>',
    ],
    [
      'lists in lists',
      [
        ['a', 'ordered', 0],
        ['b', 'bullet', 1],
        ['c', 'bullet', 1],
        ['d', 'ordered', 0],
        ['e', 'checked', 0],
      ].flatMap(([insert, list, indent]) => [{ insert }, { insert: '\n', attributes: { list, indent } }]),
      '<ol><li>a<ul><li>b</li><li>c</li></ul></li><li>d</li></ol><ul><li>☑ e</li></ul>',
    ],
    [
      'no markup of its own',
      [
        { insert: '<img src=x>', attributes: { color: 'red"><img src=x>', link: 'javascript:alert(1)' } },
        { insert: { image: 'https://x.org/p.png' } },
        { insert: { video: 'https://x.org/v' }, attributes: { renderAsBlock: true } },
        { insert: '\n', attributes: { header: '1><img', list: 'x><img', align: '"><img', indent: -1e9 } },
      ],
      '<p>&lt;img src=x&gt;</p>',
    ],
  ])('reads the older form: %s', (_, delta, html) => expect(seen(JSON.stringify(delta))).toBe(html));

  it('tells the older form from text that looks like it', () => {
    const markdown = [
      '[',
      '[]',
      '[1]',
      '[x](y)',
      '[{"insert":"a"},null]',
      '[{"insert":{"mention":{"id":1}}}]',
      '[{"insert":{"halvioLink":{"url":"/","displayText":{}}}}]',
    ];
    expect(markdown.map(Converter.detectFormat)).not.toContain('delta');
  });
});

describe('message text as plain text', () => {
  it('says what the older form says', () => {
    const text = JSON.stringify([
      { insert: 'Hi ' },
      { insert: { mention: { id: 'u1', value: 'Old', denotationChar: '@' } } },
      { insert: { halvioLink: { url: 'javascript:x', displayText: 'bad' } } },
    ]);
    expect(Converter.toString({ body: [{ type: 'TextMessageBlock', text }] }, context)).toBe('Hi @Oldbad');
  });

  it.each([
    [
      '**Hi** <@u1|x>, see [docs](https://x.org) and <#c1|general>',
      'Hi @Ann *K* :tada:, see docs and #general',
    ],
    ['a\\*b \\[c\\] \\+\\+', 'a*b [c] ++'],
    ['> quote\n- item\n1. one\n## head\n> - quoted item', 'quote\nitem\none\nhead\nquoted item'],
    ['```ts\nconst a = b * c * d;\n```', 'const a = b * c * d;'],
    ['run `x **y**` now', 'run x **y** now'],
    ['| a | b |\n| :-- | --- |\n| 1 | 2 |', 'a b\n1 2'],
    [
      '| <@u1> | <@usergroup:g1> | <#c1> | <#c2> |\n| --- | --- | --- | --- |',
      '@Ann *K* :tada: @Design #general #private channel',
    ],
    ['file_name_here https://x.org/_a_', 'file_name_here https://x.org/_a_'],
    ['at 8:30:tada: :+1::skin-tone-3: `:tada:` :party-parrot:', 'at 8:30🎉 👍🏼 :tada: :party-parrot:'],
  ])('%j', (text, plain) => expect(Converter.markdownToString(text, context)).toBe(plain));
});

describe('questions about a text', () => {
  it('finds mentions outside escapes, also in code', () => {
    expect(
      extractMentions('<@u1> \\<@u2\\> \\\\<@u3> `<@u4>` <@usergroup:g1|G> <#c1> <@all> <@here>'),
    ).toEqual({
      userIds: ['u1', 'u3', 'u4'],
      groupIds: ['g1'],
      channelIds: ['c1'],
      hasChannelMention: true,
      hasHereMention: true,
    });
  });

  it('finds links and emoji', () => {
    expect(Converter.hasLink('[a\\]b](https://x.org)')).toBe(true);
    expect(Converter.hasLink('\\[a\\](b)')).toBe(false);
    expect(Converter.hasLink('\\\\[a](b)')).toBe(true);
    expect(Converter.hasEmoji('ok :tada:')).toBe(true);
    expect(Converter.hasMention('\\<@u1\\>')).toBe(false);
  });
});
