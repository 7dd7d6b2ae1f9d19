import { WritableSignal } from '@angular/core';

export type ToolbarButton =
  | 'emoji'
  | 'attach'
  | 'mention'
  | 'commands'
  | 'heading'
  | 'bold'
  | 'underline'
  | 'italic'
  | 'strike'
  | 'link'
  | 'bullet'
  | 'ordered'
  | 'blockquote'
  | 'code'
  | 'code-block'
  | 'table';

export const TOOLBAR_GROUPS: readonly (readonly ToolbarButton[])[] = [
  ['emoji', 'attach', 'mention', 'commands'],
  ['heading', 'bold', 'underline', 'italic', 'strike', 'link'],
  ['bullet', 'ordered', 'blockquote'],
  ['code', 'code-block'],
  ['table'],
];

/** The groups of tools in the menu that a narrow window shows. */
export const MENU_GROUPS: readonly (readonly ToolbarButton[])[] = [
  ['emoji', 'attach', 'mention', 'commands'],
  ['heading', 'bold', 'italic', 'underline', 'strike', 'link'],
  ['ordered', 'bullet', 'blockquote'],
  ['code', 'code-block'],
  ['table'],
];

/** In a narrow window the first of these goes into the menu first. */
const TOOLBAR_OVERFLOW_ORDER: readonly ToolbarButton[] = [
  'heading',
  'table',
  'code-block',
  'code',
  'blockquote',
  'ordered',
  'bullet',
  'link',
  'strike',
  'italic',
  'underline',
  'bold',
  'commands',
  'mention',
  'attach',
  'emoji',
];

/** The widths of the strip for the buttons, and of one button, in pixels. */
export interface ToolbarMetrics {
  readonly available: number;
  readonly button: number;
}

const BUTTON_GAP = 6;
/** The width of the line between two groups of tools, with 8 pixels on both sides. */
const DIVIDER = 17;

function groupWidth(count: number, button: number): number {
  return count === 0 ? 0 : count * button + (count - 1) * BUTTON_GAP;
}

function requiredToolbarWidth(
  { button }: ToolbarMetrics,
  present: readonly ToolbarButton[],
  overflowed: readonly ToolbarButton[],
): number {
  const groups = TOOLBAR_GROUPS.map((group) => {
    const shown = group.filter((key) => present.includes(key) && !overflowed.includes(key));
    const isLast = group === TOOLBAR_GROUPS.at(-1) && overflowed.length === 0;
    return shown.length ? groupWidth(shown.length, button) + (isLast ? 0 : DIVIDER) : 0;
  });
  const menuButton = overflowed.length ? button : 0;
  return groups.reduce((sum, width) => sum + width, menuButton);
}

/** The buttons that have to go into the menu. */
export function computeOverflowButtons(
  metrics: ToolbarMetrics | undefined,
  present: readonly ToolbarButton[],
): ToolbarButton[] {
  if (!metrics || metrics.available <= 0 || metrics.button <= 0) {
    return [];
  }
  const candidates = TOOLBAR_OVERFLOW_ORDER.filter((key) => present.includes(key));
  const count = candidates.findIndex(
    (_, index) => requiredToolbarWidth(metrics, candidates, candidates.slice(0, index)) <= metrics.available,
  );
  return count < 0 ? candidates : candidates.slice(0, count);
}

/**
 * Follows the strip's width. `sample` is the button that is measured; it has no width while it is in the
 * menu.
 */
export function observeToolbarResize(
  strip: HTMLElement,
  sample: HTMLElement,
  metrics: WritableSignal<ToolbarMetrics | undefined>,
): ResizeObserver {
  const observer = new ResizeObserver(([entry]) => {
    const before = metrics();
    const measured = {
      available: Math.floor(entry?.contentRect.width ?? 0),
      button: sample.offsetWidth || (before?.button ?? 0),
    };
    // Setting equal measures would only start another round of measuring.
    if (measured.available !== before?.available || measured.button !== before.button) {
      metrics.set(measured);
    }
  });
  observer.observe(strip);
  return observer;
}
