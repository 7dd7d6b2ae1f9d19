import { Fragment, Node, Schema, Slice } from '@tiptap/pm/model';

const CONTENT = 'br, img, video, audio, iframe, span.qv-quill-emoji';
const BLOCKS = new Set(
  'P DIV BLOCKQUOTE UL OL LI PRE H1 H2 H3 H4 H5 H6 TABLE THEAD TBODY TR HR BR'.split(' '),
);

/** Removes from pasted HTML what other programs put around the text. */
export function cleanPastedHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  body.querySelectorAll('a[href]').forEach((link) => {
    if (!link.textContent?.trim()) {
      link.remove();
    }
  });
  body.querySelectorAll('br.Apple-interchange-newline').forEach((lineBreak) => lineBreak.remove());
  // Browsers copy the computed style of these elements, which is no format that somebody chose.
  body.querySelectorAll('a, th, h1, h2, h3, h4, h5, h6, .mention, .qv-quill-emoji').forEach((element) => {
    element.removeAttribute('style');
  });
  joinLines(body);
  dropBlankLines(body);
  trimEnd(body);
  [body, ...body.querySelectorAll('div, blockquote')]
    .filter((container) => !container.closest('pre, code'))
    .forEach(mergeParagraphsAcrossBlankLines);
  return body.innerHTML;
}

export function holdsText(html: string): boolean {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  body.querySelectorAll('style, script').forEach((element) => element.remove());
  return Boolean(body.textContent?.trim());
}

const isBreak = (node: ChildNode | null) => node?.nodeName === 'BR';
const isBlock = (node: ChildNode | null) => !!node && BLOCKS.has(node.nodeName) && !isBreak(node);

/** The nearest sibling with content. Blank text between the two is removed. */
function neighbour(node: ChildNode, side: 'previousSibling' | 'nextSibling'): ChildNode | null {
  while (node[side] instanceof Text && !/[^ \t\r\n]/.test(node[side].data)) {
    node[side].remove();
  }
  return node[side];
}

/** Mail programs and code editors put each line into a "div": those are lines of one text, not paragraphs. */
function joinLines(body: Element): void {
  // From the last line to the first, so that what follows a line is text already.
  for (const line of [...body.querySelectorAll('div')].reverse()) {
    if (line.closest('pre') || [...line.querySelectorAll('*')].some(isBlock)) {
      continue;
    }
    // This line break only gives an empty line its height.
    if (isBreak(line.lastChild)) {
      line.lastChild?.remove();
    }
    const [previous, next] = [neighbour(line, 'previousSibling'), neighbour(line, 'nextSibling')];
    if (previous && !isBlock(previous) && !isBreak(previous)) {
      line.before(document.createElement('br'));
    }
    if (next && !isBlock(next)) {
      line.after(document.createElement('br'));
    }
    // Code keeps its indentation.
    const text = document.createElement('span');
    text.style.whiteSpace = line.style.whiteSpace;
    text.append(...line.childNodes);
    line.replaceWith(...(text.hasChildNodes() ? [text] : []));
  }
}

/**
 * Word processors put a line break or a lone blank between paragraphs, which already have a blank line
 * between them.
 */
function dropBlankLines(body: Element): void {
  for (const blank of body.querySelectorAll('br, p')) {
    const isBetweenBlocks = isBreak(blank) && isBlock(neighbour(blank, 'previousSibling'));
    if (isBetweenBlocks || (blank.textContent === '\u00A0' && !blank.querySelector('img'))) {
      blank.remove();
    }
  }
}

function hasContent(element: Element): boolean {
  return Boolean(element.textContent?.trim()) || element.matches(CONTENT) || !!element.querySelector(CONTENT);
}

/** Removes empty nodes from the end, also inside the last element that says something. */
function trimEnd(parent: Element): void {
  for (let last = parent.lastChild; last; last = parent.lastChild) {
    if (last instanceof Element) {
      if (last.matches(CONTENT)) {
        return;
      }
      if (hasContent(last)) {
        trimEnd(last);
        return;
      }
    } else if (!(last instanceof Text) || last.data.trim()) {
      return;
    }
    last.remove();
  }
}

function isBlankBetweenParagraphs(node: ChildNode): boolean {
  return (
    (node instanceof Text && !node.data.trim()) ||
    (node instanceof Element &&
      !BLOCKS.has(node.tagName) &&
      node.childElementCount === 0 &&
      !node.textContent?.trim())
  );
}

/** Some programs write a blank line as an empty element between paragraphs: make it one again. */
function mergeParagraphsAcrossBlankLines(container: Element): void {
  let paragraph = [...container.children].find(({ tagName }) => tagName === 'P');
  while (paragraph) {
    const blanks: ChildNode[] = [];
    let next: ChildNode | null = paragraph.nextSibling;
    while (next && isBlankBetweenParagraphs(next)) {
      blanks.push(next);
      next = next.nextSibling;
    }
    if (blanks.length > 0 && next instanceof Element && next.tagName === 'P') {
      const endsInBreak =
        paragraph.lastElementChild?.tagName === 'BR' && paragraph.lastChild === paragraph.lastElementChild;
      paragraph.append(document.createElement('br'), ...(endsInBreak ? [] : [document.createElement('br')]));
      paragraph.append(...next.childNodes);
      [...blanks, next].forEach((node) => node.remove());
    } else {
      paragraph = nextParagraph(paragraph);
    }
  }
}

function nextParagraph(paragraph: Element): Element | undefined {
  let next = paragraph.nextElementSibling;
  while (next && next.tagName !== 'P') {
    next = next.nextElementSibling;
  }
  return next ?? undefined;
}

/** Plain text: blank lines part paragraphs, single line ends break lines. */
export function parsePastedText(text: string, schema: Schema): Slice {
  const paragraphs = text
    .replace(/(?:\r?\n)+$/, '')
    .split(/(?:\r?\n){2,}/)
    .map((part) => {
      const lines = part
        .split(/\r?\n/)
        .flatMap((line, index): (Node | undefined)[] => [
          index > 0 ? schema.nodes['hardBreak']?.create() : undefined,
          line ? schema.text(line) : undefined,
        ]);
      return schema.nodes['paragraph']?.create(
        null,
        lines.filter((node) => node !== undefined),
      );
    });
  return new Slice(Fragment.from(paragraphs.filter((node) => node !== undefined)), 1, 1);
}
