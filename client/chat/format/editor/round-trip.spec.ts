import { Editor, JSONContent, getSchema } from '@tiptap/core';
import { Node } from '@tiptap/pm/model';
import * as fc from 'fast-check';

import { linkifyDocument } from './linkify';
import { serializeEditorToMarkdown, writeMarkdown } from './markdown-writer';
import { messageDocument } from './message-document';
import { cleanPastedHtml, parsePastedText } from './paste-cleanup';
import { readMessage } from './read-message';

const context = {
  usersMap: new Map(),
  emojiLookup: (id: string) => ({ tada: { native: '🎉' }, '+1': { native: '👍' } })[id],
};

const schema = getSchema(messageDocument());

function editorWith(content: string): Editor {
  return new Editor({ element: document.createElement('div'), extensions: messageDocument(), content });
}

const read = (markdown: string) => readMessage(markdown, schema, context);

/** Every character but blanks, with its formats. */
function formattedWords(document: Node): string[] {
  const characters: string[] = [];
  document.descendants(({ text = '', marks }) => {
    const formats = marks.map(({ type }) => type.name).sort();
    characters.push(...Array.from(text.replace(/\s/g, ''), (character) => [character, ...formats].join(' ')));
  });
  return characters;
}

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
    '```ts\nconst a = b * c;\n\n\n\nend\n```',
    'before\n\n\n\n```\ncode\n```\n\n\n\nafter',
    'text\n\n\n\n- list',
    '- list\n\n\n\ntext',
    '````\n```\n````',
    '``a`b`` `` `a ``',
    'Hi <@u1|Ann K> and <@usergroup:g1|Design>, see <#c1|general> <@here>',
    'ok :tada: :+1:',
    '[docs](https://x.org/a_%28b%29) [C\\+\\+](https://x.org/C++)',
    '[a\\]b](https://x.org)',
    'a\\*b \\<@x\\> \\+\\+ \\[c\\](d) back\\\\slash R&D &amp;',
    '\\# no heading\n\\- no item\n1\\. no number',
    'one\n\n---\n\ntwo',
    '| a | b |\n| :---: | --- |\n| 1 | x \\| y |\n| <@u1> | **b** |',
    'after a table\n\n| a |\n| --- |\n| 1 |\n\n\n\ntext',
  ])('%j', (text) => expect(writeMarkdown(read(text))).toBe(text));

  it('holds for whatever people write', async () => {
    const word = fc.stringMatching(/^[a-z*_~`+<>[\]()\\#@:.&|!-]{1,6}$/);
    const marks = fc.subarray(['bold', 'italic', 'strike', 'halvioUnderline']);
    const text = fc.oneof(
      fc.record({ text: word, marks }),
      fc.record({ text: word, marks: fc.constant(['code']) }),
    );
    const inline = fc
      .array(text, { minLength: 1, maxLength: 4 })
      .map((runs) =>
        runs.flatMap((run, index): JSONContent[] => [
          ...(index > 0 ? [{ type: 'text', text: ' ' }] : []),
          { type: 'text', text: run.text, marks: run.marks.map((type) => ({ type })) },
        ]),
      );
    const paragraph = inline.map((content): JSONContent => ({ type: 'paragraph', content }));
    const blank = fc.constant<JSONContent>({ type: 'paragraph' });
    const code = word.map((text): JSONContent => ({ type: 'codeBlock', content: [{ type: 'text', text }] }));
    const list = fc.array(paragraph, { minLength: 1, maxLength: 3 }).map((items): JSONContent => ({
      type: 'bulletList',
      content: items.map((item) => ({ type: 'listItem', content: [item] })),
    }));
    const quote = paragraph.map((item): JSONContent => ({ type: 'blockquote', content: [item] }));
    // Two lists without anything between them are one list to every reader.
    const blocks = fc
      .array(fc.oneof(paragraph, paragraph, blank, code, list, quote), { minLength: 1, maxLength: 5 })
      .map((all) => all.filter(({ type }, i) => type !== 'bulletList' || all[i - 1]?.type !== type));

    await fc.assert(
      fc.property(blocks, (content) => {
        const document = Node.fromJSON(schema, { type: 'doc', content });
        const written = writeMarkdown(document);
        const again = read(written);
        expect(writeMarkdown(again)).toBe(written);
        expect(formattedWords(again)).toEqual(formattedWords(document));
      }),
      { seed: 1, numRuns: 200 },
    );
  }, 30_000);
});

describe('links', () => {
  it('finds every address of every block, but none in code', () => {
    const editor = editorWith(
      '<p>see x.org, and www.a.com/b). then</p><p>http://c.d <code>e.org</code> a.b</p><pre>f.org</pre>',
    );
    linkifyDocument(editor);
    expect(serializeEditorToMarkdown(editor)).toBe(
      'see [x.org](https://x.org), and [www.a.com/b](https://www.a.com/b)). then\n\n' +
        '[http://c.d](http://c.d) `e.org` a.b\n\n```\nf.org\n```',
    );
  });

  it('links what a blank or Enter finishes', () => {
    const editor = editorWith('<p>go to example.com</p>');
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

  it('reads plain text as paragraphs of lines', () => {
    expect(parsePastedText('a\r\nb\n\nc\n', schema).content.toString()).toBe(
      '<paragraph("a", hardBreak, "b"), paragraph("c")>',
    );
  });
});
