export interface CallLink {
  readonly kind: 'Call';
  readonly roomId: string;
}

/** A link that opens the desktop app: a sign-in made in the browser, or a call room to join. */
export type ParsedDeepLink = { readonly kind: 'Authenticate'; readonly query: string } | CallLink;

export const DEEP_LINK_AUTHENTICATE_PATH = 'authenticate';
export const DEEP_LINK_CALL_PATH = 'call';

export const CALL_ROOM_ID_PATTERN = /^[A-Za-z0-9_-]+$/;

export const isValidCallRoomId = (roomId: string): boolean => CALL_ROOM_ID_PATTERN.test(roomId);

export function parseDeepLink(url: string, protocol: string): ParsedDeepLink | undefined {
  const prefix = `${protocol}://`;
  if (!protocol || !url.startsWith(prefix)) {
    return undefined;
  }
  const link = url.slice(prefix.length);
  const queryStart = link.indexOf('?');
  const path = queryStart < 0 ? link : link.slice(0, queryStart);
  const query = queryStart < 0 ? '' : link.slice(queryStart + 1);
  const [kind, ...rest] = segmentsOf(path);
  if (kind === DEEP_LINK_AUTHENTICATE_PATH && query) {
    return { kind: 'Authenticate', query };
  }
  const roomId = kind === DEEP_LINK_CALL_PATH && rest.length === 1 ? toRoomId(rest[0]) : undefined;
  return roomId ? { kind: 'Call', roomId } : undefined;
}

export function buildProtocolCallUrl(protocol: string, roomId: string): string {
  return `${protocol}://${DEEP_LINK_CALL_PATH}/${encodeURIComponent(roomId)}`;
}

/** The room of a web link to a call, on any host that serves the client. */
export function parseCallRoomJoinUrl(url: string): string | undefined {
  const address = URL.parse(url);
  if (!address || !['https:', 'http:'].includes(address.protocol)) {
    return undefined;
  }
  const [kind, roomId] = segmentsOf(address.pathname).slice(-2);
  return kind === DEEP_LINK_CALL_PATH ? toRoomId(roomId) : undefined;
}

const segmentsOf = (path: string): string[] => path.split('/').filter(Boolean);

function toRoomId(segment = ''): string | undefined {
  try {
    const roomId = decodeURIComponent(segment);
    return isValidCallRoomId(roomId) ? roomId : undefined;
  } catch {
    return undefined;
  }
}
