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
/** Below the window's header, above what floats at its bottom. */
const TOP_EDGE = 64;
const BOTTOM_EDGE = 24;
const DOCKED_RIGHT = 16;
const SMALLEST_EDGE = 8;

/**
 * Below the trigger where the panel fits there, else above it; in line with the trigger's outer side or,
 * docked, at the window's right edge. Small windows keep all of it in sight.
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
