import type { WebSocket } from '@fastify/websocket';
import { FastifyRequest } from 'fastify';

import { CallRelay } from './call-relay';

/** The line of one browser into a call. What it says before it is let in waits for that. */
export const callSocketHandler =
  (relay: CallRelay) =>
  async (socket: WebSocket, request: FastifyRequest): Promise<void> => {
    const { token = '', session } = request.query as { token?: string; session?: string };
    const connected = relay.connect(socket, String(token), session);
    socket.on('message', (data: Buffer) => {
      connected
        .then((line) => line && relay.hear(line, data.toString()))
        .catch((error: unknown) => {
          console.error('A message of a call failed:', error);
          socket.close(1011);
        });
    });
    // Comes before the close of a socket whose message was too long.
    socket.on('error', () => undefined);
    await connected;
  };
