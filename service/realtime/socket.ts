import type { WebSocket } from '@fastify/websocket';
import { FastifyRequest } from 'fastify';

import { Caller, callerOfToken } from '../accounts/caller';
import { ServiceContext } from '../core/context';

/** The client's live connection: `/?id_token=<session token>`. */
export function socketHandler(context: ServiceContext) {
  return async (socket: WebSocket, request: FastifyRequest): Promise<void> => {
    const { id_token: token } = request.query as { id_token?: string };
    const joined = (token ? callerOfToken(context.db, token) : Promise.resolve(undefined)).then((caller) =>
      join(context, socket, caller),
    );
    // Clients ping as soon as the connection is open, before it is known who they are. The answer has to wait
    // for that, because clients take it as a sign that events arrive.
    socket.on('message', (data: Buffer) => {
      if (/"type"\s*:\s*"ping"/.test(data.toString())) {
        void joined.then(() => socket.send(JSON.stringify({ type: 'pong' })));
      }
    });
    await joined;
  };
}

function join(context: ServiceContext, socket: WebSocket, caller: Caller | undefined): void {
  if (!caller) {
    socket.close(4401, 'No session');
  } else if (socket.readyState === socket.OPEN) {
    const leave = context.presence.join({
      ...caller,
      send: (text) => socket.send(text),
      close: () => socket.close(4401, 'The session is over'),
    });
    socket.on('close', leave);
    socket.on('error', leave);
  }
}
