import { Jsep, VideoRoomHandle } from 'janode/plugins/videoroom';
import { randomUUID } from 'node:crypto';

import type { CallNotice, CallRequest, CallSignal } from '@common/calls/call-relay';

import { MediaServer } from './media-server';
import { Reception } from './reception';

export type ServerSignal = Extract<CallRequest, { type: 'server-signal' }>;
export type ServerAnswer = Omit<Extract<CallNotice, { type: 'server-signal' }>, 'type' | 'round'>;

type Wish = NonNullable<CallSignal['wish']>;

/** What a seat needs of its room. */
export interface SeatOptions {
  readonly server: Pick<MediaServer, 'attach'>;
  /** The name of the room, once it is open. */
  readonly room: Promise<string>;
  readonly round: number;
  /** Whose tracks come under this name, as long as they are there. */
  sessionOf(feed: string): string | undefined;
  tell(signal: ServerAnswer): void;
  /** Asks for a picture in this size. */
  wish(wish: Wish): void;
  fail(error: Error): void;
}

/** One person's two connections to the media server, until they leave or begin anew. */
export class MediaSeat {
  /** The name under which others get what this person sends. */
  readonly feed = randomUUID();
  /** Whether others can get it yet. */
  isPublished = false;
  readonly reception: Reception;
  private readonly sender: Promise<VideoRoomHandle>;
  /** The widths that the person was last asked for. */
  private readonly widths = new Map<Wish['track'], number>();

  constructor(private readonly options: SeatOptions) {
    this.reception = new Reception(options);
    this.sender = options.server.attach();
    this.sender.catch(options.fail);
  }

  receive({ connection, round, signal: { description, candidate } }: ServerSignal): void {
    if (round !== this.options.round) {
      return;
    }
    if (connection === 'receiving') {
      this.reception.receive({ description, candidate });
    } else if (description) {
      this.publish(description).catch(this.options.fail);
    } else if (candidate) {
      // Candidates of a connection that is gone by now fail, which doesn't matter.
      this.sender.then((sender) => sender.trickle(candidate)).catch(() => undefined);
    }
  }

  tellSize(track: Wish['track'], width: number): void {
    if (this.widths.get(track) !== width) {
      this.widths.set(track, width);
      this.options.wish({ track, width, height: Math.round((width * 9) / 16) });
    }
  }

  /** Nothing flows either way after this. */
  close(): void {
    this.reception.close();
    this.sender.then((sender) => sender.detach()).catch(() => undefined);
  }

  private async publish(offer: Jsep): Promise<void> {
    const sender = await this.sender;
    const room = await this.options.room;
    const { jsep } = await sender.joinConfigurePublisher({ room, feed: this.feed, jsep: offer });
    this.options.tell({ connection: 'sending', description: jsep });
  }
}
