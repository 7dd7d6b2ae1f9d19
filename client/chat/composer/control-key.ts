/** Keys that mean something to the screen around the composer. */
export type ControlKey =
  'Enter' | 'Escape' | 'ArrowUp' | 'CtrlArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

/** What a pressed key means to the screen around, if anything. Enter isn't among them: it has to send first. */
export function controlKeyOf({ key, ctrlKey, metaKey }: KeyboardEvent): ControlKey | undefined {
  switch (key) {
    case 'ArrowUp':
      return ctrlKey || metaKey ? 'CtrlArrowUp' : key;
    case 'Escape':
    case 'ArrowDown':
    case 'ArrowLeft':
    case 'ArrowRight':
      return key;
    default:
      return undefined;
  }
}
