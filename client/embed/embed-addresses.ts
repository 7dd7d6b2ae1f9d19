const ROOT = '/embed';
/** The whole client, a single conversation, and the list of channels. */
export const FULL = `${ROOT}/full`;
export const CHANNEL = `${ROOT}/channel`;
export const CHANNELS = `${ROOT}/channels`;

/** Where people sign in, and where the page goes on afterwards stands in its query as `returnUrl`. */
export const AUTH_ERROR = `${ROOT}/auth-error`;

const isBelow = (root: string, address: string) => /^[/?#]?$/.test(address.charAt(root.length));

/**
 * The address to go on to after a sign-in. Nobody is led out of the embed, whoever has written the link, nor back to where
 * people sign in: that address holds the one that is meant.
 */
export function returnAddress(returnUrl: string | null): string {
  if (returnUrl?.startsWith(AUTH_ERROR) && isBelow(AUTH_ERROR, returnUrl)) {
    return returnAddress(new URLSearchParams(returnUrl.split('?')[1]).get('returnUrl'));
  }
  return returnUrl?.startsWith(ROOT) && isBelow(ROOT, returnUrl) ? returnUrl : ROOT;
}

/** The address of a chat in the embed that `shown` belongs to: the whole client, or a single conversation. */
export function chatAddress(shown: string, chatId: string): string {
  const isFull = shown.startsWith(FULL) && isBelow(FULL, shown);
  return `${isFull ? FULL : CHANNEL}/${encodeURIComponent(chatId)}`;
}
