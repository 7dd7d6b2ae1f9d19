import { once } from 'node:events';
import WebSocket from 'ws';

import { CALL_SOCKET_PATH } from '../../common/calls/call-relay';
import type { RunningService } from '../../service/service';

/** Somebody in a call without a browser, who sends and hears nothing. The token is that of the call. */
export async function sitIn({ url }: RunningService, token: string): Promise<void> {
  const socket = new WebSocket(`${url.replace('http', 'ws')}/api/${CALL_SOCKET_PATH}?token=${token}`);
  await once(socket, 'message');
  const pulse = setInterval(() => socket.send('{"type":"ping"}'), 2000);
  socket.once('close', () => clearInterval(pulse));
}
