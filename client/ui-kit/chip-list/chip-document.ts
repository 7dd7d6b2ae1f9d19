import type { JSONContent } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';

import type { MentionMatch } from '../mentions/mention-match';

export const CHIP = 'chip';

/** An invisible character after each chip, so that the caret can stand there. */
export const ZERO_WIDTH_SPACE = '\u200B';

export const CHIP_FIELDS = [
  'id',
  'value',
  'avatarUrl',
  'avatarColor',
  'avatarShape',
  'svgIcon',
  'svgIconClass',
  'additionalClass',
  'listItemDisplay',
  'listItemDescription',
  'statusSvg',
  'isConnectedUser',
  'isGuestUser',
  'secondaryValue',
] as const satisfies readonly (keyof MentionMatch)[];

export function chipsIn(document: Node): MentionMatch[] {
  const chips: MentionMatch[] = [];
  document.descendants((node) => {
    if (node.type.name === CHIP) {
      chips.push(node.attrs);
    }
  });
  return chips;
}

/** Where the typed search begins: behind the last chip before the caret, else at the start of the text. */
export function searchStart(document: Node, caret: number): number {
  let start = 1;
  document.descendants((node, position) => {
    const end = position + node.nodeSize;
    if (node.type.name === CHIP && end <= caret) {
      start = end;
    }
  });
  return start;
}

export function searchText(document: Node, caret: number): string {
  return typedText(document.textBetween(searchStart(document, caret), caret)).trim();
}

/** The text without the invisible characters after chips. */
export function typedText(text: string): string {
  return text.replaceAll(ZERO_WIDTH_SPACE, '');
}

/** One paragraph with these chips, followed by the text that was being typed. */
export function contentWith(chips: readonly MentionMatch[], document: Node): JSONContent {
  const typed = typedText(document.textContent);
  return {
    type: 'doc',
    content: [
      {
        type: 'paragraph',
        content: [...chips.flatMap(chipContent), ...(typed ? [{ type: 'text', text: typed }] : [])],
      },
    ],
  };
}

export function chipContent(chip: MentionMatch): JSONContent[] {
  return [
    { type: CHIP, attrs: { ...chip } },
    { type: 'text', text: ZERO_WIDTH_SPACE },
  ];
}

/** Whether two lists look the same. Fields that are missing, `null` or empty count as equal. */
export function sameChips(some: readonly MentionMatch[], others: readonly MentionMatch[]): boolean {
  return (
    some.length === others.length &&
    some.every((chip, index) =>
      CHIP_FIELDS.every((field) => (chip[field] ?? null) === (others[index]?.[field] ?? null)),
    )
  );
}
