import VideoRoom, { Jsep, Publisher, VideoRoomHandle } from 'janode/plugins/videoroom';
import { randomUUID } from 'node:crypto';

import type { CallNotice, CallRequest } from '@common/calls/call-relay';

import { MediaServer } from './media-server';
import { Reception } from './reception';

export type ServerSignal = Extract<CallRequest, { type: 'server-signal' }>;
export type ServerNotice = Extract<CallNotice, { type: 'server-signal' }>;

/** What a seat needs of its room. */
export interface SeatOptions {
  readonly server: Pick<MediaServer, 'attach'>;
  readonly room: Promise<string>;
  /** Whose tracks come under this name, as long as they are there. */
  sessionOf(feed: string): string | undefined;
  tell(notice: ServerNotice): void;
}

/** One person's two connections to the media server, from their offer until they leave or offer anew. */
export class MediaSeat {
  /** The name under which others get what this person sends. */
  readonly feed = randomUUID();
  readonly reception: Reception;
  private readonly sender: Promise<VideoRoomHandle>;

  constructor(
    private readonly options: SeatOptions,
    offer: Jsep,
  ) {
    this.reception = new Reception(options);
    this.sender = options.server.attach();
    this.publish(offer).catch((error: unknown) => this.reception.fail(error));
  }

  receive({ connection, signal: { description, candidate } }: ServerSignal): void {
    if (connection === 'receiving') {
      this.reception.receive({ description, candidate });
    } else if (candidate) {
      // Those of a connection that is gone by now help nobody.
      this.sender.then((sender) => sender.trickle(candidate)).catch(() => undefined);
    }
  }

  /** Nothing flows either way after this. */
  close(): void {
    this.reception.close();
    this.sender.then((sender) => sender.detach()).catch(() => undefined);
  }

  private async publish(offer: Jsep): Promise<void> {
    const sender = await this.sender;
    // A feed can be had only once it is named here.
    sender.on(VideoRoom.EVENT.VIDEOROOM_PUB_LIST, ({ publishers }: { publishers: readonly Publisher[] }) =>
      this.reception.add(publishers),
    );
    const { jsep, publishers } = await sender.joinConfigurePublisher({
      room: await this.options.room,
      feed: this.feed,
      jsep: offer,
    });
    this.options.tell({ type: 'server-signal', connection: 'sending', description: jsep });
    this.reception.add(publishers);
  }
}
