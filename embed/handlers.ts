/** Calls a function of the site. If it throws, the embed goes on. */
export function callHandler<Args extends unknown[]>(
  name: string,
  handler: ((...args: Args) => void) | undefined,
  args: Args,
): void {
  try {
    handler?.(...args);
  } catch (error) {
    console.error(`[HalvioEmbed] Error in ${name} handler:`, error);
  }
}
