import type { WebSocket } from '@fastify/websocket';
import { FastifyRequest } from 'fastify';

import { isRenewable } from '../accounts/auth-records';
import { callerOfToken } from '../accounts/caller';
import { isHalfFinished, liveSession } from '../accounts/sessions/sessions';
import { visitorOfToken } from '../calls/rooms/visitor';
import { inBackground } from '../core/background';
import { ServiceContext } from '../core/context';

/** Clients ping every 30 s, so one that was silent for this long has lost its network. */
const LONGEST_SILENCE_MS = 90_000;
/** A client with so much still to be sent has stopped reading. */
const MOST_UNSENT_BYTES = 10 * 1024 * 1024;

const NOBODY = { sessionId: '', personId: '', userId: '', orgId: '' };

/** The client's live connection: `/?id_token=<token>`, with that of a session or of a visitor of a call room. */
export function socketHandler(context: ServiceContext) {
  return async (socket: WebSocket, request: FastifyRequest): Promise<void> => {
    const { id_token: token } = request.query as { id_token?: string };
    const joined = join(context, socket, token);
    // Pings are no activity: a page that nobody uses sends them as well.
    const answer = async (sessionId?: string) =>
      sessionId && !(await mayGoOn(context, sessionId, token))
        ? socket.close(4401, 'The session is over')
        : socket.send(JSON.stringify({ type: 'pong' }));
    const silence = setInterval(() => socket.terminate(), LONGEST_SILENCE_MS).unref();
    socket.on('close', () => clearInterval(silence));
    // Clients ping as soon as the connection is open, before it is known who they are. The answer has to wait
    // for that, because clients take it as a sign that events arrive.
    socket.on('message', () => {
      silence.refresh();
      // Clients send nothing but pings. Whatever else a stolen session sends must not keep it listening.
      void inBackground(async () => answer(await joined));
    });
    await joined;
  };
}

/** Whether the session is still good for what the socket brings. Once its token is too old, it has to get another one. */
async function mayGoOn(context: ServiceContext, sessionId: string, token = ''): Promise<boolean> {
  const { db } = context;
  const session = liveSession(db, sessionId);
  return (
    session !== undefined &&
    !isHalfFinished(db, sessionId) &&
    ((await callerOfToken(db, token)) !== undefined || isRenewable(context, session))
  );
}

/** Returns the id of the session, if it is one. */
async function join(context: ServiceContext, socket: WebSocket, token = ''): Promise<string | undefined> {
  const caller = await callerOfToken(context.db, token);
  const visitor = caller ? undefined : await visitorOfToken(context.db, token);
  if (!caller && !visitor) {
    socket.close(4401, 'No session');
  } else if (socket.readyState === socket.OPEN) {
    const line = {
      send: (text: string) =>
        socket.bufferedAmount > MOST_UNSENT_BYTES ? socket.terminate() : socket.send(text),
      close: () => socket.close(4401, 'The session is over'),
    };
    const leave = caller
      ? context.presence.join({ ...caller, ...line })
      : context.events.add({ ...NOBODY, visitorId: visitor?.id, ...line });
    socket.on('close', leave);
    socket.on('error', leave);
  }
  return caller?.sessionId;
}
