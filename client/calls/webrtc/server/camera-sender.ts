import { PictureSize } from '../peers/picture-sender';

/** The media server takes the first one for the largest. */
export const CAMERA_SIZES: readonly RTCRtpEncodingParameters[] = [
  { rid: 'large' },
  { rid: 'medium', scaleResolutionDownBy: 2 },
  { rid: 'small', scaleResolutionDownBy: 4 },
];
/** The largest width of what is shown somewhere for which a size isn't sent, in the same order. */
const UNUSED_UP_TO = [640, 320, -1];

/** Sends the camera in three sizes, without those that nobody shows: they would only keep the processor busy. */
export class CameraSender {
  constructor(private readonly sender: RTCRtpSender) {}

  async show({ width }: PictureSize): Promise<void> {
    const parameters = this.sender.getParameters();
    parameters.encodings.forEach((encoding, index) => {
      encoding.active = width > (UNUSED_UP_TO[index] ?? 0);
    });
    await this.sender.setParameters(parameters);
  }
}
