/*
 * Remembers the chosen devices and carries each choice into the running call, if there is one.
 * Each kind has its own `ChosenDevice`, which holds the id and is tied to a call by `follow` or
 * `learn`, while changes go through the stream service first and are noted afterwards.
 */
import { Service, inject } from '@angular/core';
import { Subscription, merge } from 'rxjs';

import { LoggerService } from '@client/core/logging/logger.service';

import { CallHelpers } from '../../events/call-helpers';
import { StreamApiService } from '../../kit/stream-api.service';
import { Call } from '../../port/call-port';
import { callAttempts } from '../call-attempts';
import { CallStore } from '../call-store';
import { ChosenDevice } from './chosen-device';

/** Ids of devices; `default` or an empty one leaves the choice to the browser. */
export interface DeviceChoice {
  readonly cameraDeviceId: string;
  readonly microphoneDeviceId: string;
  readonly speakerDeviceId: string;
}

/** The camera, microphone and speaker that the person has chosen for their calls. */
@Service()
export class CallDevices {
  private readonly state = inject(CallStore).state;
  private readonly stream = inject(StreamApiService);
  private readonly logger = inject(LoggerService);
  private readonly succeeds = callAttempts();

  private readonly camera = new ChosenDevice('camera', this.logger);
  private readonly microphone = new ChosenDevice('microphone', this.logger);
  private readonly speaker = new ChosenDevice('speaker', this.logger);

  readonly selectedCameraId = this.camera.id;
  readonly selectedMicrophoneId = this.microphone.id;
  readonly selectedSpeakerId = this.speaker.id;

  /**
   * Reads the three ids at the moment of asking, so the result doesn't change with later choices.
   */
  get choice(): DeviceChoice {
    return {
      cameraDeviceId: this.camera.id(),
      microphoneDeviceId: this.microphone.id(),
      speakerDeviceId: this.speaker.id(),
    };
  }

  /**
   * Ties all three devices to the call in one subscription; ending it ends all of them.
   */
  follow(call: Pick<Call, 'camera' | 'microphone' | 'speaker'>): Subscription {
    const following = this.camera.follow(call.camera);
    following.add(this.microphone.follow(call.microphone));
    following.add(this.speaker.follow(call.speaker));
    return following;
  }

  /** Gets to know the devices in a call that only serves to try them out. */
  learn(call: Pick<Call, 'camera' | 'microphone' | 'speaker'>): Subscription {
    return merge(
      this.camera.learn(call.camera),
      this.microphone.learn(call.microphone),
      this.speaker.learn(call.speaker),
    ).subscribe();
  }

  /**
   * Without a call, the id is only remembered. In a call, the camera is switched only if the id
   * means another device than the one chosen so far.
   */
  readonly updateCameraSource = async (id: string): Promise<void> => {
    if (this.state.call() && !CallHelpers.isSameDevice(id, this.camera.id())) {
      await this.succeeds(this.stream.updateCameraSource(id));
    }
    // Has to come after the comparison above, which needs the previous id.
    this.camera.choose(id);
  };

  readonly updateMicrophoneSource = async (id: string): Promise<void> => {
    if (this.state.call() && !CallHelpers.isSameDevice(id, this.microphone.id())) {
      await this.succeeds(this.stream.updateMicrophoneSource(id));
    }
    this.microphone.choose(id);
  };

  /**
   * Unlike the other two, this passes the id on even if it is unchanged, and waits for nothing.
   */
  readonly updateSpeakerSource = (id: string): void => {
    if (this.state.call()) {
      this.stream.updateSpeakerSource(id);
    }
    this.speaker.choose(id);
  };
}
