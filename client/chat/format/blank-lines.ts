import type { Token, Tokens } from 'marked';

const newlinesIn = (text: string) => text.split('\n').length - 1;

const isParagraph = (token?: Token) => token?.type === 'paragraph' || token?.type === 'text';

/** Wraps HTML of our own as a token, to stand between those of the parser. */
const markup = (html: string): Tokens.HTML => ({
  type: 'html',
  block: true,
  pre: false,
  raw: '',
  text: html,
});

/**
 * Markdown drops all blank lines but the first. Readers should see them, and the editor gets an empty
 * paragraph for each, so that it writes exactly the same newlines again.
 */
export function withBlankLines(tokens: readonly Token[], forEditor: boolean): Token[] {
  return tokens.flatMap((token, index): Token[] => {
    const [previous, isLast] = [tokens[index - 1], index === tokens.length - 1];
    switch (token.type) {
      case 'space':
        return isLast ? [] : blankLines(newlinesIn(token.raw), forEditor, previous);
      case 'blockquote':
        return [{ ...token, tokens: withBlankLines(token.tokens ?? [], forEditor) }];
      case 'list':
        return partedList(token as Tokens.List, forEditor);
      default:
        return [token];
    }
  });
}

function blankLines(newlines: number, forEditor: boolean, previous?: Token): Token[] {
  if (newlines < 3) {
    return [];
  }
  if (forEditor) {
    return [markup('<p></p>'.repeat(newlines - 2))];
  }
  if (previous?.type === 'paragraph') {
    previous.tokens?.push(markup('<br>'.repeat(newlines - 1)));
    return [];
  }
  return [markup('<br>'.repeat(newlines - 2))];
}

/**
 * Splits a list at blank lines between its items: for the parser it is one list, for whoever wrote it
 * several.
 */
function partedList(list: Tokens.List, forEditor: boolean): Token[] {
  const parts: Token[] = [];
  let items: Tokens.ListItem[] = [];
  list.items.forEach((item, index) => {
    const blocks = withBlankLines(item.tokens.map(withoutIndent), forEditor);
    // The editor's items have to begin with a paragraph: it would throw out anything else.
    const needsStart = forEditor && !isParagraph(blocks[0]);
    items.push({ ...item, tokens: needsStart ? [markup('<p></p>'), ...blocks] : blocks });
    const gap = newlinesIn(/(?<!\s)\s*$/.exec(item.raw)?.[0] ?? '');
    const isLast = index === list.items.length - 1;
    if (isLast || gap > (forEditor ? 1 : 2)) {
      const start = list.ordered ? Number.parseInt(items[0]?.raw ?? '', 10) : list.start;
      parts.push({ ...list, start, items }, ...(isLast ? [] : blankLines(gap, forEditor)));
      items = [];
    }
  });
  return parts;
}

/** Removes the indentation that the further lines of a list item have. */
function withoutIndent(block: Token): Token {
  if (!isParagraph(block)) {
    return block;
  }
  const tokens = ((block as Tokens.Paragraph).tokens ?? []).map((token, index): Token => {
    if (token.type === 'br') {
      return { ...token, raw: token.raw.trimEnd() };
    }
    return index === 0 && token.type === 'text'
      ? { ...token, text: (token as Tokens.Text).text.trimStart() }
      : token;
  });
  return { ...block, tokens };
}
