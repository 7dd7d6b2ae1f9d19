/*
 * Offers the own sound, camera and screen to the media server as soon as it is constructed, and
 * later swaps tracks and sizes without a new offer. Wishes and tracks are stored at once but
 * applied in queued steps, so that they can't get in between the steps of connecting. Sizes take
 * effect from the server's answer on.
 */
import { CALL_TRACKS, CallSignal } from '@common/calls/call-relay';

import { OutgoingTracks } from '../call-media';
import { FIRST_SIZE, PictureSender, PictureSize } from '../peers/picture-sender';
import { CAMERA_SIZES, CameraSender } from './camera-sender';
import { Description, ServerLink, ServerLinkOptions } from './server-link';

type Wish = NonNullable<CallSignal['wish']>;

/** Sends the own pictures and sound once, however many people are in the call. */
export class SendingLink extends ServerLink {
  /**
   * These fields are filled right after super() returns, when the connection exists. Their order
   * is also the order in which the places are added to it.
   */
  private readonly places = {
    audio: this.place('audio'),
    video: this.place('video', CAMERA_SIZES),
    screenShare: this.place('video'),
  };
  private readonly pictures = {
    video: new CameraSender(this.places.video),
    screenShare: new PictureSender(),
  };
  /** The largest size in which anybody shows each picture. */
  private readonly shown: Record<Wish['track'], PictureSize> = { video: FIRST_SIZE, screenShare: FIRST_SIZE };

  constructor(
    options: ServerLinkOptions,
    private outgoing: OutgoingTracks,
  ) {
    super(options);
    this.pictures.screenShare.use(this.places.screenShare);
    this.step(async () => {
      await this.attach();
      await this.describe();
    });
  }

  accept(answer: Description): void {
    this.step(async () => {
      await this.connection.setRemoteDescription(answer as RTCSessionDescriptionInit);
      // Applies what was asked for before the answer. If nothing was, the camera goes by a width
      // of 640: that isn't more than 640, so the large size is switched off, while medium and
      // small stay on.
      await this.size('video');
      await this.size('screenShare');
    });
  }

  sendTracks(outgoing: OutgoingTracks): void {
    this.outgoing = outgoing;
    this.step(() => this.attach());
  }

  show({ track, width, height }: Wish): void {
    // Stored even when it is too early to apply it, since accept() reads it later.
    this.shown[track] = { width, height };
    this.step(() => this.size(track));
  }

  private place(kind: 'audio' | 'video', sizes?: readonly RTCRtpEncodingParameters[]): RTCRtpSender {
    return this.connection.addTransceiver(kind, {
      direction: 'sendonly',
      ...(sizes && { sendEncodings: [...sizes] }),
    }).sender;
  }

  private async attach(): Promise<void> {
    for (const track of CALL_TRACKS) {
      const wanted = this.outgoing[track] ?? null;
      if (this.places[track].track !== wanted) {
        await this.places[track].replaceTrack(wanted);
        // The scale of a shared screen depends on the size of its track, so a new track needs a
        // new one. The camera's sizes are switched by the shown width alone.
        if (track === 'screenShare') {
          await this.size(track);
        }
      }
    }
  }

  /** The offer has to have all sizes, so none can be left out before the answer. */
  private async size(track: Wish['track']): Promise<void> {
    if (this.connection.remoteDescription) {
      await this.pictures[track].show(this.shown[track]);
    }
  }
}
