import type { WebSocket } from '@fastify/websocket';
import { FastifyRequest } from 'fastify';

import { callerOfToken } from '../accounts/caller';
import { hasRunOut } from '../accounts/sessions/sessions';
import { visitorOfToken } from '../calls/rooms/visitor';
import { ServiceContext } from '../core/context';

const NOBODY = { sessionId: '', personId: '', userId: '', orgId: '' };

/** The client's live connection: `/?id_token=<token>`, with that of a session or of a visitor of a call room. */
export function socketHandler(context: ServiceContext) {
  return async (socket: WebSocket, request: FastifyRequest): Promise<void> => {
    const { id_token: token } = request.query as { id_token?: string };
    const joined = join(context, socket, token);
    // Pings are no activity: a page that nobody uses sends them as well.
    const answer = (sessionId?: string) =>
      sessionId && hasRunOut(context.db, sessionId)
        ? socket.close(4401, 'The session is over')
        : socket.send(JSON.stringify({ type: 'pong' }));
    // Clients ping as soon as the connection is open, before it is known who they are. The answer has to wait
    // for that, because clients take it as a sign that events arrive.
    socket.on('message', (data: Buffer) => {
      if (/"type"\s*:\s*"ping"/.test(data.toString())) {
        void joined.then(answer);
      }
    });
    await joined;
  };
}

/** Returns the id of the session, if it is one. */
async function join(context: ServiceContext, socket: WebSocket, token = ''): Promise<string | undefined> {
  const caller = await callerOfToken(context.db, token);
  const visitor = caller ? undefined : await visitorOfToken(context.db, token);
  if (!caller && !visitor) {
    socket.close(4401, 'No session');
  } else if (socket.readyState === socket.OPEN) {
    const line = {
      send: (text: string) => socket.send(text),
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
