import { EmojiRecord } from '../emoji-record';

/** One titled group of emoji in the panel. */
export interface EmojiSection {
  readonly id: string;
  readonly label: string;
  readonly emojis: readonly EmojiRecord[];
}

/** The group with its place in the scrolled content, in pixels. */
export interface PlacedSection extends EmojiSection {
  readonly top: number;
  readonly height: number;
}

/** An emoji by its section and its place in there. */
export interface GridPosition {
  readonly section: number;
  readonly index: number;
}

export const EMOJIS_PER_ROW = 9;
export const ROW_HEIGHT = 36;
export const LABEL_HEIGHT = 32;

const ARROWS = ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown'] as const;
export type ArrowKey = (typeof ARROWS)[number];

export const isArrow = (key: string): key is ArrowKey => ARROWS.some((arrow) => arrow === key);

const rowOf = (index: number) => Math.floor(index / EMOJIS_PER_ROW);

export function placeSections(sections: readonly EmojiSection[]): PlacedSection[] {
  let top = 0;
  return sections.map((section) => {
    const height = LABEL_HEIGHT + Math.ceil(section.emojis.length / EMOJIS_PER_ROW) * ROW_HEIGHT;
    const placed = { ...section, top, height };
    top += height;
    return placed;
  });
}

/** The rows of a section that the viewport shows, with some around them: only these are in the page. */
export function rowsInSight(
  { top, height }: PlacedSection,
  scrollTop: number,
  viewportHeight: number,
): { first: number; end: number } {
  const spare = 3;
  const row = (y: number) => Math.floor((y - top - LABEL_HEIGHT) / ROW_HEIGHT);
  const rows = (height - LABEL_HEIGHT) / ROW_HEIGHT;
  const first = Math.min(Math.max(row(scrollTop) - spare, 0), rows);
  return { first, end: Math.min(Math.max(row(scrollTop + viewportHeight) + 1 + spare, first), rows) };
}

/** The position that an arrow key leads to; the same one at the ends. */
export function moveInGrid(
  sections: readonly EmojiSection[],
  from: GridPosition,
  key: ArrowKey,
): GridPosition {
  const { section, index } = from;
  const { length } = sections[section]?.emojis ?? [];
  const column = index % EMOJIS_PER_ROW;
  const before = sections[section - 1]?.emojis.length;
  const after = sections[section + 1]?.emojis.length;
  switch (key) {
    case 'ArrowLeft':
      if (index > 0) {
        return { section, index: index - 1 };
      }
      return before ? { section: section - 1, index: before - 1 } : from;
    case 'ArrowRight':
      if (index < length - 1) {
        return { section, index: index + 1 };
      }
      return after ? { section: section + 1, index: 0 } : from;
    case 'ArrowUp':
      if (index >= EMOJIS_PER_ROW) {
        return { section, index: index - EMOJIS_PER_ROW };
      }
      return before
        ? { section: section - 1, index: Math.min(rowOf(before - 1) * EMOJIS_PER_ROW + column, before - 1) }
        : from;
    case 'ArrowDown':
      if (rowOf(index) < rowOf(length - 1)) {
        return { section, index: Math.min(index + EMOJIS_PER_ROW, length - 1) };
      }
      return after ? { section: section + 1, index: Math.min(column, after - 1) } : from;
  }
}
