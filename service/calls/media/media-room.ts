import VideoRoom, { Publisher, VideoRoomHandle } from 'janode/plugins/videoroom';
import { randomUUID } from 'node:crypto';

import type { CallSignal } from '@common/calls/call-relay';

import { CallLine } from '../relay/call-line';
import { MediaSeat, ServerSignal } from './media-seat';
import { MediaServer, createRoom } from './media-server';

type Wish = NonNullable<CallSignal['wish']>;

/** The media server's error for somebody who isn't there. */
const NO_SUCH_FEED = '428';

/** One call on the media server, for as long as that stays up. */
export class MediaRoom {
  readonly id = randomUUID();
  private readonly name = randomUUID();
  /** The service's own place in the room. It sends nothing, and hears who can be had there. */
  private readonly host: Promise<VideoRoomHandle>;
  /** The people in the room, by session. */
  private readonly seats = new Map<string, MediaSeat>();

  constructor(private readonly server: MediaServer) {
    this.host = this.open();
    // A failure reaches whoever enters the room.
    this.host.catch(() => undefined);
  }

  /** Begins both connections of somebody, also anew. */
  begin(line: CallLine, round: number): void {
    const { sessionId } = line;
    this.seats.get(sessionId)?.close();
    const seat: MediaSeat = new MediaSeat({
      server: this.server,
      room: this.host.then(() => this.name),
      round,
      sessionOf: (feed) => this.sessionOf(feed),
      tell: (signal) => line.send({ type: 'server-signal', round, ...signal }),
      wish: (wish) => line.send({ type: 'signal', from: sessionId, signal: { wish } }),
      fail: ({ message }) => {
        // A lost line to the media server says so itself.
        if (this.seats.get(sessionId) === seat && !message.startsWith(NO_SUCH_FEED)) {
          console.warn(`Somebody has no connection to the media server: ${message}`);
        }
      },
    });
    const present = [...this.seats.values()].filter(({ isPublished }) => isPublished);
    this.seats.set(sessionId, seat);
    seat.reception.add(present.map(({ feed }) => feed));
    this.tellSizes();
  }

  receive(sessionId: string, request: ServerSignal): void {
    this.seats.get(sessionId)?.receive(request);
  }

  /** Called when somebody wants the picture of somebody else in this size. */
  show(receiverId: string, senderId: string, wish: Wish): void {
    this.seats.get(receiverId)?.reception.show(senderId, wish);
    this.tellSize(senderId, wish.track);
  }

  comeBack(sessionId: string): void {
    this.seats.get(sessionId)?.reception.repeat();
  }

  leave(sessionId: string): void {
    this.seats.get(sessionId)?.close();
    this.seats.delete(sessionId);
    this.tellSizes();
  }

  /** Called when the media server is gone, and everything in it. */
  abandon(): void {
    this.seats.clear();
  }

  /** Call it when everybody has left. */
  async close(): Promise<void> {
    const host = await this.host;
    await host.destroy({ room: this.name });
    await host.detach();
  }

  private async open(): Promise<VideoRoomHandle> {
    const host = await this.server.attach();
    host.on(VideoRoom.EVENT.VIDEOROOM_PUB_LIST, ({ publishers }: { publishers: readonly Publisher[] }) =>
      publishers.forEach(({ feed }) => this.announce(feed)),
    );
    await createRoom(host, this.name);
    await host.joinPublisher({ room: this.name });
    return host;
  }

  /** A feed can be had only once the media server has named it. */
  private announce(feed: string): void {
    const senderId = this.sessionOf(feed);
    for (const [sessionId, seat] of this.seats) {
      if (sessionId === senderId) {
        seat.isPublished = true;
      } else if (senderId) {
        seat.reception.add([feed]);
      }
    }
  }

  private sessionOf(feed: string): string | undefined {
    for (const [sessionId, seat] of this.seats) {
      if (seat.feed === feed) {
        return sessionId;
      }
    }
    return undefined;
  }

  private tellSizes(): void {
    for (const sessionId of this.seats.keys()) {
      this.tellSize(sessionId, 'video');
      this.tellSize(sessionId, 'screenShare');
    }
  }

  /** Tells somebody the largest size in which their picture shows somewhere, so that they send no larger one. */
  private tellSize(senderId: string, track: Wish['track']): void {
    let width = 0;
    for (const [sessionId, { reception }] of this.seats) {
      if (sessionId !== senderId) {
        width = Math.max(width, reception.widthOf(senderId, track));
      }
    }
    this.seats.get(senderId)?.tellSize(track, width);
  }
}
