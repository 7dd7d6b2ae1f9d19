/*
 * Turns the streams and device lists of a test call into signals for the settings form. The call
 * arrives as an input and may be missing at first or be replaced later; each derived signal
 * follows whichever call is present. The chosen devices and the background are two-way models, so
 * the parent holds the values and sees each change. Picture events and the wish to try again go
 * out as outputs.
 */
import { Component, computed, input, model, output } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { Observable, of, switchMap } from 'rxjs';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import type { CallBackgroundsState } from '../backgrounds/call-backgrounds.facade';
import { PickedPicture } from '../backgrounds/picked-picture';
import { BackgroundFilter } from '../filters/background-filter';
import { BackgroundFilterKey } from '../filters/background-filter-key';
import { Call } from '../port/call-port';
import { CallBackgroundPickerComponent } from './call-background-picker.component';
import { deviceOptions } from './device-options';
import { MicrophoneMeterComponent } from './microphone-meter.component';
import { SpeakerTestComponent } from './speaker-test.component';

/** Camera, microphone, speaker and background, each with a way to try it out. */
@Component({
  selector: 'halvio-call-device-settings',
  imports: [
    ButtonComponent,
    CallBackgroundPickerComponent,
    FormsModule,
    LoaderComponent,
    MicrophoneMeterComponent,
    SelectComponent,
    SpeakerTestComponent,
  ],
  templateUrl: './call-device-settings.component.html',
  styleUrl: './call-device-settings.component.scss',
})
export class CallDeviceSettingsComponent {
  /** A call for trying out the devices. Until it is there, nothing but the background can be chosen. */
  readonly call = input<Call>();
  /** Whether the devices can't be tried out, so that the person can only try again. */
  readonly hasFailed = input(false);
  /** The pictures that can be chosen; without them only effects are offered. */
  readonly pictures = input<CallBackgroundsState>();
  readonly isUploading = input(false);
  /**
   * The three device ids must be bound by the parent. Reading one before that throws, so no field
   * initialiser here may do so.
   */
  readonly selectedCameraDeviceId = model.required<string>();
  readonly selectedMicrophoneDeviceId = model.required<string>();
  readonly selectedSpeakerDeviceId = model.required<string>();
  readonly selectedFilter = model<BackgroundFilterKey>('none');
  readonly fileSelected = output<PickedPicture>();
  readonly userImageDeleted = output();
  readonly retry = output();

  /**
   * Asked once when the component is created, since support depends on the browser and not on the
   * call.
   */
  protected readonly canFilter = BackgroundFilter.isSupported();
  /**
   * `follow` reads `this.call` at once, so these fields have to stay below that input.
   */
  protected readonly cameraStream = this.follow((call) => call.camera.mediaStream$);
  protected readonly microphoneStream = this.follow((call) => call.microphone.mediaStream$);
  protected readonly cameras = this.options((call) => call.camera.devices$);
  protected readonly microphones = this.options((call) => call.microphone.devices$);
  protected readonly speakers = this.options((call) => call.speaker.devices$);

  /**
   * Gives the latest value of one of the call's observables. `switchMap` drops the former call's
   * observable when the call changes, and a missing call gives `undefined`, so no stream of an old
   * call lingers. `toObservable` and `toSignal` need an injection context, so call this only while
   * fields are initialised; in return, the subscription ends with the component.
   */
  private follow<Value>(read: (call: Call) => Observable<Value>) {
    return toSignal(toObservable(this.call).pipe(switchMap((call) => (call ? read(call) : of(undefined)))));
  }

  /**
   * Needs the same injection context, because it calls `follow`.
   */
  private options(read: (call: Call) => Observable<readonly MediaDeviceInfo[]>) {
    const devices = this.follow(read);
    return computed(() => {
      const list = devices();
      // `undefined` passes through and means that there is no list yet. An empty list is truthy
      // and still goes to `deviceOptions`, so having no devices stays distinct from having no
      // call.
      return list && deviceOptions(list);
    });
  }
}
