/** Where a trigger is in the window; an element's own rectangle fits. */
export type TriggerRectangle = Pick<DOMRect, 'top' | 'left' | 'width' | 'height'>;

/** Distances from the window's edges, in pixels. */
export interface PanelPosition {
  readonly top: number;
  readonly right: number;
}

const PANEL_WIDTH = 384;
const PANEL_HEIGHT = 468;

const GAP_TO_TRIGGER = 10;
/** Leaves out the window's header and what floats at its bottom. */
const TOP_EDGE = 64;
const BOTTOM_EDGE = 24;
const DOCKED_RIGHT = 16;
const SMALLEST_EDGE = 8;

/**
 * Places the panel below its trigger if it fits there, else above. It is aligned with the trigger's outer
 * side or, when docked, with the window's right edge. In small windows it is moved until all of it is
 * visible.
 */
export function placePanel(
  trigger: TriggerRectangle,
  pointer: { readonly x: number; readonly y: number },
  window: { readonly innerWidth: number; readonly innerHeight: number },
  alignToTrigger: boolean,
): PanelPosition {
  const { innerWidth, innerHeight } = window;
  const below = trigger.top + trigger.height + GAP_TO_TRIGGER;
  const above = trigger.top - PANEL_HEIGHT - GAP_TO_TRIGGER;
  const wanted = innerHeight - pointer.y > PANEL_HEIGHT ? below : above;
  const lowest = innerHeight - PANEL_HEIGHT - BOTTOM_EDGE;
  const top = Math.max(Math.min(Math.max(wanted, TOP_EDGE), lowest), SMALLEST_EDGE);

  const inLineWithRightSide = innerWidth - trigger.left - trigger.width;
  const inLineWithLeftSide = innerWidth - trigger.left - PANEL_WIDTH;
  const aligned = pointer.x > innerWidth / 2 ? inLineWithRightSide : inLineWithLeftSide;
  const leftmost = innerWidth - PANEL_WIDTH - SMALLEST_EDGE;
  const right = alignToTrigger ? Math.max(Math.min(aligned, leftmost), SMALLEST_EDGE) : DOCKED_RIGHT;
  return { top, right };
}
