import { Service, inject } from '@angular/core';
import { Subscription, fromEvent, merge, startWith } from 'rxjs';

import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';

import { Call } from '../port/call-port';

/**
 * Plays everybody's voice through one element. It belongs to the call and not to the view, so that nothing is missed
 * while the call moves to another place of the page.
 */
@Service()
export class CallAudio {
  private readonly window = inject(WindowToken);
  private readonly logger = inject(LoggerService);

  follow(call: Call): Subscription {
    const context = new AudioContext();
    const mix = context.createMediaStreamDestination();
    const sink = new Audio();
    sink.autoplay = true;
    sink.srcObject = mix.stream;

    const voices = new Map<string, () => void>();
    const following = call.state.participants$.subscribe((participants) => {
      // Leaves out the person's own voice, which comes back from a second window with the same call.
      const me = participants.find(({ isLocalParticipant }) => isLocalParticipant)?.userId;
      const speaking = new Set(
        participants
          .filter(({ userId, publishedTracks }) => userId !== me && publishedTracks.includes('audio'))
          .map(({ sessionId }) => sessionId),
      );
      for (const sessionId of speaking) {
        const end = voices.has(sessionId) ? undefined : this.addVoice(call, sessionId, context, mix);
        if (end) {
          voices.set(sessionId, end);
        }
      }
      for (const [sessionId, end] of voices) {
        if (!speaking.has(sessionId)) {
          end();
          voices.delete(sessionId);
        }
      }
    });
    following.add(this.keepRunning(context, sink));
    following.add(call.speaker.selectedDevice$.subscribe((id) => this.playOn(sink, id)));
    following.add(() => {
      voices.forEach((end) => end());
      sink.srcObject = null;
      void context.close();
    });
    return following;
  }

  /** Adds a voice to the mix. The returned function takes it out again. */
  private addVoice(
    call: Call,
    sessionId: string,
    context: AudioContext,
    mix: AudioNode,
  ): (() => void) | undefined {
    // Chromium decodes a remote voice only while an element plays it, even a muted one.
    const element = new Audio();
    element.autoplay = true;
    element.muted = true;
    const unbind = call.bindAudioElement(element, sessionId);
    if (!unbind) {
      this.logger.warn(`[CallAudio] failed to bind audio for session ${sessionId}`);
      return undefined;
    }
    const source = new MediaStreamAudioSourceNode(context, { mediaStream: element.srcObject as MediaStream });
    source.connect(mix);
    return () => {
      source.disconnect();
      unbind();
    };
  }

  /** Plays on a speaker; an empty id is the system's own, which also plays if the chosen one can't. */
  private playOn(sink: HTMLAudioElement, speakerId: string): void {
    // Browsers without a choice of speakers have no `sinkId`.
    if (speakerId !== (sink.sinkId ?? '')) {
      sink
        .setSinkId(speakerId)
        .catch((error: unknown) => this.logger.warn('[CallAudio] failed to change the speaker', error));
    }
  }

  /** Browsers may hold sound back until the person has clicked or typed, and suspend it later. */
  private keepRunning(context: AudioContext, sink: HTMLAudioElement): Subscription {
    const gestures = ['pointerdown', 'keydown'].map((type) =>
      fromEvent(this.window, type, { capture: true }),
    );
    return merge(fromEvent(context, 'statechange'), ...gestures)
      .pipe(startWith(undefined))
      .subscribe(() => {
        if (context.state !== 'running' && context.state !== 'closed') {
          context
            .resume()
            .then(() => sink.play())
            .catch((error: unknown) => this.logger.warn('[CallAudio] failed to resume audio context', error));
        }
      });
  }
}
