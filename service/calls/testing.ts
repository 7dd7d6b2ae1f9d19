import { once } from 'node:events';
import { expect, vi } from 'vitest';
import WebSocket from 'ws';

import type { CallNotice, CallRequest } from '@common/calls/call-relay';

import { RunningService } from '../service';

type NoticeOf<Type> = Extract<CallNotice, { type: Type }>;

/** A browser's line into a call, without any media. */
export class TestLine {
  readonly notices: CallNotice[] = [];
  closeCode: number | undefined;

  private constructor(private readonly socket: WebSocket) {
    socket.on('message', (data) => this.notices.push(JSON.parse(String(data)) as CallNotice));
    socket.on('close', (code) => (this.closeCode = code));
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

  /** Cuts the line without a goodbye, and resolves once the service knows. */
  async cut(): Promise<void> {
    this.socket.close();
    await once(this.socket, 'close');
  }
}

/** Moves the service's clock on, while the browsers with these lines show signs of life. */
export async function letPass(seconds: number, ...lines: readonly TestLine[]): Promise<void> {
  for (let left = seconds; left > 0; left -= 10) {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + Math.min(left, 10) * 1000 });
    for (const line of lines) {
      const before = line.of('pong').length;
      line.send({ type: 'ping' });
      await expect.poll(() => line.of('pong').length).toBeGreaterThan(before);
    }
  }
}
