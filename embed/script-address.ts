// Only known while the script is evaluated, not later in a callback.
const address = URL.parse((document.currentScript as HTMLScriptElement | null)?.src ?? '');

/** The origin that serves this script, and with it the client. */
export const clientOrigin = address?.origin ?? location.origin;

/** The options that stand in the script's own address. */
export const scriptQuery = address?.searchParams ?? new URLSearchParams();
