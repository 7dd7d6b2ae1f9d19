import { once } from 'node:events';
import WebSocket from 'ws';

import type { CallNotice, CallRequest } from '@common/calls/call-relay';

import { RunningService } from '../service';

type NoticeOf<Type> = Extract<CallNotice, { type: Type }>;

/** A browser's line into a call, without any media. */
export class TestLine {
  readonly notices: CallNotice[] = [];

  private constructor(private readonly socket: WebSocket) {
    socket.on('message', (data) => this.notices.push(JSON.parse(String(data)) as CallNotice));
  }

  /** Resolves with the first notice. */
  static async open({ url }: RunningService, token: string, session = ''): Promise<TestLine> {
    const query = new URLSearchParams({ token, ...(session && { session }) });
    const line = new TestLine(new WebSocket(`${url.replace('http', 'ws')}/api/v1/calls/socket?${query}`));
    await Promise.race([once(line.socket, 'message'), once(line.socket, 'close')]);
    return line;
  }

  get sessionId(): string {
    return this.of('welcome')[0]?.sessionId ?? '';
  }

  of<Type extends CallNotice['type']>(type: Type): NoticeOf<Type>[] {
    return this.notices.filter((notice): notice is NoticeOf<Type> => notice.type === type);
  }

  send(request: CallRequest | string): void {
    this.socket.send(typeof request === 'string' ? request : JSON.stringify(request));
  }

  /** Cuts the line without a goodbye. */
  cut(): void {
    this.socket.terminate();
  }
}
