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
    const { connection, round, signal } = request;
    const { description } = signal;
    if (connection === 'sending' && description) {
      this.leave(line.sessionId);
      this.seats.set(line.sessionId, this.seat(line, round, description));
      this.tellSizes();
    } else {
      this.seats.get(line.sessionId)?.receive(request);
    }
  }

  /** Somebody wants the picture of somebody else in this size. */
  show(receiverId: string, senderId: string, wish: NonNullable<CallSignal['wish']>): void {
    this.seats.get(receiverId)?.reception.show(senderId, wish);
    this.tellSizes();
  }

  comeBack(sessionId: string): void {
    this.seats.get(sessionId)?.reception.repeat();
  }

  leave(sessionId: string): void {
    this.seats.get(sessionId)?.close();
    this.seats.delete(sessionId);
    this.tellSizes();
  }

  /** Nobody needs to be told when the media server is gone. */
  abandon(): void {
    [...this.seats.keys()].forEach((sessionId) => this.leave(sessionId));
  }

  async close(): Promise<void> {
    this.abandon();
    await this.server.destroyRoom(await this.name);
  }

  /** Tells everybody the largest size in which their pictures show somewhere, so that they send no larger one. */
  private tellSizes(): void {
    for (const [senderId, seat] of this.seats) {
      const others = [...this.seats].filter(([sessionId]) => sessionId !== senderId);
      for (const track of ['video', 'screenShare'] as const) {
        const widths = others.map(([, { reception }]) => reception.widthOf(senderId, track));
        seat.tellSize(track, Math.max(0, ...widths));
      }
    }
  }

  private seat(line: CallLine, round: number, offer: NonNullable<CallSignal['description']>): MediaSeat {
    return new MediaSeat(
      {
        server: this.server,
        room: this.name,
        sessionOf: (feed) => [...this.seats].find(([, seat]) => seat.feed === feed)?.[0],
        tell: (signal) => line.send({ type: 'server-signal', round, ...signal }),
        wish: (wish) => line.send({ type: 'signal', from: line.sessionId, signal: { wish } }),
      },
      round,
      offer,
    );
  }
}
