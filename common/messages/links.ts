const LINK_START = /\[([^[\]\n]+)\]\(/g;

interface WrittenLink {
  readonly index: number;
  readonly source: string;
  readonly label: string;
  readonly address: string;
}

/**
 * The end of an address. It may contain pairs of parentheses; without a pair, the first closing one ends it.
 */
function addressEnd(text: string, start: number, firstClosing: number): number {
  let isInside = false;
  for (let index = start; index < text.length; index++) {
    const character = text[index];
    if (character === ')' && !isInside) {
      return index;
    }
    if (character === '\n' || (character === '(' && isInside)) {
      break;
    }
    isInside = character === '(' || (isInside && character !== ')');
  }
  return firstClosing;
}

/**
 * Finds links like `[label](address)` in one pass, so that a text full of unclosed links isn't slower than
 * any other.
 */
function* linksIn(text: string): Generator<WrittenLink> {
  const starts = new RegExp(LINK_START);
  let closing = 0;
  let lineEnd = 0;
  for (let match = starts.exec(text); match; match = starts.exec(text)) {
    const start = starts.lastIndex;
    // The next positions are searched for only when the last ones have been passed.
    closing = closing < start ? indexOrEnd(text, ')', start) : closing;
    lineEnd = lineEnd < start ? indexOrEnd(text, '\n', start) : lineEnd;
    if (closing > start && closing < lineEnd) {
      const end = addressEnd(text, start, closing);
      starts.lastIndex = end + 1;
      yield {
        index: match.index,
        source: text.slice(match.index, end + 1),
        label: match[1] ?? '',
        address: text.slice(start, end),
      };
    }
  }
}

function indexOrEnd(text: string, character: string, start: number): number {
  const index = text.indexOf(character, start);
  return index < 0 ? text.length : index;
}

export function hasLink(text: string): boolean {
  return !linksIn(text).next().done;
}

export function replaceLinks(text: string, replacement: (link: WrittenLink) => string): string {
  let result = '';
  let end = 0;
  for (const link of linksIn(text)) {
    result += text.slice(end, link.index) + replacement(link);
    end = link.index + link.source.length;
  }
  return result + text.slice(end);
}
