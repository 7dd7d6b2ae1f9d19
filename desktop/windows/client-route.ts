/** Chromium and Node write the drive letter of a file differently. */
const pathOf = ({ pathname }: URL): string => pathname.replace(/^\/[a-z]:/i, (drive) => drive.toUpperCase());

/** Compares protocol and host. All files have the same origin here. */
export const haveSameOrigin = (a: URL | null, b: URL | null): boolean =>
  a !== null && a.protocol === b?.protocol && a.host === b.host;

/**
 * The client's route in an address; nothing if it isn't the client's page. In the packaged app only the
 * client's own file counts.
 */
export function routeOf(address: string, clientAddress: string): string | undefined {
  const url = URL.parse(address);
  const client = URL.parse(clientAddress);
  if (!url || !client || !haveSameOrigin(url, client)) {
    return undefined;
  }
  if (pathOf(url) === pathOf(client)) {
    return url.hash.startsWith('#/') ? url.hash.slice(1) : '/';
  }
  return url.protocol === 'file:' ? undefined : url.pathname;
}
