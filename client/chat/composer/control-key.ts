/** Keys that mean something to the screen around the composer. */
export type ControlKey =
  'Enter' | 'Escape' | 'ArrowUp' | 'CtrlArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';
