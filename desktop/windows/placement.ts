import type { Rectangle } from 'electron';

export interface Placement extends Rectangle {
  readonly isMaximized: boolean;
  readonly isFullScreen: boolean;
}

function overlap(startA: number, lengthA: number, startB: number, lengthB: number): number {
  return Math.max(0, Math.min(startA + lengthA, startB + lengthB) - Math.max(startA, startB));
}

export function isWithinAny(areas: readonly Rectangle[], { x, y, width, height }: Rectangle): boolean {
  return areas.some(
    (area) => overlap(x, width, area.x, area.width) > 0 && overlap(y, height, area.y, area.height) > 0,
  );
}

/**
 * The saved placement if a display shows a part of it, else a window in the middle of the primary display.
 */
export function placeOnScreen(saved: Placement, areas: readonly Rectangle[], primary: Rectangle): Placement {
  if (isWithinAny(areas, saved)) {
    return saved;
  }
  const width = Math.min(Math.max(saved.width, 1280), primary.width);
  const height = Math.min(Math.max(saved.height, 720), primary.height);
  return {
    x: primary.x + Math.floor((primary.width - width) / 2),
    y: primary.y + Math.floor((primary.height - height) / 2),
    width,
    height,
    isMaximized: false,
    isFullScreen: false,
  };
}
