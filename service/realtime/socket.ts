import type { WebSocket } from '@fastify/websocket';
import { FastifyRequest } from 'fastify';

import { callerOfToken } from '../accounts/caller';
import { ServiceContext } from '../core/context';

/** The client's live connection: `/?id_token=<session token>`. */
export function socketHandler(context: ServiceContext) {
  return async (socket: WebSocket, request: FastifyRequest): Promise<void> => {
    // Clients ping as soon as the socket is open, before we know them. They take any frame as a sign of
    // life, so every ping gets one.
    socket.on('message', (data: Buffer) => {
      if (/"type"\s*:\s*"ping"/.test(data.toString())) {
        socket.send(JSON.stringify({ type: 'pong' }));
      }
    });
    const { id_token: token } = request.query as { id_token?: string };
    const caller = token && (await callerOfToken(context.db, token));
    if (!caller) {
      socket.close(4401, 'No session');
      return;
    }
    if (socket.readyState !== socket.OPEN) {
      return;
    }
    const remove = context.events.add({
      ...caller,
      send: (text) => socket.send(text),
      close: () => socket.close(4401, 'The session is over'),
    });
    socket.on('close', remove);
    socket.on('error', remove);
  };
}
