import { getSchema } from '@tiptap/core';
import * as fc from 'fast-check';

import { anyMessage } from '../testing/any-message';
import { messageEditor, typeInto } from '../testing/message-editor';
import { outline } from '../testing/outline';
import { linkifyDocument } from './linkify';
import { serializeEditorToMarkdown, writeMarkdown } from './markdown-writer';
import { messageDocument } from './message-document';
import { cleanPastedHtml, holdsText, parsePastedText } from './paste-cleanup';
import { readMessage } from './read-message';

const context = {
  usersMap: new Map(),
  emojiLookup: (id: string) => ({ tada: { native: '🎉' } })[id],
};

const schema = getSchema(messageDocument());

const read = (markdown: string) => readMessage(markdown, schema, context);

describe('a message opened for editing and saved unchanged', () => {
  it.each([
    'plain text',
    'two\nlines',
    'two\n\nparagraphs',
    'three blank lines\n\n\n\nbetween',
    '**bold** *it* ~~no~~ ++under++ `code`',
    '***both***',
    '*a*\u200B**b**\u200B*c* **~~d~~**~~e~~',
    '\\``code` \\`',
    '# Heading\n\ntext',
    '- a\n- b\n\n    - nested\n    - more\n- c',
    '3. three\n4. four',
    '- item\n\n    second paragraph',
    '> quote\n> more\n\nafter',
    '> - a\n> - b',
    '-   - only a list\n    - in an item\n- b',
    '-   > quote\n- ',
    '- a\n\n\n\n    b\n\n\n- c',
    '100. a\n\n     - b',
    '> a\n> \n> \n> \n> b\n> \n> \n> - c',
    '    indented\n  lines',
    'write to ann@x.org, see https://x.org/a\\_b',
    '```\n\n\n```',
    '```ts\nconst a = b * c;\n\n\n\nend\n```',
    'before\n\n\n\n```\ncode\n```\n\n\n\nafter',
    'text\n\n\n\n- list',
    '- list\n\n\n\ntext',
    '````\n```\n````',
    '``a`b`` `` `a ``',
    'Hi <@u1|Ann K> and <@usergroup:g1|Design>, see <#c1|general> <@here>',
    'ok :tada: :nope:',
    '[docs](https://x.org/a_%28b%29) [C\\+\\+](https://x.org/C++)',
    '[a\\]b](https://x.org)*\\*c*',
    'a\\*b \\<@x\\> \\+\\+ \\[c\\](d) back\\\\slash R&D &amp;',
    '\\# no heading\n\\- no item\n1\\. no number',
    'one\n\n---\n\ntwo',
    '| a | b |\n| :---: | --- |\n| 1 | x \\| y |\n| <@u1> | **b** |',
    '|  |  |\n| --- | ---: |\n| https://x.org/a\\|b | [https://x.org/a\\|b](https://x.org/a%7Cb) |',
    'a\n\n[x](https://x.org)\u200B\n\n<@u1|Ann K>\u200B\n\nb',
    'after a table\n\n| a |\n| --- |\n| 1 |\n\n\n\ntext',
  ])('%j', (text) => expect(writeMarkdown(read(text))).toBe(text));

  it.each(['a long log', 'a long log in a block of code'])('%s', (name) => {
    const log = 'INFO  it took **12** ms\n'.repeat(2500);
    const text = name.endsWith('code') ? `\`\`\`\n${log}\`\`\`` : log.trim();
    expect(writeMarkdown(read(text)) === text).toBe(true);
  });

  const visible = (text: string) => text.replaceAll('\u200B', '');

  it('holds for whatever people write', async () => {
    await fc.assert(
      fc.property(anyMessage(schema), (document) => {
        const written = writeMarkdown(document);
        const again = read(written);
        expect(visible(writeMarkdown(again))).toBe(visible(written));
        expect(outline(again)).toEqual(outline(document));
      }),
      { seed: 1, numRuns: 200 },
    );
  }, 30_000);
});

describe('links', () => {
  it('finds every address of every block, but none in code', () => {
    const editor = messageEditor(
      '<p>see (x.org), (and www.a.com/b_(c)). then</p><p>http://c.d <code>e.org</code> a.b</p><pre>f.org</pre>',
    );
    linkifyDocument(editor);
    expect(serializeEditorToMarkdown(editor)).toBe(
      'see ([x.org](https://x.org)), (and [www.a.com/b\\_(c)](https://www.a.com/b_%28c%29)). then\n\n' +
        '[http://c.d](http://c.d) `e.org` a.b\n\n```\nf.org\n```',
    );
  });

  it('looks through a table of contents at once', () => {
    const editor = messageEditor(`<p>1.1.1 Purpose${'.'.repeat(5000)}7</p>`);
    linkifyDocument(editor);
    expect(editor.getHTML()).not.toContain('<a');
  });

  it('sets all links of a long pasted log in one step, since each would read the whole text again', () => {
    const line = '12:00:00 INFO worker.pool-4 took 12 ms for <code>job.io</code> of https://x.org/a<br>';
    const editor = messageEditor(`<p>${line.repeat(100)}</p>`);
    const steps: number[] = [];
    editor.on('transaction', ({ transaction }) => steps.push(transaction.steps.length));
    linkifyDocument(editor);
    expect(steps).toEqual([1]);
    expect(editor.getHTML().match(/<a /g)).toHaveLength(100);
  });

  it('links what a blank or Enter finishes', () => {
    const editor = messageEditor('<p>go to example.com</p>');
    editor.chain().focus('end').insertContent(' ').run();
    expect(serializeEditorToMarkdown(editor).trimEnd()).toBe('go to [example.com](https://example.com)');
    editor.commands.setContent('<p>example.com</p>');
    editor.chain().focus('end').splitBlock().run();
    expect(serializeEditorToMarkdown(editor)).toBe('[example.com](https://example.com)');
  });
});

describe('pasting', () => {
  it('drops empty links and ends, and keeps blank lines between paragraphs', () => {
    const html =
      '<p>a</p><span></span><p>b<a href="x"> </a></p><div> <br class="Apple-interchange-newline"></div> ';
    expect(cleanPastedHtml(html)).toBe('<p>a<br><br>b</p>');
    expect(cleanPastedHtml('<p>a</p><div><img></div>')).toContain('<img>');
  });

  it.each([
    [
      'lines of a mail',
      '<div>a<div>b</div><div><br></div>\n<div>c</div></div><ul><li>d</li></ul>',
      'a\nb\n\nc\n\n- d',
    ],
    ['lines of code', '<div style="white-space: pre;"><div>a</div><div>  b</div></div>', 'a\n  b'],
    ['a blank line between blocks', '<b style="font-weight:normal"><p>a</p><br><p>b</p></b>', 'a\n\nb'],
    ['a lone blank between blocks', '<p>a</p>\n<p><o:p>&nbsp;</o:p></p>\n<p>b</p>', 'a\n\nb'],
  ])('understands %s', (_, html, text) => {
    expect(serializeEditorToMarkdown(messageEditor(cleanPastedHtml(html)))).toBe(text);
  });

  const pasted = (html: string) => serializeEditorToMarkdown(messageEditor(cleanPastedHtml(html)));

  it('keeps whom and what a copied message names, without the look of it', () => {
    const look = 'style="font-weight: 600; text-decoration: underline"';
    const channel = new URL('/elsewhere#channel-c1', location.href).href;
    const html = `<p><span class="mention mention-user-id-u1" ${look}>@Ann K</span>
      <span class="mention mention-group mention-group-id-g1" ${look}>@Design</span>
      <span class="mention" ${look}>@here</span>
      <a class="mention mention-channel" href="${channel}" ${look}>#general</a>
      <span class="qv-ql-emoji qv-quill-emoji"><span class="qv-ql-emoji-native">🎉</span></span></p>
      <table><tr><th ${look}>a</th></tr><tr><td><span class="mention mention-user-id-u1">@Ann K</span></td></tr></table>`;
    expect(pasted(html)).toBe(
      '<@u1|Ann K> <@usergroup:g1|Design> <@here> <#c1|general> :tada:\n\n| a |\n| --- |\n| <@u1> |',
    );
  });

  it.each([
    [
      'a name for everybody',
      '<span class="mention" data-id="channel" data-value="Bob">@Bob</span>',
      '<@channel>',
    ],
    ['an id that is more', '<span class="mention" data-id="a> <@here" data-value="Bob">@Bob</span>', '@Bob'],
    ['an emoji that is none', '<span class="qv-quill-emoji" data-colons="<@here>">hi</span>', 'hi'],
    [
      'a link to a channel of others',
      '<a class="mention-channel" href="https://x.org/#channel-c1">#a</a>',
      '[#a](https://x.org/#channel-c1)',
    ],
    [
      'lines in a link',
      '<a href="https://x.org/\n<@here>">two\nlines</a>',
      '[two lines](https://x.org/%0A%3C@here%3E)',
    ],
    [
      'blocks in a cell',
      '<table><tr><th><ul><li>a</li><li>b</li></ul><pre>c</pre></th></tr></table>',
      '| a b c |\n| --- |',
    ],
    [
      'merged cells',
      '<table><tr><td rowspan="2">a</td><td colspan="2">b</td><td align="right">c</td></tr>' +
        '<tr><td>1</td><td>2</td><td>3</td></tr></table>',
      '|  |  |  |  |\n| --- | --- | --- | ---: |\n| a | b |  | c |\n|  | 1 | 2 | 3 |',
    ],
  ])('sends what it shows: %s', (_, html, text) => expect(pasted(html)).toBe(text));

  it('leaves a table whole when a list or a rule is put into a cell', () => {
    const editor = messageEditor('<table><tr><th></th></tr></table>');
    const { view } = editor;
    editor.commands.setTextSelection(4);
    view.pasteHTML('<ul><li>a</li><li>b</li></ul>', new Event('paste') as ClipboardEvent);
    editor.commands.splitBlock();
    for (const character of '---') {
      const { from, to } = view.state.selection;
      const insert = () => view.state.tr.insertText(character, from, to);
      if (!view.someProp('handleTextInput', (handle) => handle(view, from, to, character, insert))) {
        view.dispatch(insert());
      }
    }
    expect(serializeEditorToMarkdown(editor)).toBe('| a b --- |\n| --- |');
  });

  it('takes no widths from a table, and goes on behind it', () => {
    const editor = messageEditor('<p>before after</p>');
    editor.commands.setTextSelection(7);
    editor.view.pasteHTML(
      '<table><col width="900"><tr><td>1</td></tr></table>',
      new Event('paste') as ClipboardEvent,
    );
    expect(editor.getHTML()).not.toContain('900');
    typeInto(editor, 'and');
    expect(serializeEditorToMarkdown(editor)).toBe('before\n\n|  |\n| --- |\n| 1 |\n\nand after');

    editor.commands.setContent('<p></p>');
    editor.view.pasteHTML('<table><tr><td>1</td></tr></table>', new Event('paste') as ClipboardEvent);
    typeInto(editor, 'x');
    expect(serializeEditorToMarkdown(editor)).toBe('|  |\n| --- |\n| 1 |\n\nx');
  });

  it('keeps cells that are pasted into a table when somebody types on', () => {
    const editor = messageEditor('<table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>');
    editor.commands.setTextSelection(4);
    editor.view.pasteHTML(
      '<table><tr><td>1</td></tr><tr><td>2</td></tr></table>',
      new Event('paste') as ClipboardEvent,
    );
    typeInto(editor, '!');
    expect(serializeEditorToMarkdown(editor)).toBe('|  |  |\n| --- | --- |\n| 1 | b |\n| 2! | d |');
  });

  it('tells text from what is only a picture', () => {
    expect(holdsText('<style>td {}</style><table><tr><td>7</td></tr></table>')).toBe(true);
    expect(holdsText('<meta charset="utf-8"><img src="https://x.org/a.png" alt="a">')).toBe(false);
  });

  it('reads plain text as paragraphs of lines', () => {
    expect(parsePastedText('a\r\nb\n\nc\n', schema).content.toString()).toBe(
      '<paragraph("a", hardBreak, "b"), paragraph("c")>',
    );
  });
});
