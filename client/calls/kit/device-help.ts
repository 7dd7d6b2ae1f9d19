/** Tells in one sentence what to do about a camera or a microphone that the browser doesn't give. */
export function deviceHelp(device: 'camera' | 'microphone', error: unknown): string {
  switch ((error as Partial<Error> | undefined)?.name) {
    case 'NotAllowedError':
      return `Halvio can't use your ${device}. Allow the ${device} for this page in your browser.`;
    case 'NotFoundError':
      return `No ${device} found. Connect one to use it in the call.`;
    default:
      return `Your ${device} can't be used at the moment. Another app may be using it.`;
  }
}

/** Tells in one sentence what to do about a screen that can't be shared; nothing if the person has cancelled. */
export function screenHelp(error: unknown): string | undefined {
  switch ((error as Partial<Error> | undefined)?.name) {
    // Some browsers want the click in the window that shares, which a call in its own window isn't.
    case 'InvalidStateError':
      return 'Your browser shares screens from the main window only. Dock the call first.';
    // Firefox finds no screen where the system keeps it back; browsers on phones can't share at all.
    case 'NotFoundError':
    case 'TypeError':
      return "Your browser can't share a screen on this device.";
    default:
      return undefined;
  }
}
