import VideoRoom, { Jsep, Publisher, SubscribedStream, VideoRoomHandle } from 'janode/plugins/videoroom';

import { CALL_TRACKS, type CallSignal, type ReceivedTrack } from '@common/calls/call-relay';

import type { SeatOptions, ServerAnswer } from './media-seat';

type Wish = NonNullable<CallSignal['wish']>;

/** How wide the two smaller ones of the three sizes are that everybody sends. */
const WIDTHS = [320, 640];
/** What the media server calls somebody who isn't there. */
const NO_SUCH_FEED = '428';
const FIRST_WISH = { width: 640, height: 360 };

/** What one person gets of everybody else, over one connection. */
export class Reception {
  isClosed = false;
  private handle: VideoRoomHandle | undefined;
  private tracks: readonly ReceivedTrack[] = [];
  /** By session and track. */
  private readonly wishes = new Map<string, Wish>();
  private readonly wanted = new Set<string>();
  /** Where pictures have begun to come. The smallest size comes first, since a larger one may take its time. */
  private readonly begun = new Set<string>();
  private isBusy = false;
  /** What the browser hasn't answered yet. */
  private offer: ServerAnswer | undefined;
  private answer: PromiseWithResolvers<Jsep> | undefined;

  constructor(private readonly options: SeatOptions) {}

  add(publishers: readonly Publisher[]): void {
    publishers.forEach(({ feed }) => this.wanted.add(feed));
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

  /** The line was down, and the newest offer may have been lost with it. */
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

  /** A lost line to the media server says so itself. */
  fail(error: unknown): void {
    if (!this.isClosed && !(error instanceof Error && error.message.startsWith(NO_SUCH_FEED))) {
      console.warn('A connection to the media server has failed:', error);
    }
  }

  /** One change after the other, since the next offer may only follow the answer to the last. */
  private async subscribe(): Promise<void> {
    if (this.isBusy) {
      return;
    }
    this.isBusy = true;
    while (this.wanted.size && !this.isClosed) {
      const feeds = [...this.wanted].filter((feed) => this.options.sessionOf(feed));
      this.wanted.clear();
      try {
        await this.change(feeds);
      } catch {
        // One of them has gone at this very moment, which fails for all. Those who come back are named again.
        for (const feed of feeds) {
          await this.change([feed]).catch((error: unknown) => this.fail(error));
        }
      }
    }
    this.isBusy = false;
  }

  private async change(feeds: readonly string[]): Promise<void> {
    if (!feeds.length) {
      return;
    }
    const subscribe = feeds.map((feed) => ({ feed }));
    const { jsep, streams } = this.handle
      ? await this.handle.update({ subscribe })
      : await this.join(subscribe);
    const before = new Map(this.tracks.map(({ mid, sessionId }) => [mid, sessionId]));
    this.tracks = streams.flatMap((stream) => this.trackOf(stream));
    this.tracks
      .filter(({ mid, sessionId }) => before.get(mid) !== sessionId)
      .forEach(({ mid }) => this.begun.delete(mid));
    if (!jsep) {
      return;
    }
    this.answer = Promise.withResolvers();
    this.offer = {
      connection: 'receiving',
      description: jsep,
      received: this.tracks,
    };
    this.options.tell(this.offer);
    const answer = await this.answer.promise;
    this.offer = undefined;
    await this.handle?.start({ jsep: answer });
    await this.size(
      this.tracks.filter(({ sessionId }) => feeds.some((feed) => this.options.sessionOf(feed) === sessionId)),
    );
  }

  private async join(streams: readonly { readonly feed: string }[]) {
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
      await this.handle?.configure({ streams }).catch((error: unknown) => this.fail(error));
    }
  }
}

const keyOf = (sessionId: string, track: string) => `${sessionId} ${track}`;
