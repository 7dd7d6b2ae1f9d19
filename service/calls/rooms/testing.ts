import { once } from 'node:events';
import WebSocket from 'ws';

import type {
  CallRoomSocketMessage,
  VisitorRegistration,
  VisitorRequestStatus,
} from '@common/protocol/call-room-records';

import { RunningService } from '../../service';

/** Somebody without an account, at the door of a room. */
export class TestVisitor {
  private constructor(
    private readonly service: RunningService,
    private readonly roomId: string,
    readonly id: string,
    readonly token: string,
  ) {}

  static async register(service: RunningService, roomId: string, displayName: string) {
    const answer = await ask(service, 'POST', `${roomId}/visitors`, { displayName });
    const { visitorUserId = '', token = '' } = answer.body as Partial<VisitorRegistration>;
    return { ...answer, visitor: new TestVisitor(service, roomId, visitorUserId, token) };
  }

  async knock(): Promise<{ status: number; requestId: string; code?: string }> {
    const { status, body } = await this.ask('POST', 'visitorRequests');
    return { status, requestId: '', ...(body as object) };
  }

  async status(requestId: string): Promise<VisitorRequestStatus> {
    return (await this.ask('GET', `visitorRequests/${requestId}`)).body as VisitorRequestStatus;
  }

  ask(method: string, path: string, token = this.token) {
    return ask(this.service, method, `${this.roomId}/${path}`, undefined, token);
  }

  /** Everything that reaches the visitor's socket. */
  async listen(): Promise<CallRoomSocketMessage[]> {
    const heard: CallRoomSocketMessage[] = [];
    const socket = new WebSocket(`${this.service.url.replace('http', 'ws')}?id_token=${this.token}`);
    await once(socket, 'open');
    socket.send('{"type":"ping"}');
    await once(socket, 'message');
    socket.on('message', (data) => heard.push(JSON.parse(String(data)) as CallRoomSocketMessage));
    return heard;
  }
}

async function ask({ url }: RunningService, method: string, path: string, body?: object, token?: string) {
  const response = await fetch(`${url}/api/v1/callRooms/${path}`, {
    method,
    headers: {
      'Content-Type': 'application/vnd.halvio+json;v=1.0',
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    ...(body && { body: JSON.stringify(body) }),
  });
  const text = await response.text();
  return { status: response.status, body: (text ? JSON.parse(text) : {}) as unknown };
}
