import { PictureSize } from '../peers/picture-sender';

/** The sizes of the camera's picture. The media server takes the first one for the largest. */
export const CAMERA_SIZES: readonly RTCRtpEncodingParameters[] = [
  { rid: 'large' },
  { rid: 'medium', scaleResolutionDownBy: 2 },
  { rid: 'small', scaleResolutionDownBy: 4 },
];
/** When no picture shows wider than this, the size at the same place in the list isn't sent. */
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
