/** In pixels: from the window's edges, between cards, and the height of the line that counts the waiting. */
export const EDGE = 20;
const GAP = 12;
const INDICATOR = 30;

/** How far from the window's edge the cards of one corner lie, the oldest first. `base` is what they keep clear of. */
export function cardOffsets(heights: readonly number[], hasWaiting: boolean, base = 0): number[] {
  let next = base + EDGE + (hasWaiting ? INDICATOR + GAP : 0);
  return heights.map((height) => {
    const offset = next;
    next += height + GAP;
    return offset;
  });
}

/** How much of a page's lower end the cards cover. */
export const coveredHeight = (heights: readonly number[], hasWaiting: boolean, base = 0): number =>
  heights.length ? (cardOffsets([...heights, 0], hasWaiting, base).at(-1) ?? 0) : 0;
