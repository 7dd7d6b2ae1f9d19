/** The duration of frames that name none, and the shortest that any frame gets. */
const DEFAULT_FRAME_MS = 100;
const SHORTEST_FRAME_MS = 20;

const hasImageDecoder = 'ImageDecoder' in globalThis;
/** After one failure all images on the page are drawn as still frames. */
let hasDecoderFailed = false;

export interface AnimatedImageOptions {
  readonly maxLoops: number;
  readonly onDecoderFailure: (failure: unknown) => void;
  readonly onFatalFailure: (failure: unknown) => void;
}

export function isGifSource(url: string | undefined, mimeType?: string): boolean {
  if (mimeType?.toLowerCase() === 'image/gif') {
    return true;
  }
  const address = url?.toLowerCase() ?? '';
  return address.startsWith('data:image/gif') || /^[^?#]*\.gif(?:[?#]|$)/.test(address);
}

/**
 * Plays an animated image a few times on a canvas, or draws its first frame. Resolves to whether something
 * shows.
 */
export async function playAnimatedImage(
  canvas: HTMLCanvasElement,
  url: string,
  signal: AbortSignal,
  { maxLoops, onDecoderFailure, onFatalFailure }: AnimatedImageOptions,
): Promise<boolean> {
  if (hasImageDecoder && !hasDecoderFailed) {
    try {
      await playGifFrames(canvas, url, signal, maxLoops);
      return true;
    } catch (failure) {
      if (signal.aborted) {
        return false;
      }
      hasDecoderFailed = true;
      onDecoderFailure(failure);
    }
  }
  try {
    await drawStillFrame(canvas, url, signal);
    return true;
  } catch (failure) {
    if (!signal.aborted) {
      onFatalFailure(failure);
    }
    return false;
  }
}

/** Plays a GIF on a canvas, which keeps its last frame. */
export async function playGifFrames(
  canvas: HTMLCanvasElement,
  url: string,
  signal: AbortSignal,
  loops: number,
): Promise<void> {
  const response = await fetch(url, { signal });
  if (!response.ok) {
    throw new Error(`GIF fetch failed: ${response.status}`);
  }
  if (!response.body) {
    throw new Error('GIF response has no body');
  }
  const decoder = new ImageDecoder({ data: response.body, type: 'image/gif' });
  try {
    await decoder.completed;
    if (signal.aborted) {
      return;
    }
    const track = decoder.tracks.selectedTrack;
    if (!track) {
      throw new Error('GIF has no selected track');
    }
    let context: CanvasRenderingContext2D | undefined;
    for (let index = 0; index < loops * track.frameCount; index++) {
      const { image } = await decoder.decode({ frameIndex: index % track.frameCount });
      let duration: number;
      try {
        if (signal.aborted) {
          return;
        }
        context ??= prepareCanvas(canvas, image.codedWidth, image.codedHeight);
        context.clearRect(0, 0, canvas.width, canvas.height);
        context.drawImage(image, 0, 0);
        duration = image.duration ? image.duration / 1000 : DEFAULT_FRAME_MS;
      } finally {
        image.close();
      }
      await abortableDelay(Math.max(duration, SHORTEST_FRAME_MS), signal);
    }
  } finally {
    decoder.close();
  }
}

export async function drawStillFrame(
  canvas: HTMLCanvasElement,
  url: string,
  signal: AbortSignal,
): Promise<void> {
  const image = await loadImage(url, signal);
  prepareCanvas(canvas, image.naturalWidth, image.naturalHeight).drawImage(image, 0, 0);
}

export function abortableDelay(milliseconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    if (signal.aborted) {
      reject(abortError());
      return;
    }
    const onAbort = () => {
      clearTimeout(timer);
      reject(abortError());
    };
    const timer = setTimeout(() => {
      signal.removeEventListener('abort', onAbort);
      resolve();
    }, milliseconds);
    signal.addEventListener('abort', onAbort, { once: true });
  });
}

function loadImage(url: string, signal: AbortSignal): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    if (signal.aborted) {
      reject(abortError());
      return;
    }
    const image = new Image();
    const onAbort = () => {
      image.src = '';
      reject(abortError());
    };
    signal.addEventListener('abort', onAbort, { once: true });
    const end = (settle: () => void) => () => {
      signal.removeEventListener('abort', onAbort);
      settle();
    };
    image.onload = end(() => resolve(image));
    image.onerror = end(() => reject(new Error('Image failed to load')));
    image.src = url;
  });
}

function prepareCanvas(canvas: HTMLCanvasElement, width: number, height: number): CanvasRenderingContext2D {
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  if (!context) {
    throw new Error('Canvas 2D context unavailable');
  }
  return context;
}

function abortError(): DOMException {
  return new DOMException('Aborted', 'AbortError');
}
