import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';
import { Subscription, delay, map, skip, withLatestFrom } from 'rxjs';

import { SoundType } from '@client/core/sounds/sound-type';

import { CallHelpers } from '../events/call-helpers';
import { StreamApiService } from '../kit/stream-api.service';
import { CallNotices } from '../pop-out/call-notices';
import { Call, CallDeviceStatus } from '../port/call-port';
import { CallCues } from '../sound/call-cues';
import { callAttempts } from './call-attempts';
import { CallStore } from './call-store';

const isOff = map((status: CallDeviceStatus) => status !== 'enabled');

/** The person's microphone, camera and screen in the call, and others' microphones. */
@Service()
export class CallToggles {
  private readonly state = inject(CallStore).state;
  private readonly stream = inject(StreamApiService);
  private readonly cues = inject(CallCues);
  private readonly notices = inject(CallNotices);
  private readonly succeeds = callAttempts();

  /** The state to which the person's own toggle leads. Any other change was made by somebody else. */
  private expectedMute: boolean | undefined;

  readonly toggleMicrophone = async (): Promise<void> => {
    const isMuted = this.state.isMicrophoneMuted();
    this.cues.play(isMuted ? SoundType.Unmute : SoundType.Mute);
    this.expectedMute = !isMuted;
    if (!(await this.succeeds(this.stream.toggleMicrophone()))) {
      this.expectedMute = undefined;
    }
  };

  readonly toggleCamera = async (): Promise<void> => {
    if (!CallHelpers.isAudioOnlyCall(this.state.call())) {
      this.cues.play(this.state.isCameraOff() ? SoundType.CameraOn : SoundType.CameraOff);
      await this.succeeds(this.stream.toggleCamera());
    }
  };

  readonly toggleScreenShare = async (): Promise<void> => {
    const wasSharing = this.state.isScreenSharing();
    if (await this.succeeds(this.stream.toggleScreenShare())) {
      this.cues.play(wasSharing ? SoundType.ScreenshareStop : SoundType.ScreenshareStart);
    }
  };

  /** Mutes somebody else. Only they can unmute themselves. */
  readonly muteUser = async (userId: string): Promise<void> => {
    await this.succeeds(this.stream.muteUser(userId));
  };

  follow(call: Call): Subscription {
    this.expectedMute = undefined;
    const muted$ = call.microphone.status$.pipe(isOff);
    const following = muted$.subscribe((isMicrophoneMuted) => patchState(this.state, { isMicrophoneMuted }));
    // Skips the first status, with which the call begins. The pause leaves out a call that breaks off, whose microphone
    // goes off just before.
    following.add(
      muted$
        .pipe(skip(1), delay(0), withLatestFrom(call.microphone.mediaStream$))
        .subscribe(([isMuted, stream]) => this.hearMute(isMuted, stream !== undefined)),
    );
    following.add(
      call.camera.status$.pipe(isOff).subscribe((isCameraOff) => {
        if (!isCameraOff && CallHelpers.isAudioOnlyCall(call)) {
          call.camera.disable().catch(() => undefined);
        } else {
          patchState(this.state, { isCameraOff });
        }
      }),
    );
    following.add(
      call.screenShare.status$
        .pipe(isOff)
        .subscribe((isScreenOff) => patchState(this.state, { isScreenSharing: !isScreenOff })),
    );
    return following;
  }

  /** Tells the person that they were muted. If others did that, the microphone is still there; otherwise it is gone. */
  private hearMute(isMuted: boolean, hasMicrophone: boolean): void {
    if (isMuted && this.expectedMute === undefined) {
      this.cues.play(SoundType.Mute);
      if (!hasMicrophone) {
        this.notices.showError('Your microphone is gone, so nobody can hear you.');
      }
    }
    this.expectedMute = undefined;
  }
}
