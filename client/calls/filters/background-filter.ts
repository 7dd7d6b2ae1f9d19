/// <reference types="dom-mediacapture-transform" />
import type { FilteredPicture } from '../port/call-port';
import { Backdrop, BlurLevel, Painter } from './painter';
import { Segmenter } from './segmenter';

export interface BackgroundFilterOptions {
  /** The folder with the files of the model. */
  readonly folder: string;
  readonly background: Background;
  /** Called at most once, also when the filter breaks while it runs. */
  readonly onFailure: (error: unknown) => void;
}

/** A picture by its address, which may still have to be found out. */
export type Background =
  { readonly blur: BlurLevel } | { readonly picture: string | Promise<string | undefined> };

/** Hides the room behind the person in a camera's picture. The room itself never leaves it. */
export class BackgroundFilter {
  private readonly parts: Promise<readonly [Segmenter, Painter]>;
  private isClosed = false;
  private hasFailed = false;

  /** Whether the browser has the interfaces that take and give single frames. They work on in a hidden page. */
  static isSupported(): boolean {
    return (
      'MediaStreamTrackProcessor' in window &&
      'MediaStreamTrackGenerator' in window &&
      new OffscreenCanvas(1, 1).getContext('webgl2') !== null
    );
  }

  constructor(private readonly options: BackgroundFilterOptions) {
    this.parts = this.load(options);
    this.parts.catch((error: unknown) => this.fail(error));
  }

  /** Resolves once the filter can start at once. */
  async prepare(): Promise<void> {
    await this.parts;
  }

  /** Resolves with the first picture, so that nothing else is ever sent. */
  readonly start = async (input: MediaStream): Promise<FilteredPicture> => {
    const [segmenter, painter] = await this.parts;
    const [track] = input.getVideoTracks();
    if (!track) {
      throw new Error('The camera gives no picture');
    }
    // Only the newest frame is kept. Those that came while the last one was painted are dropped.
    const frames = new MediaStreamTrackProcessor({ track }).readable.getReader();
    const output = new MediaStreamTrackGenerator({ kind: 'video' });
    const writer = output.writable.getWriter();

    /** Paints the next frame. Gives false when the camera has ended. */
    const next = async (): Promise<boolean> => {
      const { value: frame } = await frames.read();
      if (!frame) {
        return false;
      }
      let painted: VideoFrame | undefined;
      try {
        painted = painter.paint(frame, await segmenter.findPerson(frame));
        await writer.write(painted);
      } finally {
        frame.close();
        painted?.close();
      }
      return true;
    };
    const run = async () => {
      // Waits for the page after each frame. Without a graphics chip, painting would leave no time for it.
      while (await next()) {
        await pauseForPage();
      }
      await writer.close();
    };

    let isStopped = false;
    const stop = () => {
      isStopped = true;
      output.stop();
      void frames.cancel().catch(() => undefined);
    };
    try {
      await next();
    } catch (error) {
      stop();
      this.fail(error);
      throw error;
    }
    run().catch((error: unknown) => {
      if (!isStopped) {
        stop();
        this.fail(error);
      }
    });
    return { stream: new MediaStream([output, ...input.getAudioTracks()]), stop };
  };

  close(): void {
    this.isClosed = true;
    this.parts.then(
      ([segmenter]) => (this.hasFailed ? segmenter.close() : segmenter.giveBack()),
      () => undefined,
    );
  }

  private async load({ folder, background }: BackgroundFilterOptions) {
    if (!BackgroundFilter.isSupported()) {
      throw new Error('Background filters are not supported on this device/browser.');
    }
    const backdrop = await backdropOf(background);
    return [await Segmenter.take(folder), new Painter(backdrop)] as const;
  }

  private fail(error: unknown): void {
    if (!this.isClosed && !this.hasFailed) {
      this.hasFailed = true;
      this.options.onFailure(error);
    }
  }
}

/** Gives the page time for its own work. Hidden pages have none, and their timers may run only once a second. */
const pauseForPage = () =>
  document.visibilityState === 'visible' ? new Promise((resolve) => setTimeout(resolve)) : undefined;

async function backdropOf(background: Background): Promise<Backdrop> {
  if ('blur' in background) {
    return background;
  }
  const address = await background.picture;
  if (!address) {
    throw new Error('There is no such background picture');
  }
  const response = await fetch(address);
  return { picture: await createImageBitmap(await response.blob()) };
}
