/** In pixels: from the window's edges, between cards, and the height of the line that counts the waiting. */
const EDGE = 20;
const GAP = 12;
const INDICATOR = 30;

/** How far from the window's edge the cards of one corner lie, the oldest first. */
export function cardOffsets(heights: readonly number[], hasWaiting: boolean): number[] {
  let next = EDGE + (hasWaiting ? INDICATOR + GAP : 0);
  return heights.map((height) => {
    const offset = next;
    next += height + GAP;
    return offset;
  });
}

/** How much of a page's lower end the cards cover. */
export const coveredHeight = (heights: readonly number[], hasWaiting: boolean): number =>
  heights.length ? (cardOffsets([...heights, 0], hasWaiting).at(-1) ?? 0) : 0;

export const INDICATOR_OFFSET = EDGE;
export const SIDE_OFFSET = EDGE;
