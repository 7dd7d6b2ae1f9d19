import { BehaviorSubject, Observable, combineLatest, distinctUntilChanged, map } from 'rxjs';

import { CallDeviceStatus } from '../../port/call-port';

export interface MediaSourceOptions {
  /** Opens the device. A rejection reaches whoever has switched it on. */
  open(): Promise<MediaStream>;
  /** Ends what was opened besides the stream's tracks. */
  close?(stream: MediaStream): void;
  /** Whether the device stays open while it is muted, since some headsets need seconds to open it again. */
  readonly staysOpen?: () => boolean;
  /** Whether another device takes the place of one that goes away. Otherwise it is switched off. */
  readonly isReplaceable?: boolean;
}

/** Something that a person switches on and off in a call. Once released, it stays off for good. */
export class MediaSource {
  private readonly status = new BehaviorSubject<CallDeviceStatus>('disabled');
  private readonly stream = new BehaviorSubject<MediaStream | undefined>(undefined);
  private isWanted = false;
  private isReleased = false;
  private opening: Promise<void> | undefined;
  /** Counts the requests for the device. An older one that ends later closes what it got. */
  private requests = 0;

  readonly status$ = this.status.asObservable();
  readonly mediaStream$ = this.stream.asObservable();
  /** The track that the others get. */
  readonly track$: Observable<MediaStreamTrack | undefined> = combineLatest([this.status, this.stream]).pipe(
    map(([status, stream]) => (status === 'enabled' ? trackOf(stream) : undefined)),
    distinctUntilChanged(),
  );

  constructor(private readonly options: MediaSourceOptions) {}

  get isOpen(): boolean {
    return this.stream.value !== undefined;
  }

  async enable(): Promise<void> {
    if (this.isReleased) {
      throw new Error('The call is over');
    }
    if (!this.isWanted) {
      this.isWanted = true;
      this.opening = this.isOpen ? undefined : this.open();
      this.settle();
    }
    await this.opening;
  }

  disable(): Promise<void> {
    this.isWanted = false;
    this.settle();
    return Promise.resolve();
  }

  toggle(): Promise<void> {
    return this.isWanted ? this.disable() : this.enable();
  }

  /** Opens the device again, after another one was chosen. */
  async reopen(): Promise<void> {
    if (this.isOpen || this.isWanted) {
      this.opening = this.open();
      await this.opening;
    }
  }

  release(): void {
    this.isReleased = true;
    this.isWanted = false;
    this.settle();
  }

  /** Closes the device at once and opens it again, if it is on. */
  protected async restart(): Promise<void> {
    // Makes a request that is under way outdated, so that it closes what it gets.
    this.requests++;
    this.replaceBy(undefined);
    this.settle();
    await this.reopen();
  }

  private async open(): Promise<void> {
    const request = ++this.requests;
    try {
      const stream = await this.options.open();
      if (request === this.requests && !this.isReleased) {
        this.replaceBy(stream);
        this.settle();
      } else {
        this.stop(stream);
      }
    } catch (error) {
      // If there is a newer request, that one decides how it ends.
      if (request === this.requests) {
        this.isWanted = false;
        this.settle();
        throw error;
      }
    }
  }

  private replaceBy(stream: MediaStream | undefined): void {
    this.stop(this.stream.value);
    stream?.getTracks().forEach((track) => track.addEventListener('ended', () => this.onEnded(stream)));
    this.stream.next(stream);
  }

  private stop(stream: MediaStream | undefined): void {
    if (stream) {
      stream.getTracks().forEach((track) => track.stop());
      this.options.close?.(stream);
    }
  }

  /** The browser ends a track when its device is unplugged, or when the person stops sharing there. */
  private onEnded(stream: MediaStream): void {
    if (stream !== this.stream.value) {
      return;
    }
    this.replaceBy(undefined);
    if (this.options.isReplaceable && this.isWanted) {
      // Without any other device it is switched off, as its status tells.
      this.reopen().catch(() => undefined);
    } else {
      void this.disable();
    }
  }

  private settle(): void {
    const isOn = this.isWanted && this.isOpen;
    if (!this.isWanted && this.isOpen && (this.isReleased || !this.options.staysOpen?.())) {
      this.replaceBy(undefined);
    }
    this.stream.value?.getTracks().forEach((track) => (track.enabled = isOn));
    const status = isOn ? 'enabled' : 'disabled';
    if (status !== this.status.value) {
      this.status.next(status);
    }
  }
}

function trackOf(stream: MediaStream | undefined): MediaStreamTrack | undefined {
  return stream?.getVideoTracks()[0] ?? stream?.getAudioTracks()[0];
}
