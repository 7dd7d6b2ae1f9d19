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
