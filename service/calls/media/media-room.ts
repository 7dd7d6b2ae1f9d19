import { randomUUID } from 'node:crypto';

import type { CallSignal } from '@common/calls/call-relay';

import { CallLine } from '../relay/call-line';
import { MediaSeat, ServerSignal } from './media-seat';
import { MediaServer } from './media-server';

/** One call on the media server, for as long as that stays up. */
export class MediaRoom {
  readonly id = randomUUID();
  private readonly name: Promise<string>;
  /** By session. */
  private readonly seats = new Map<string, MediaSeat>();

  constructor(private readonly server: MediaServer) {
    this.name = server.createRoom();
    // Whoever enters hears of it.
    this.name.catch(() => undefined);
  }

  receive(line: CallLine, request: ServerSignal): void {
    const { connection, signal } = request;
    const { description } = signal;
    if (connection === 'sending' && description) {
      this.leave(line.sessionId);
      this.seats.set(line.sessionId, this.seat(line, description));
    } else {
      this.seats.get(line.sessionId)?.receive(request);
    }
  }

  /** Somebody wants the picture of somebody else in this size. */
  show(receiverId: string, senderId: string, wish: NonNullable<CallSignal['wish']>): void {
    this.seats.get(receiverId)?.reception.show(senderId, wish);
  }

  comeBack(sessionId: string): void {
    this.seats.get(sessionId)?.reception.repeat();
  }

  leave(sessionId: string): void {
    this.seats.get(sessionId)?.close();
    this.seats.delete(sessionId);
  }

  async close(): Promise<void> {
    [...this.seats.keys()].forEach((sessionId) => this.leave(sessionId));
    await this.server.destroyRoom(await this.name);
  }

  private seat(line: CallLine, offer: NonNullable<CallSignal['description']>): MediaSeat {
    return new MediaSeat(
      {
        server: this.server,
        room: this.name,
        sessionOf: (feed) => [...this.seats].find(([, seat]) => seat.feed === feed)?.[0],
        tell: (notice) => line.send(notice),
      },
      offer,
    );
  }
}
