import { once } from 'node:events';
import WebSocket from 'ws';

import type { SocketMessage } from '@common/protocol/socket-message';

import { openSession } from './accounts/sessions/sessions';
import { signSessionToken } from './accounts/sessions/tokens';
import { RunningService, ServiceOptions, startService } from './service';

/** Somebody who is signed in, for tests that speak HTTP with a running service. */
export interface TestCaller {
  readonly userId: string;
  readonly orgId: string;
  readonly token: string;
  /** Sends `body` as JSON, if there is one. `[org]` and `[user]` in the path are replaced. */
  send(method: string, path: string, body?: unknown, headers?: Record<string, string>): Promise<Response>;
  /** The JSON of a successful read. */
  get<T>(path: string): Promise<T>;
  /** Opens the live connection. */
  listen(): Promise<TestSocket>;
}

export interface TestSocket {
  /** What has arrived so far, pongs left out. */
  readonly events: SocketMessage[];
  close(): void;
}

/** A picture of one pixel. */
export const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
export const PIXEL_URL = `data:image/png;base64,${PIXEL.toString('base64')}`;

/** Made by the first test of a process: all others copy its data, which is much faster than creating it. */
let demo: Promise<RunningService> | undefined;

/** Starts a service in memory that has the demo data to itself. */
export async function startForTest(options: Partial<ServiceOptions> = {}): Promise<RunningService> {
  demo ??= startService({ port: 0, data: 'memory' });
  return startService({ port: 0, data: 'memory', copyOf: await demo, ...options });
}

/** Signs in the user with this e-mail in their first org, or in the org of that name. */
export async function signInForTest(
  { context, url }: RunningService,
  email: string,
  orgName?: string,
  primaryFactor = 'password',
  providerId?: string,
): Promise<TestCaller> {
  const user = context.db.get<{ id: string; org_id: string; person_id: string; home_user_id: string | null }>(
    `SELECT users.* FROM users JOIN persons ON persons.id = person_id JOIN orgs ON orgs.id = org_id
     WHERE email = ? AND (? IS NULL OR orgs.record ->> 'name' = ?) ORDER BY users.rowid LIMIT 1`,
    email,
    orgName ?? null,
    orgName ?? null,
  );
  if (!user) {
    throw new Error(`Nobody signs in as ${email}.`);
  }
  const session = openSession(context.db, {
    memberId: user.home_user_id ?? user.id,
    userId: user.id,
    primaryFactor,
    providerId,
  });
  const token = await signSessionToken(context.db, session.id, user.person_id);
  const send: TestCaller['send'] = (method, path, body, headers) =>
    fetch(`${url}/${path.replace('[org]', user.org_id).replace('[user]', user.id)}`, {
      method,
      headers: {
        Authorization: `Bearer ${token}`,
        'Content-Type': 'application/vnd.halvio+json;v=1.0',
        ...headers,
      },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
  return {
    userId: user.id,
    orgId: user.org_id,
    token,
    send,
    get: async <T>(path: string) => {
      const response = await send('GET', path);
      if (!response.ok) {
        throw new Error(`${path} answered ${response.status}: ${await response.text()}`);
      }
      return (await response.json()) as T;
    },
    listen: () => listen(`${url.replace('http', 'ws')}?id_token=${token}`),
  };
}

/** Sends one piece of a file to the address that takes them. */
export function sendPiece(
  { token }: TestCaller,
  url: string,
  index: number,
  bytes: Uint8Array,
): Promise<Response> {
  const form = new FormData();
  form.set('chunkIndex', String(index));
  form.set('chunk', new Blob([new Uint8Array(bytes)]));
  return fetch(url, { method: 'POST', headers: { Authorization: `Bearer ${token}` }, body: form });
}

async function listen(url: string): Promise<TestSocket> {
  const events: SocketMessage[] = [];
  const socket = new WebSocket(url);
  socket.on('message', (data) => {
    const event = JSON.parse(String(data)) as SocketMessage;
    if (event.type !== 'pong') {
      events.push(event);
    }
  });
  await once(socket, 'open');
  // The answer shows that the service knows the connection, so that no later event is missed.
  socket.send('{"type":"ping"}');
  await once(socket, 'message');
  return { events, close: () => socket.close() };
}
