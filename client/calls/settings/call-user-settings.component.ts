/*
 * Lays the settings out in tabs and passes values and events between the tab that shows and the
 * parent, without storing anything. The chosen values are models, so a change in a tab goes
 * straight up through this component. Because the values live here and not in the tabs, they
 * outlast a switch, which destroys the panel that was open. The component itself handles one
 * resource: it turns the camera and microphone of the trial call on and off with the devices tab.
 */
import { Component, computed, effect, input, model, output, signal } from '@angular/core';

import { CallUserSettings } from '@client/chat/screen-state/call-settings-events';
import { TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

import type { CallBackgroundsState } from '../backgrounds/call-backgrounds.facade';
import { PickedPicture } from '../backgrounds/picked-picture';
import { BackgroundFilterKey } from '../filters/background-filter-key';
import { Call } from '../port/call-port';
import { CallTheme } from '../view/call-theme';
import { CallDeviceSettingsComponent } from './call-device-settings.component';
import { CallSoundsSettingsComponent } from './call-sounds-settings.component';
import { CallThemeSettingsComponent } from './call-theme-settings.component';

/** All settings of calls, in tabs. Whoever shows them saves what is chosen. */
@Component({
  selector: 'halvio-call-user-settings',
  imports: [
    CallDeviceSettingsComponent,
    CallSoundsSettingsComponent,
    CallThemeSettingsComponent,
    TabGroupComponent,
  ],
  template: `
    <vyn-tab-group [tabs]="tabs()" [selectedTab]="selectedTab()" (goTo)="selectedTab.set($event)" />
    <div role="tabpanel" [attr.aria-labelledby]="selectedTab()">
      @switch (selectedTab()) {
        @case ('devices') {
          <halvio-call-device-settings
            [call]="call()"
            [hasFailed]="hasFailed()"
            [pictures]="pictures()"
            [isUploading]="isUploading()"
            [(selectedCameraDeviceId)]="currentCameraSource"
            [(selectedMicrophoneDeviceId)]="currentMicSource"
            [(selectedSpeakerDeviceId)]="currentSpeakerSource"
            [(selectedFilter)]="currentFilter"
            (fileSelected)="fileSelected.emit($event)"
            (userImageDeleted)="userImageDeleted.emit()"
            (retry)="retry.emit()"
          />
        }
        @case ('theme') {
          <halvio-call-theme-settings [(selectedTheme)]="currentTheme" />
        }
        @case ('sounds') {
          @if (callUserSettings(); as sounds) {
            <halvio-call-sounds-settings
              [callSettings]="sounds"
              (callSettingsChange)="callUserSettings.set($event)"
            />
          }
        }
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 20px;
      align-content: start;
    }
  `,
})
export class CallUserSettingsComponent {
  /** A call for trying out the devices. Its camera and microphone are on while their tab shows. */
  readonly call = input<Call>();
  /** Whether the devices can't be tried out. Everything else can be chosen all the same. */
  readonly hasFailed = input(false);
  /** The pictures that can stand behind the person. Visitors have none. */
  readonly pictures = input<CallBackgroundsState>();
  readonly isUploading = input(false);
  /** The sounds. Visitors have none. */
  readonly callUserSettings = model<CallUserSettings>();
  /**
   * The three device models carry ids as lists show them, with 'default' for the system's choice.
   * Parents convert them with `shownDevice` and `chosenDevice`, since the stored form of that
   * choice is an empty id.
   */
  readonly currentCameraSource = model.required<string>();
  readonly currentMicSource = model.required<string>();
  readonly currentSpeakerSource = model.required<string>();
  readonly currentTheme = model.required<CallTheme>();
  readonly currentFilter = model<BackgroundFilterKey>('none');
  readonly fileSelected = output<PickedPicture>();
  readonly userImageDeleted = output();
  readonly retry = output();

  protected readonly selectedTab = signal('devices');
  /**
   * Without sounds there are two tabs, with them three. The sounds tab appears as soon as the
   * model gets a value.
   */
  protected readonly tabs = computed(() => [
    { alias: 'devices', label: 'Video & Voice' },
    { alias: 'theme', label: 'Call Theme' },
    ...(this.callUserSettings() ? [{ alias: 'sounds', label: 'Sounds' }] : []),
  ]);

  constructor() {
    // Runs again when the call or the tab changes, and its cleanup runs before that and on
    // destruction. Going from 'devices' to 'theme' turns both devices off, going on to 'sounds'
    // changes nothing, and returning to 'devices' turns them on again.
    effect((onCleanup) => {
      const call = this.call();
      // While there is no call the tab isn't read, and so isn't tracked. That is enough, since the
      // arrival of a call runs the effect again.
      if (call && this.selectedTab() === 'devices') {
        const { camera, microphone } = call;
        // Without permission there is no picture and no level, which shows by itself.
        [camera, microphone].forEach((device) => device.enable().catch(() => undefined));
        // Uses the devices taken from this run's call, not `this.call()`, which may hold another
        // call by the time of the cleanup. So the devices that are turned off are those that were
        // turned on.
        onCleanup(() => [camera, microphone].forEach((device) => void device.disable()));
      }
    });
  }
}
