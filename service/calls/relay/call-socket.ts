import type { WebSocket } from '@fastify/websocket';
import { FastifyRequest } from 'fastify';

import { CallRelay } from './call-relay';

/** The line of one browser into a call. What it says before it is let in waits for that. */
export const callSocketHandler = (relay: CallRelay) => (socket: WebSocket, request: FastifyRequest) => {
  const { token = '', session } = request.query as { token?: string; session?: string };
  const connected = relay.connect(socket, String(token), session);
  socket.on('message', (data: Buffer) => {
    void connected.then((line) => line && relay.hear(line, data.toString()));
  });
  // A message that is too long, for instance. The socket closes by itself.
  socket.on('error', () => undefined);
};
