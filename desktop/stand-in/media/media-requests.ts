/** A frame as the host knows it. */
export interface Frame {
  readonly url: string;
  readonly parent: Frame | null;
}

export type MediaPermission = 'media' | 'display-capture';

type PermissionRequest = (
  page: object,
  permission: string,
  answer: (isGranted: boolean) => void,
  details: object,
) => void;
type CaptureRequest = (
  request: object,
  answer: (streams: { readonly video?: object } | null) => void,
) => void;

/** Asks the host when a frame wants to use camera and microphone, or to capture the screen. */
export class MediaRequests {
  permissionRequest: PermissionRequest | null = null;
  captureRequest: CaptureRequest | null = null;

  async allow(page: object, permission: MediaPermission, frame: Frame): Promise<boolean> {
    const isGranted = await this.requestPermission(page, permission, frame);
    return isGranted && (permission === 'media' || this.requestCapture(frame));
  }

  private requestPermission(page: object, permission: string, frame: Frame): Promise<boolean> {
    const details = { requestingUrl: frame.url, isMainFrame: frame.parent === null };
    return new Promise((resolve) => {
      if (this.permissionRequest) {
        this.permissionRequest(page, permission, resolve, details);
      } else {
        resolve(true);
      }
    });
  }

  /** As in Electron, an answer without a picture throws, and nothing can be captured without a handler. */
  private requestCapture(frame: Frame): Promise<boolean> {
    const { origin: securityOrigin } = new URL(frame.url);
    const request = { frame, securityOrigin, videoRequested: true, audioRequested: false, userGesture: true };
    return new Promise((resolve) => {
      if (!this.captureRequest) {
        resolve(false);
        return;
      }
      this.captureRequest(request, (streams) => {
        if (streams && !streams.video) {
          throw new TypeError('Video was requested, but no video stream was provided');
        }
        resolve(streams !== null);
      });
    });
  }
}
