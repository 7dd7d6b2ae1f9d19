/**
 * The client's route in an address, or nothing when it isn't the client's page. Every file counts as one and
 * the same origin, so in the packaged app only the client's own file will do.
 */
export function routeOf(address: string, clientAddress: string): string | undefined {
  const url = URL.parse(address);
  const client = URL.parse(clientAddress);
  if (!url || !client || url.protocol !== client.protocol || url.host !== client.host) {
    return undefined;
  }
  if (url.pathname === client.pathname) {
    return url.hash.startsWith('#/') ? url.hash.slice(1) : '/';
  }
  return url.protocol === 'file:' ? undefined : url.pathname;
}
