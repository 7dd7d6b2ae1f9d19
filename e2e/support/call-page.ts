import { BrowserContextOptions, Page } from '@playwright/test';

interface CallWatch {
  readonly tracks: MediaStreamTrack[];
  readonly meters: AnalyserNode[];
}
type WatchedWindow = typeof window & { callWatch: CallWatch };

/**
 * For tests of running calls. Their pictures and levels never rest, and without a graphics chip each frame costs as much
 * as the window is large. In a narrower one the call floats, and shows one person at a time.
 */
export const CHEAP_SCREEN: BrowserContextOptions = {
  viewport: { width: 1100, height: 540 },
  reducedMotion: 'reduce',
};

export const call = (page: Page) => page.getByRole('region', { name: 'Call', exact: true });

/** Makes the pictures of the page's camera small from now on, since drawing and packing them takes the most time. */
export const useSmallPictures = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = (wanted) => {
      const video = wanted?.video && { ...(wanted.video as MediaTrackConstraints), width: 320, height: 180 };
      return open({ ...wanted, video });
    };
  });

/** Lets the page play nothing from now on, where only pictures matter: sound takes as much time as they do. */
export const muteSpeaker = (page: Page): Promise<void> =>
  page.evaluate(() => {
    window.AudioContext = class extends AudioContext {
      constructor(options?: AudioContextOptions) {
        super(options);
        void this.suspend();
      }
      override resume = () => Promise.resolve();
    };
  });

/** Notes the devices that the page opens from now on, and measures the voices that it mixes for the speaker. */
export function watchCalls(page: Page): Promise<void> {
  return page.evaluate(() => {
    const watch: CallWatch = { tracks: [], meters: [] };
    (window as WatchedWindow).callWatch = watch;
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await open(constraints);
      watch.tracks.push(...stream.getTracks());
      return stream;
    };
    window.AudioContext = class extends AudioContext {
      override createMediaStreamDestination() {
        const mix = super.createMediaStreamDestination();
        // Long enough for one of the beeps, which come once a second.
        const meter = new AnalyserNode(this, { fftSize: 32_768 });
        this.createMediaStreamSource(mix.stream).connect(meter);
        watch.meters.push(meter);
        return mix;
      }
    };
  });
}

/** How many cameras and microphones have been opened, and how many of them are still on. */
export const devicesOf = (page: Page) =>
  page.evaluate(() => {
    const { tracks } = (window as WatchedWindow).callWatch;
    return { opened: tracks.length, on: tracks.filter(({ readyState }) => readyState === 'live').length };
  });

/** The loudest moment of the last half second, from 0 to 1. */
export const loudness = (page: Page) =>
  page.evaluate(() => {
    const samples = new Float32Array(32_768);
    const peaks = (window as WatchedWindow).callWatch.meters.map((meter) => {
      meter.getFloatTimeDomainData(samples);
      return samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
    });
    return Math.max(0, ...peaks);
  });

/** How long the pictures in the call have been playing, in seconds. */
export const pictureTime = (page: Page) =>
  page
    .locator('halvio-call video')
    .evaluateAll((videos: HTMLVideoElement[]) =>
      Math.max(0, ...videos.map(({ currentTime }) => currentTime)),
    );
