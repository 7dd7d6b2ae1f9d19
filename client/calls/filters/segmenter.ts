import type { SelfieSegmentation } from '@mediapipe/selfie_segmentation';

declare global {
  interface Window {
    /** Set by the kit's script. */
    SelfieSegmentation?: typeof SelfieSegmentation;
  }
}

const SCRIPT = 'selfie_segmentation.js';
/** Made for pictures that are wider than high. */
const LANDSCAPE_MODEL = 1;
/** The size of the pictures that the model works with; a bigger one would only be made smaller. */
const WIDTH = 256;
const HEIGHT = 144;

/** Tells where in a picture the person is. */
export class Segmenter {
  private readonly input = new OffscreenCanvas(WIDTH, HEIGHT);
  private readonly context = this.input.getContext('2d');
  private mask: CanvasImageSource | undefined;
  private work: Promise<unknown> = Promise.resolve();

  /** A segmenter that isn't in use, kept because loading another one takes seconds. */
  private static spare: Segmenter | undefined;
  private static lastTaken: Promise<unknown> = Promise.resolve();

  private constructor(private readonly kit: SelfieSegmentation) {
    kit.onResults(({ segmentationMask }) => {
      this.mask = segmentationMask;
    });
  }

  /** Gives a segmenter, which has to be given back after use. Rejects if one of its files is missing in the folder. */
  static take(folder: string): Promise<Segmenter> {
    // The kit hands its parts over in global variables, so two that load at the same time would share them.
    const taken = Segmenter.lastTaken.then(async () => {
      // Lets the caller before this one give its segmenter back, which it may do at once.
      await new Promise((resolve) => setTimeout(resolve));
      const { spare } = Segmenter;
      Segmenter.spare = undefined;
      return spare ?? (await Segmenter.load(folder));
    });
    Segmenter.lastTaken = taken.catch(() => undefined);
    return taken;
  }

  private static async load(folder: string): Promise<Segmenter> {
    await loadScript(`${folder}/${SCRIPT}`);
    if (!window.SelfieSegmentation) {
      throw new Error('The script of the background filter is not there');
    }
    const kit = new window.SelfieSegmentation({ locateFile: (file) => `${folder}/${file}` });
    kit.setOptions({ modelSelection: LANDSCAPE_MODEL });
    await kit.initialize();
    const segmenter = new Segmenter(kit);
    // The first picture takes by far the longest.
    await segmenter.findPerson(new OffscreenCanvas(WIDTH, HEIGHT));
    return segmenter;
  }

  giveBack(): void {
    if (Segmenter.spare) {
      this.close();
    } else {
      Segmenter.spare = this;
    }
  }

  close(): void {
    void this.kit.close().catch(() => undefined);
  }

  /** A picture that covers the person and is clear elsewhere, until the next one is asked for. */
  findPerson(picture: CanvasImageSource): Promise<CanvasImageSource> {
    // The last picture may still be worked on for whoever had the segmenter before.
    const found = this.work.catch(() => undefined).then(() => this.find(picture));
    this.work = found;
    return found;
  }

  private async find(picture: CanvasImageSource): Promise<CanvasImageSource> {
    this.context?.drawImage(picture, 0, 0, WIDTH, HEIGHT);
    this.mask = undefined;
    // The kit's types name fewer kinds of pictures than it takes.
    await this.kit.send({ image: this.input as unknown as HTMLCanvasElement });
    if (!this.mask) {
      throw new Error('The background filter has found nothing');
    }
    return this.mask;
  }
}

async function loadScript(address: string): Promise<void> {
  if (!window.SelfieSegmentation) {
    const script = document.createElement('script');
    script.src = address;
    const loaded = new Promise((resolve, reject) => {
      script.addEventListener('load', resolve);
      script.addEventListener('error', () => reject(new Error(`Failed to load ${address}`)));
    });
    document.head.append(script);
    await loaded.finally(() => script.remove());
  }
}
