import { CallTrack } from '@common/calls/call-relay';

import { PeerMesh } from './peer-mesh';
import { PictureSize } from './picture-sender';

type Picture = Exclude<CallTrack, 'audio'>;

const PICTURES: readonly Picture[] = ['video', 'screenShare'];
const NONE: PictureSize = { width: 0, height: 0 };
/** Larger than any camera or screen: then the sender decides. */
const ANY: PictureSize = { width: 7680, height: 4320 };

/** Asks the others for their pictures in the size that is of use here. */
export class IncomingPictures {
  private isEnabled = true;
  private sizeForAll: PictureSize | undefined;
  private readonly sizes = new Map<string, PictureSize | undefined>();
  /** What each session was told last. Until then it sends whatever it likes. */
  private readonly told = new Map<string, Partial<Record<Picture, PictureSize>>>();
  private isTelling = false;

  constructor(private readonly mesh: Pick<PeerMesh, 'sessionIds' | 'send'>) {}

  enable(isEnabled: boolean): void {
    this.isEnabled = isEnabled;
    if (isEnabled) {
      this.sizes.clear();
      this.sizeForAll = undefined;
    }
    this.tell();
  }

  prefer(size: PictureSize | undefined, sessionIds?: readonly string[]): void {
    if (sessionIds) {
      sessionIds.forEach((id) => this.sizes.set(id, size));
    } else {
      this.sizes.clear();
      this.sizeForAll = size;
    }
    this.tell();
  }

  wants(sessionId: string, picture: Picture): boolean {
    return this.sizeOf(sessionId, picture) !== NONE;
  }

  /** Tells this session again, since it has just come or may have missed it. */
  repeat(sessionId: string): void {
    this.told.delete(sessionId);
    this.tell();
  }

  private sizeOf(sessionId: string, picture: Picture): PictureSize {
    if (!this.isEnabled) {
      return NONE;
    }
    const preferred = this.sizes.has(sessionId) ? this.sizes.get(sessionId) : this.sizeForAll;
    return (picture === 'video' && preferred) || ANY;
  }

  /** Waits for the end of the turn, in which wishes are often forgotten and made again. */
  private tell(): void {
    if (this.isTelling) {
      return;
    }
    this.isTelling = true;
    queueMicrotask(() => {
      this.isTelling = false;
      for (const sessionId of this.mesh.sessionIds()) {
        const told = this.told.get(sessionId) ?? {};
        for (const track of PICTURES) {
          const size = this.sizeOf(sessionId, track);
          const before = told[track] ?? ANY;
          if (size.width !== before.width || size.height !== before.height) {
            this.mesh.send(sessionId, { wish: { track, ...size } });
          }
          told[track] = size;
        }
        this.told.set(sessionId, told);
      }
    });
  }
}
