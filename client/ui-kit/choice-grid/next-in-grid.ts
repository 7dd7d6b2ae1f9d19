interface Place {
  readonly x: number;
  readonly y: number;
}

/**
 * The index of the item that a key leads to in a wrapped row, by the items' places on screen. Nothing for
 * keys that don't move.
 */
export function nextInGrid(places: readonly Place[], index: number, key: string): number | undefined {
  const { x, y } = places[index] ?? { x: 0, y: 0 };
  const orStay = (found: number) => (found < 0 ? index : found);
  switch (key) {
    case 'ArrowLeft':
      return Math.max(index - 1, 0);
    case 'ArrowRight':
      return Math.min(index + 1, places.length - 1);
    case 'ArrowUp':
      return orStay(places.findLastIndex((place) => place.x === x && place.y < y));
    case 'ArrowDown':
      return orStay(places.findIndex((place) => place.x === x && place.y > y));
    case 'Home':
      return 0;
    case 'End':
      return places.length - 1;
    default:
      return undefined;
  }
}
