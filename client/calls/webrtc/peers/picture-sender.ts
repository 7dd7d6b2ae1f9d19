export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

/** The size that is sent until the other side has told its own. The full size would take longer to arrive. */
export const FIRST_SIZE: PictureSize = { width: 640, height: 360 };
/** The steps in which a picture gets smaller. They are few, since the encoder starts anew at each. */
const SCALES = [4, 3, 2, 1.5, 1];

/** By how much a picture can be sent smaller and still fill the size in which it shows. */
export function scaleFor(source: Partial<PictureSize>, shown: PictureSize): number {
  const { width = 0, height = 0 } = source;
  const exact = Math.min(width / shown.width, height / shown.height);
  return SCALES.find((scale) => scale <= exact) ?? 1;
}

/** Sends one picture to one other browser, as large as it is shown there, and not at all while it isn't. */
export class PictureSender {
  private sender: RTCRtpSender | undefined;
  private shown = FIRST_SIZE;

  use(sender: RTCRtpSender): void {
    this.sender = sender;
  }

  show(size: PictureSize): Promise<void> {
    this.shown = size;
    return this.refresh();
  }

  /** Applies the size again. Needed for each new track, since another camera has another size. */
  async refresh(): Promise<void> {
    const { sender, shown } = this;
    const parameters = sender?.getParameters();
    const [encoding] = parameters?.encodings ?? [];
    if (!sender || !parameters || !encoding) {
      return;
    }
    encoding.active = shown.width > 0 && shown.height > 0;
    if (encoding.active) {
      encoding.scaleResolutionDownBy = scaleFor(sender.track?.getSettings() ?? {}, shown);
    }
    await sender.setParameters(parameters);
  }
}
