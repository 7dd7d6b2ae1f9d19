import { CallScreenShare } from '../../port/call-port';
import { MediaSource } from './media-source';

/** The screen or window that the own session shows. */
export class ScreenShare extends MediaSource implements CallScreenShare {
  private constraints: MediaTrackConstraints = {};
  private hasAudio = false;

  constructor() {
    super({
      open: async () => {
        const stream = await navigator.mediaDevices.getDisplayMedia({
          video: this.constraints,
          audio: this.hasAudio,
        });
        // Keeps text sharp when the line gets slow, at the cost of smooth motion.
        stream.getVideoTracks().forEach((track) => (track.contentHint = 'detail'));
        return stream;
      },
    });
  }

  setAudioEnabled(enabled: boolean): void {
    this.hasAudio = enabled;
  }

  setDefaultConstraints(constraints: MediaTrackConstraints): void {
    this.constraints = constraints;
  }
}
