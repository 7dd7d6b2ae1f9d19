import VideoRoom, {
  Jsep,
  Offered,
  SubscribedStream,
  Subscription,
  VideoRoomHandle,
} from 'janode/plugins/videoroom';

import { CALL_TRACKS, type CallSignal, type ReceivedTrack } from '@common/calls/call-relay';

import type { SeatOptions, ServerAnswer } from './media-seat';

type Wish = NonNullable<CallSignal['wish']>;

/** How wide the two smaller ones of the three sizes are that everybody sends. */
const WIDTHS = [320, 640];
const FIRST_WISH = { width: 640, height: 360 };

/** What one person gets of everybody else, over one connection. */
export class Reception {
  private isClosed = false;
  private handle: VideoRoomHandle | undefined;
  private tracks: readonly ReceivedTrack[] = [];
  /** The wanted sizes, by session and track. */
  private readonly wishes = new Map<string, Wish>();
  private readonly wanted = new Set<string>();
  /** Where pictures have begun to come. The smallest size comes first, since a larger one may take its time. */
  private readonly begun = new Set<string>();
  private isBusy = false;
  /** The offer that the browser hasn't answered yet. */
  private offer: ServerAnswer | undefined;
  private answer: PromiseWithResolvers<Jsep> | undefined;

  constructor(private readonly options: SeatOptions) {}

  add(feeds: readonly string[]): void {
    feeds.forEach((feed) => this.wanted.add(feed));
    void this.subscribe();
  }

  receive({ description, candidate }: Pick<CallSignal, 'description' | 'candidate'>): void {
    if (description) {
      this.answer?.resolve(description);
    }
    if (candidate) {
      this.handle?.trickle(candidate).catch(() => undefined);
    }
  }

  /** Called after the line was down, since the newest offer may have been lost with it. */
  repeat(): void {
    if (this.offer) {
      this.options.tell(this.offer);
    }
  }

  /** How wide this person needs a picture, which also has to fill the height of its place. */
  widthOf(sessionId: string, track: Wish['track']): number {
    const { width, height } = this.wishes.get(keyOf(sessionId, track)) ?? FIRST_WISH;
    return Math.max(width, Math.round((height * 16) / 9));
  }

  show(sessionId: string, wish: Wish): void {
    this.wishes.set(keyOf(sessionId, wish.track), wish);
    void this.size(this.tracks.filter((one) => one.sessionId === sessionId && one.track === wish.track));
  }

  close(): void {
    this.isClosed = true;
    this.handle?.detach().catch(() => undefined);
  }

  /**
   * Changes what is received, one step after the other, since the next offer may only follow the answer to the last.
   */
  private async subscribe(): Promise<void> {
    if (this.isBusy) {
      return;
    }
    this.isBusy = true;
    while (this.wanted.size && !this.isClosed) {
      const feeds = [...this.wanted];
      this.wanted.clear();
      await this.change(feeds).catch(this.options.fail);
    }
    this.isBusy = false;
  }

  private async change(feeds: readonly string[]): Promise<void> {
    const present = feeds.filter((feed) => this.options.sessionOf(feed));
    if (!present.length) {
      return;
    }
    // Nobody waits for a large picture before they see the first one.
    const subscribe = present.map((feed) => ({ feed, substream: 0 }));
    let offered: Offered;
    try {
      offered = await (this.handle?.update({ subscribe }) ?? this.join(subscribe));
    } catch (error) {
      if (present.length === 1) {
        throw error;
      }
      // One of them has gone at this very moment, which fails for all.
      for (const feed of present) {
        await this.change([feed]).catch(this.options.fail);
      }
      return;
    }
    await this.agree(offered, present);
  }

  private async join(streams: readonly Subscription[]): Promise<Offered> {
    const handle = await this.options.server.attach();
    try {
      const offered = await handle.joinSubscriber({
        room: await this.options.room,
        streams,
        autoupdate: false,
      });
      if (this.isClosed) {
        throw new Error('The person has left');
      }
      this.handle = handle;
      handle.on(VideoRoom.EVENT.VIDEOROOM_SC_SUBSTREAM_LAYER, ({ mid }: { mid: string }) => this.begin(mid));
      return offered;
    } catch (error) {
      handle.detach().catch(() => undefined);
      throw error;
    }
  }

  private async agree({ jsep, streams }: Offered, feeds: readonly string[]): Promise<void> {
    this.tracks = streams.flatMap((stream) => this.trackOf(stream));
    const added = streams.filter(({ feed_id = '' }) => feeds.includes(feed_id)).map(({ mid }) => mid);
    added.forEach((mid) => this.begun.delete(mid));
    if (jsep) {
      this.answer = Promise.withResolvers();
      this.offer = { connection: 'receiving', description: jsep, received: this.tracks };
      this.options.tell(this.offer);
      const answer = await this.answer.promise;
      this.offer = undefined;
      await this.handle?.start({ jsep: answer });
    }
    void this.size(this.tracks.filter(({ mid }) => added.includes(mid)));
  }

  private begin(mid: string): void {
    if (!this.begun.has(mid)) {
      this.begun.add(mid);
      void this.size(this.tracks.filter((one) => one.mid === mid));
    }
  }

  private trackOf({ mid, active, feed_id = '', feed_mid = '' }: SubscribedStream): ReceivedTrack[] {
    const sessionId = this.options.sessionOf(feed_id);
    const track = CALL_TRACKS[Number(feed_mid)];
    return active && sessionId && track ? [{ mid, sessionId, track }] : [];
  }

  private async size(tracks: readonly ReceivedTrack[]): Promise<void> {
    const streams = tracks.flatMap(({ mid, sessionId, track }) => {
      if (track === 'audio') {
        return [];
      }
      const width = this.widthOf(sessionId, track);
      const larger = WIDTHS.findIndex((one) => width <= one);
      const substream = larger < 0 ? WIDTHS.length : larger;
      return {
        mid,
        send: width > 0,
        ...(track === 'video' && width > 0 && { substream: this.begun.has(mid) ? substream : 0 }),
      };
    });
    if (streams.length) {
      await this.handle?.configure({ streams }).catch(this.options.fail);
    }
  }
}

const keyOf = (sessionId: string, track: string) => `${sessionId} ${track}`;
