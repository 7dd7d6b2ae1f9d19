/** All files have the same one. */
export const haveSameOrigin = (a: URL | null, b: URL | null): boolean =>
  a !== null && a.protocol === b?.protocol && a.host === b.host;

/**
 * The client's route in an address, or nothing when it isn't the client's page. In the packaged app only the
 * client's own file will do.
 */
export function routeOf(address: string, clientAddress: string): string | undefined {
  const url = URL.parse(address);
  const client = URL.parse(clientAddress);
  if (!url || !client || !haveSameOrigin(url, client)) {
    return undefined;
  }
  if (url.pathname === client.pathname) {
    return url.hash.startsWith('#/') ? url.hash.slice(1) : '/';
  }
  return url.protocol === 'file:' ? undefined : url.pathname;
}
