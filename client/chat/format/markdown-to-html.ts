import { Marked, Tokenizer } from 'marked';

import { replaceAddresses, withWholeAddresses } from '@common/messages/addresses';
import { codePieces } from '@common/messages/code-pieces';
import { emphasisAsHtml } from '@common/messages/emphasis';
import { escapeHtml, isSafeAddress, linkStart } from '@common/messages/html';
import { replaceLinks } from '@common/messages/links';
import { SHIELDED_CODE, asWritten, shieldedCode } from '@common/messages/marks';
import { CHANNEL_MENTION, MENTION } from '@common/messages/mentions';
import { piecesOf } from '@common/messages/pieces';
import { Placeholders, unescaped } from '@common/messages/placeholders';
import { readablePart } from '@common/messages/readable-part';
import { replaceEmoji } from '@common/messages/tokens';

import { withBlankLines } from './blank-lines';
import { ReaderContext, RenderContext } from './message-format.types';
import { channelMentionHtml, emojiHtml, mentionHtml } from './token-html';

const LINE_BREAK = /<br\s*\/?>/g;

/** Stars that open a bullet or draw a rule are no emphasis. */
const STAR_RULE = /^[ \t]*(?:\*[ \t]*){3,}$/gm;
const STAR_BULLET = /^([ \t>]*)\*(?=[ \t])/gm;

/** Deeper nesting than this is shown as text: the parser recurses into each level. */
const DEEPEST_NESTING = /^(?:[ \t]*(?:>|(?:[-+*]|\d+[.)])[ \t])){10}/gm;

const BLOCK_TAG = '</?(?:ol|ul|li|blockquote|pre|code|table|thead|tbody|tr|th|td|br)(?:\\s[^>]*)?/?>';
/** Newlines beside block tags. Blocks of code match first, so that theirs are kept. */
const NEWLINES_AROUND_BLOCKS = new RegExp(
  `(<pre>.*?</pre>)|(?<!\\n)\\n+(?=${BLOCK_TAG}|</(?:p|h[1-6])>)|(?<=${BLOCK_TAG})\\n+`,
  'gs',
);

/** Browsers need many seconds to break a longer paragraph into lines, in Arabic for instance. */
const LONGEST_PARAGRAPH = 10_000;

/** The head of a table without headings. Readers don't see it, so the editor doesn't get it either. */
const EMPTY_HEADINGS = /<thead><tr>(?:<th[^>]*><\/th>)+<\/tr><\/thead>(?=<tbody>)/g;

/** Text of other people never becomes markup: the parser knows no HTML, links or images. */
const never = () => undefined;
const parser = new Marked({
  gfm: true,
  breaks: true,
  tokenizer: {
    html: never,
    tag: never,
    link: never,
    reflink: never,
    autolink: never,
    url: never,
    def: never,
    del: never,
    emStrong: never,
    lheading: never,
    // Only fences make code blocks; indented lines are ordinary text.
    code: never,
    /** The parser's own rule reads a quote anew for each table in it. */
    blockquote(source) {
      const raw = this.rules.block.blockquote.exec(source)?.[0].replace(/\n$/, '');
      if (!raw) {
        return undefined;
      }
      const text = raw.replace(/^ {0,3}> ?/gm, '');
      const { state } = this.lexer;
      const { top } = state;
      // Quotes hold paragraphs, also inside lists.
      state.top = true;
      const tokens = this.lexer.blockTokens(text, []);
      state.top = top;
      return { type: 'blockquote', raw, text, tokens };
    },
    /** The parser's own rule drops blanks at the beginning of lines. */
    paragraph(source) {
      const found = Tokenizer.prototype.paragraph.call(this, source);
      return found && /^[ \t]/m.test(found.raw)
        ? { ...found, tokens: this.lexer.inline(found.raw.replace(/\n$/, '')) }
        : found;
    },
    // Everything that no other rule has taken is plain text.
    inlineText(source) {
      const [raw = ''] = /^(?:`+|[\\\n]|[^`\\\n]+)/.exec(source) ?? [];
      return { type: 'text', raw, text: raw, escaped: false };
    },
  },
  renderer: {
    br: ({ raw }) => `<br>${/(?<![ \t])[ \t]*$/.exec(raw)?.[0] ?? ''}`,
    // The parser may find code that was not taken out before, an open fence say: show it as it was written.
    code: ({ text, lang = '' }) =>
      `<pre><code${lang.replace(/^([\w+#.-]*).*/s, (_, word) => word && ` class="language-${word}"`)}>${asWritten(escapeHtml(text.replace(/\n$/, '')))}</code></pre>`,
    codespan: ({ text }) => `<code>${asWritten(escapeHtml(text))}</code>`,
    checkbox: ({ checked }) => (checked ? '☑ ' : '☐ '),
  },
});

/** Message text as HTML for reading. */
export function markdownToDisplayHtml(markdown: string, context: ReaderContext): string {
  return render(markdown, context);
}

/** Message text as HTML that the editor reads back into the same text. */
export function markdownToEditorHtml(markdown: string, context: ReaderContext): string {
  // Outside code, newlines stand only between tags here; the editor would take them for text.
  return render(markdown, { ...context, forEditor: true })
    .replace(EMPTY_HEADINGS, '')
    .replace(/\u200B(?=<(?:em|strong)>)/g, '')
    .replace(/(<pre>.*?<\/pre>)|\n/gs, '$1');
}

/**
 * What the dialect knows beyond plain markdown is finished first and taken out of the text, so that
 * neither the parser nor a later step can read anything into a name, an address or an escape.
 */
function render(markdown: string, context: RenderContext): string {
  const placeholders = new Placeholders();
  // An edit writes back what the editor has read, so that reads everything.
  const readable = context.forEditor ? markdown : readablePart(markdown);
  const code: string[] = [];
  const shielded = codePieces(placeholders.holdMarks(readable))
    .map(({ kind, text }) => (kind === 'text' ? withWholeAddresses(text) : shieldedCode(code.push(text) - 1)))
    .join('');
  const finished = finishTokens(placeholders.holdEscapes(shielded), context, placeholders);
  const blocks = parser.lexer(finished.replace(SHIELDED_CODE, (_, index) => code[Number(index)] ?? ''));
  const html = parser.parser(withBlankLines(blocks, Boolean(context.forEditor)));
  const formatted = placeholders.html(html.replace(NEWLINES_AROUND_BLOCKS, (_, code = '') => code));
  const rest = piecesOf(unformatted(markdown, readable.length), LONGEST_PARAGRAPH);
  const isNewParagraph = markdown.slice(readable.length - 1, readable.length + 2).includes('\n\n');
  return (
    formatted.replace(/(?<!\n)\n+$/, '') +
    rest.map((piece, index) => plainLines(piece, index > 0 || !isNewParagraph)).join('')
  );
}

/** The text from `start` on as people have written it, without reading its formats. In code nothing is escaped. */
function unformatted(markdown: string, start: number): string {
  let end = 0;
  const pieces = start < markdown.length ? codePieces(markdown) : [];
  return pieces
    .map(({ kind, text }) => {
      const rest = text.slice(Math.max(0, start - end));
      end += text.length;
      return kind === 'text' ? unescaped(rest) : rest;
    })
    .join('')
    .trim();
}

/** A blank line at the end needs a break of its own to be seen. */
const plainLines = (text: string, isContinued: boolean) =>
  `<p${isContinued ? ' class="continued"' : ''}>${escapeHtml(text.replace(/\n$/, '\n\n')).replaceAll('\n', '<br>')}</p>`;

function finishTokens(text: string, context: RenderContext, placeholders: Placeholders): string {
  const plain = (written: string) => placeholders.hold(escapeHtml(placeholders.text(written)), written);
  const link = (label: string, url: string, source: string) =>
    placeholders.hold(linkStart(url), source) + label + placeholders.hold('</a>', '');
  /** The editor gets bare addresses as text, so that it writes them back without making links of them. */
  const bareLink = (address: string, url: string) =>
    context.forEditor ? plain(address) : link(plain(address), url, '');

  const lines = text
    .replace(STAR_RULE, '---')
    .replace(STAR_BULLET, '$1-')
    .replace(DEEPEST_NESTING, (markers) => markers + placeholders.hold('', ''));
  const withoutLinks = replaceLinks(lines, ({ source, label, address }) => {
    const url = placeholders
      .text(address)
      .trim()
      .replace(/\s+["'(].*$/, '')
      .replaceAll(' ', '%20');
    if (!isSafeAddress(url)) {
      return plain(source);
    }
    const name = replaceAddresses(label, plain);
    // The stars and pluses that are left belong to the name, "C++" say.
    return link(emphasisAsHtml(name, placeholders).replace(/[*+~_]+/g, plain), url, source);
  });

  const withMentions = replaceAddresses(withoutLinks, bareLink)
    .replace(LINE_BREAK, (source) => placeholders.hold('<br>', source))
    .replace(MENTION, (source, id: string, label?: string) =>
      placeholders.hold(mentionHtml(id, label && placeholders.source(label), context), source),
    )
    .replace(CHANNEL_MENTION, (source, id: string, label?: string) =>
      placeholders.hold(channelMentionHtml(id, label && placeholders.source(label), context), source),
    )
    .replace(/&/g, plain);

  const withEmoji = replaceEmoji(withMentions, (id, source) => {
    const drawing = context.emojiLookup?.(id);
    return drawing && placeholders.hold(emojiHtml(id, drawing), source);
  });
  return emphasisAsHtml(withEmoji, placeholders);
}
