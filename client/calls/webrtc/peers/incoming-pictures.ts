import { CallTrack } from '@common/calls/call-relay';

import { CallMedia } from '../call-media';
import { FIRST_SIZE, PictureSize } from './picture-sender';

export type Picture = Exclude<CallTrack, 'audio'>;

const PICTURES: readonly Picture[] = ['video', 'screenShare'];
const NONE: PictureSize = { width: 0, height: 0 };
/** Larger than any camera or screen: then the sender decides. */
const ANY: PictureSize = { width: 7680, height: 4320 };
const SETTLED_MS = 1000;

interface Place {
  readonly sessionId: string;
  readonly picture: Picture;
  size: PictureSize;
}

/** Asks the others for their pictures in the size in which they show here, and for none that doesn't show. */
export class IncomingPictures {
  private isEnabled = true;
  private limitForAll = ANY;
  private readonly limits = new Map<string, PictureSize>();
  private readonly places = new Set<Place>();
  /** The sizes that each session was last asked for. */
  private readonly told = new Map<string, Partial<Record<Picture, PictureSize>>>();
  private settling: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly media: () => Pick<CallMedia, 'sessionIds' | 'send'>) {}

  enable(isEnabled: boolean): void {
    this.isEnabled = isEnabled;
    if (isEnabled) {
      this.limits.clear();
      this.limitForAll = ANY;
    }
    this.tell();
  }

  prefer(size: PictureSize = ANY, sessionIds?: readonly string[]): void {
    if (sessionIds) {
      sessionIds.forEach((id) => this.limits.set(id, size));
    } else {
      this.limits.clear();
      this.limitForAll = size;
    }
    this.tell();
  }

  /** Follows the size of an element that shows a picture, until the returned function is called. */
  follow(element: HTMLElement, sessionId: string, picture: Picture): () => void {
    const place: Place = { sessionId, picture, size: element.clientWidth ? sizeOf(element) : ANY };
    this.places.add(place);
    this.tell();
    // A window observes its elements only while it shows itself, and the call can have another one than this.
    const { ResizeObserver: Observer } = element.ownerDocument.defaultView ?? window;
    const observer = new Observer(() => {
      place.size = sizeOf(element);
      this.tell();
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      this.places.delete(place);
      this.tell();
    };
  }

  wants(sessionId: string, picture: Picture): boolean {
    return this.wishFor(sessionId, picture).width > 0;
  }

  /** Tells this session again, since it has just come or may have missed it. */
  repeat(sessionId: string): void {
    this.told.delete(sessionId);
    this.tell();
  }

  private wishFor(sessionId: string, picture: Picture): PictureSize {
    if (!this.isEnabled) {
      return NONE;
    }
    const shown = [...this.places]
      .filter((place) => place.sessionId === sessionId && place.picture === picture)
      .reduce((largest, { size }) => (size.width > largest.width ? size : largest), NONE);
    const limit = picture === 'video' ? (this.limits.get(sessionId) ?? this.limitForAll) : ANY;
    return shown.width < limit.width ? shown : limit;
  }

  /** Asks for more at once, but for less only after a while: a tile often lets go of a picture that another takes. */
  private tell(): void {
    this.send((size, before = FIRST_SIZE) => size.width > before.width);
    clearTimeout(this.settling);
    this.settling = setTimeout(() => this.send((size, before) => size.width !== before?.width), SETTLED_MS);
  }

  private send(isDue: (size: PictureSize, before?: PictureSize) => boolean): void {
    const media = this.media();
    for (const sessionId of media.sessionIds()) {
      const told = this.told.get(sessionId) ?? {};
      this.told.set(sessionId, told);
      for (const track of PICTURES) {
        const size = this.wishFor(sessionId, track);
        if (isDue(size, told[track])) {
          told[track] = size;
          media.send(sessionId, { wish: { track, ...size } });
        }
      }
    }
  }
}

function sizeOf({ clientWidth, clientHeight, ownerDocument }: HTMLElement): PictureSize {
  const scale = ownerDocument.defaultView?.devicePixelRatio ?? 1;
  return { width: Math.ceil(clientWidth * scale), height: Math.ceil(clientHeight * scale) };
}
