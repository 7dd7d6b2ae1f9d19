/** How strongly the room is blurred. */
export type BlurLevel = 'low' | 'medium' | 'high';

/** What stands behind the person: their own room, blurred, or a picture. */
export type Backdrop = { readonly blur: BlurLevel } | { readonly picture: ImageBitmap };

/** The radius of each blur as a part of the picture's height, so that it looks the same at every size. */
const BLUR: Record<BlurLevel, number> = { low: 0.011, medium: 0.025, high: 0.055 };
/**
 * The height in which the room is blurred. A blurred picture needs no detail, and a smaller one is ready much faster.
 */
const ROUGH_HEIGHT = 180;
/** The blur of the line around the person, which is found in a small picture. A part of the height as well. */
const EDGE = 0.006;

/** Paints a person in front of a backdrop. */
export class Painter {
  private readonly canvas = new OffscreenCanvas(1, 1);
  private readonly rough = new OffscreenCanvas(1, 1);
  private readonly context = contextOf(this.canvas);
  private readonly roughContext = contextOf(this.rough);

  constructor(private readonly backdrop: Backdrop) {}

  /** `person` covers the person in the frame and is clear elsewhere. */
  paint(frame: VideoFrame, person: CanvasImageSource): VideoFrame {
    const { displayWidth: width, displayHeight: height, timestamp } = frame;
    const { canvas, context } = this;
    fit(canvas, width, height);
    context.globalCompositeOperation = 'copy';
    context.filter = `blur(${EDGE * height}px)`;
    context.drawImage(person, 0, 0, width, height);
    context.filter = 'none';
    context.globalCompositeOperation = 'source-in';
    context.drawImage(frame, 0, 0, width, height);
    context.globalCompositeOperation = 'destination-over';
    if ('blur' in this.backdrop) {
      context.drawImage(this.blurred(frame, this.backdrop.blur), 0, 0, width, height);
    } else {
      cover(context, this.backdrop.picture, width, height);
    }
    return new VideoFrame(canvas, { timestamp });
  }

  private blurred(frame: VideoFrame, level: BlurLevel): OffscreenCanvas {
    const width = Math.round((ROUGH_HEIGHT * frame.displayWidth) / frame.displayHeight);
    fit(this.rough, width, ROUGH_HEIGHT);
    const radius = BLUR[level] * ROUGH_HEIGHT;
    // A blur fades out at the edges, which therefore lie outside of the picture.
    const margin = 2 * radius;
    this.roughContext.filter = `blur(${radius}px)`;
    this.roughContext.drawImage(frame, -margin, -margin, width + 2 * margin, ROUGH_HEIGHT + 2 * margin);
    return this.rough;
  }
}

function contextOf(canvas: OffscreenCanvas): OffscreenCanvasRenderingContext2D {
  const context = canvas.getContext('2d');
  if (!context) {
    throw new Error('No canvas can be drawn on');
  }
  return context;
}

/** Setting a size clears a canvas, even if it is the same one. */
function fit(canvas: OffscreenCanvas, width: number, height: number): void {
  if (canvas.width !== width || canvas.height !== height) {
    canvas.width = width;
    canvas.height = height;
  }
}

function cover(
  context: OffscreenCanvasRenderingContext2D,
  picture: ImageBitmap,
  width: number,
  height: number,
): void {
  const scale = Math.max(width / picture.width, height / picture.height);
  const [w, h] = [picture.width * scale, picture.height * scale];
  context.drawImage(picture, (width - w) / 2, (height - h) / 2, w, h);
}
