/*
 * Feeds video elements from canvases and makes up participants, so that tiles can be shown without
 * a real call. Binding an element chooses the drawing by the track, repaints it on an interval and
 * plays the canvas as a stream. The connection state is fixed when the call is made.
 */
import { of } from 'rxjs';

import { CallConnectionState, CallParticipant } from '../port/call-port';
import { ShownCall } from '../view/call.component';
import { drawPerson, drawScreen } from './drawn-pictures';

const FRAME_MS = 125;

/** A call without a network, whose cameras and screens are canvases. */
export class FakeCall implements ShownCall {
  readonly type = 'video_call';
  readonly state: ShownCall['state'];

  constructor(connection: CallConnectionState = 'joined') {
    this.state = { connection$: of(connection) };
  }

  bindVideoElement(
    element: HTMLVideoElement,
    sessionId: string,
    track: 'videoTrack' | 'screenShareTrack',
  ): () => void {
    const canvas = document.createElement('canvas');
    const draw = track === 'videoTrack' ? drawPerson : drawScreen;
    const paint = () => draw(canvas, sessionId, performance.now() / 1000);
    // Gives the canvas its size and first picture before the stream is taken from it, without
    // waiting for the interval.
    paint();
    const timer = setInterval(paint, FRAME_MS);
    element.srcObject = canvas.captureStream();
    // The caller has to run this when done, or the canvas is repainted for ever.
    return () => {
      clearInterval(timer);
      element.srcObject = null;
    };
  }

  /** Canvases cost nothing to receive. */
  setIncomingVideoEnabled(): void {
    return;
  }

  setPreferredIncomingVideoDimensions(): void {
    return;
  }
}

/**
 * Derives the ids from the name: "Ann Lee" gets the user ann-lee and the session ann-lee-session.
 * The changes come last and win, but a changed userId doesn't alter the sessionId. The avatar
 * colour lies between 1 and 8.
 */
export function fakeParticipant(name: string, changes: Partial<CallParticipant> = {}): CallParticipant {
  const id = name.toLowerCase().replaceAll(' ', '-');
  return {
    sessionId: `${id}-session`,
    userId: id,
    name,
    isLocalParticipant: false,
    publishedTracks: ['audio', 'video'],
    pausedTracks: [],
    audioLevel: 0,
    isSpeaking: false,
    connectionQuality: 'excellent',
    custom: { avatarColor: 1 + (name.length % 8) },
    ...changes,
  };
}
