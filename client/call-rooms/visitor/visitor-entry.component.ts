/*
 * Brings the visitor's device choices and their name together on the way into a call. The names
 * and icons of the device buttons follow the switches of the page's VisitorDevicePreview. The name
 * is a writable signal that starts from the facade's displayName and serves as the model of the
 * form, so typing changes it directly, and a submission passes its current value to askToJoin().
 */
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { FormField, FormRoot, form, maxLength, validate } from '@angular/forms/signals';

import { AuthSubmitComponent } from '@client/auth/frame/auth-submit.component';
import { BackgroundFilter } from '@client/calls/filters/background-filter';
import { SpeakerTestComponent } from '@client/calls/settings/speaker-test.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import {
  MicrophoneDisabled_Fill,
  Microphone_Fill,
  VideoCallDisabled_Fill,
  VideoCall_Fill,
} from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { VisitorCallFacade } from './visitor-call.facade';
import { VisitorDevicePreview } from './visitor-device-preview';

/**
 * Applies to the name as it was typed, including spaces at its ends.
 */
const LONGEST_NAME = 64;

/**
 * The values are filter keys as VisitorDevicePreview holds them in its blur signal, where 'none'
 * stands for no blur. They have to change together with those keys.
 */
const blurOptions = [
  { label: 'None', value: 'none' },
  { label: 'Light', value: 'blur-low' },
  { label: 'Medium', value: 'blur-medium' },
  { label: 'High', value: 'blur-high' },
];

/** The page on which a visitor gets ready, asks to join, and waits to be let in. */
@Component({
  selector: 'halvio-visitor-entry',
  imports: [
    AuthSubmitComponent,
    ButtonComponent,
    ButtonNameDirective,
    FormField,
    FormRoot,
    FormsModule,
    InputFieldDirective,
    LoaderComponent,
    SelectComponent,
    SpeakerTestComponent,
  ],
  templateUrl: './visitor-entry.component.html',
  styleUrl: './visitor-entry.component.scss',
  host: { role: 'region', 'aria-label': 'Join call' },
})
export class VisitorEntryComponent {
  protected readonly visit = inject(VisitorCallFacade);
  protected readonly preview = inject(VisitorDevicePreview);

  protected readonly blurOptions = blurOptions;
  /**
   * Asked once, when the component is created.
   */
  protected readonly canBlur = BackgroundFilter.isSupported();
  /**
   * The name says what a press will do, while the icon shows how things are now. With the camera
   * on, "Turn camera off" goes with the icon of a running camera.
   */
  protected readonly camera = computed(() =>
    this.preview.cameraOn()
      ? { name: 'Turn camera off', icon: VideoCall_Fill }
      : { name: 'Turn camera on', icon: VideoCallDisabled_Fill },
  );
  protected readonly microphone = computed(() =>
    this.preview.microphoneOn()
      ? { name: 'Mute microphone', icon: Microphone_Fill }
      : { name: 'Unmute microphone', icon: MicrophoneDisabled_Fill },
  );

  /** The name that was typed. After "Ask again" it is the last one. */
  private readonly name = linkedSignal(() => this.visit.state.displayName());
  /**
   * The form writes into the linked signal itself. Should displayName change, the signal takes the
   * new value, and what was typed until then is gone.
   */
  protected readonly nameForm = form(
    this.name,
    (name) => {
      maxLength(name, LONGEST_NAME);
      // Null means valid. A name of nothing but spaces is trimmed to nothing and counts as
      // missing, while " Guest " passes and goes to askToJoin() with its spaces.
      validate(name, ({ value }) => (value().trim() ? null : { kind: 'required' }));
    },
    { submission: { action: () => this.visit.askToJoin(this.name()) } },
  );
}
