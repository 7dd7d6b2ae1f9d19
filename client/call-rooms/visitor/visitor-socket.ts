/*
 * Holds a WebSocket open for a token and passes on the messages that resolve a visitor's request.
 * connect() gives up any earlier line and opens a new one; when that closes, onLost() plans the
 * next open() after a growing delay and emits on disconnected$. This goes on until disconnect(),
 * which resets the token, the socket, both timers and the count of attempts together. Nothing here
 * asks for messages that were missed in a gap, so subscribers learn of each gap through
 * disconnected$.
 */
import { DestroyRef, Service, inject } from '@angular/core';
import { Subject } from 'rxjs';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { CallRoomSocketMessage } from '@common/protocol/call-room-records';

const PING_MS = 30_000;
const FIRST_RETRY_MS = 1000;
const LONGEST_RETRY_MS = 15_000;

export type VisitorAnswer = Extract<CallRoomSocketMessage, { type: 'CallRoomVisitorRequestResolved' }>;

/** A visitor's own line to the service, which tells them at once what became of their request. */
@Service({ autoProvided: false })
export class VisitorSocket {
  private readonly location = inject(LocationConfigService);
  private readonly logger = inject(LoggerService);

  private readonly resolved = new Subject<VisitorAnswer>();
  private readonly disconnected = new Subject<void>();
  readonly resolved$ = this.resolved.asObservable();
  /** Each time that the connection breaks or can't be had. It comes back by itself. */
  readonly disconnected$ = this.disconnected.asObservable();

  private token: string | undefined;
  private socket: WebSocket | undefined;
  private attempts = 0;
  private ping: ReturnType<typeof setInterval> | undefined;
  private retry: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.disconnect());
  }

  connect(token: string): void {
    this.disconnect();
    this.token = token;
    this.open();
  }

  /** Sets the token of the next connection; the open one stays. */
  updateToken(token: string): void {
    // Writes only where a token is set, so a token that arrives after disconnect() is ignored. A
    // later retry reads the new one in open().
    this.token &&= token;
  }

  disconnect(): void {
    this.token = undefined;
    this.attempts = 0;
    clearInterval(this.ping);
    clearTimeout(this.retry);
    const { socket } = this;
    // Cleared before close(), whose event arrives later. whileInUse() then no longer recognizes
    // the socket, and onLost() isn't called to plan a retry.
    this.socket = undefined;
    socket?.close();
  }

  private open(): void {
    // The browser's WebSocket takes no custom headers, so the token travels in the query. Encoding
    // keeps characters such as & and + intact.
    const socket = new WebSocket(
      `${this.location.socketUrl}?id_token=${encodeURIComponent(this.token ?? '')}`,
    );
    this.socket = socket;
    // Ignores a socket that was given up, and may still say something.
    const whileInUse =
      <Event>(handle: (event: Event) => void) =>
      (event: Event) =>
        socket === this.socket && handle(event);
    socket.onopen = whileInUse(() => {
      // Only a connection that has opened brings the delay back to its start; failures in a row
      // keep doubling it.
      this.attempts = 0;
      // Begins after the opening, because send() throws while a socket is still connecting.
      this.ping = setInterval(
        () => socket.send(JSON.stringify({ type: 'ping', isActive: true, source: 'Browser' })),
        PING_MS,
      );
    });
    socket.onmessage = whileInUse(({ data }: MessageEvent<string>) => this.receive(data));
    socket.onclose = whileInUse(() => this.onLost());
  }

  private receive(text: string): void {
    try {
      const message = JSON.parse(text) as CallRoomSocketMessage;
      if (message.type === 'CallRoomVisitorRequestResolved') {
        this.resolved.next(message);
      }
    } catch {
      this.logger.debug('[VisitorSocket] Unreadable message');
    }
  }

  private onLost(): void {
    clearInterval(this.ping);
    this.socket = undefined;
    // The count goes up after its use, so the delays are 1, 2, 4 and 8 seconds, and then 15 each
    // time, where doubling would give 16 and more.
    const delay = Math.min(FIRST_RETRY_MS * 2 ** this.attempts++, LONGEST_RETRY_MS);
    this.retry = setTimeout(() => this.open(), delay);
    // Comes last, so that a subscriber who responds with disconnect() finds the retry already
    // planned and cancels it.
    this.disconnected.next();
  }
}
