import { Jsep, Publisher, SubscribedStream, VideoRoomHandle } from 'janode/plugins/videoroom';

import { CALL_TRACKS, type CallSignal, type ReceivedTrack } from '@common/calls/call-relay';

import type { SeatOptions, ServerNotice } from './media-seat';

type Wish = NonNullable<CallSignal['wish']>;

/** How wide the two smaller ones of the three sizes are that everybody sends. */
const WIDTHS = [320, 640];
const FIRST_WISH = { width: 640, height: 360 };

/** What one person gets of everybody else, over one connection. */
export class Reception {
  private handle: VideoRoomHandle | undefined;
  private tracks: readonly ReceivedTrack[] = [];
  /** By session and track. */
  private readonly wishes = new Map<string, Wish>();
  private readonly wanted = new Set<string>();
  private isBusy = false;
  private isClosed = false;
  /** What the browser hasn't answered yet. */
  private offer: ServerNotice | undefined;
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
    if (!this.isClosed) {
      console.warn('A connection to the media server has failed:', error);
    }
  }

  /** One change after the other, since the next offer may only follow the answer to the last. */
  private async subscribe(): Promise<void> {
    if (this.isBusy) {
      return;
    }
    this.isBusy = true;
    try {
      for (let feeds = this.take(); feeds.length && !this.isClosed; feeds = this.take()) {
        await this.change(feeds);
      }
    } catch (error) {
      this.fail(error);
    } finally {
      this.isBusy = false;
    }
  }

  private take(): readonly string[] {
    const feeds = [...this.wanted].filter((feed) => this.options.sessionOf(feed));
    this.wanted.clear();
    return feeds;
  }

  private async change(feeds: readonly string[]): Promise<void> {
    const subscribe = feeds.map((feed) => ({ feed }));
    const { jsep, streams } = this.handle
      ? await this.handle.update({ subscribe })
      : await this.join(subscribe);
    this.tracks = streams.flatMap((stream) => this.trackOf(stream));
    if (!jsep) {
      return;
    }
    this.answer = Promise.withResolvers();
    this.offer = {
      type: 'server-signal',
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
    if (this.isClosed) {
      void handle.detach();
      throw new Error('Closed meanwhile');
    }
    this.handle = handle;
    return handle.joinSubscriber({ room: await this.options.room, streams, autoupdate: false });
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
      const { width } = this.wishes.get(keyOf(sessionId, track)) ?? FIRST_WISH;
      const larger = WIDTHS.findIndex((one) => width <= one);
      const substream = larger < 0 ? WIDTHS.length : larger;
      return { mid, send: width > 0, ...(track === 'video' && width > 0 && { substream }) };
    });
    if (streams.length) {
      await this.handle?.configure({ streams }).catch((error: unknown) => this.fail(error));
    }
  }
}

const keyOf = (sessionId: string, track: string) => `${sessionId} ${track}`;
