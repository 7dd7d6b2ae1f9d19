import { CdkMenuItem } from '@angular/cdk/menu';
import { Component, input, output, viewChildren } from '@angular/core';

import {
  Logout,
  MicrophoneDisabled_Fill,
  Microphone_Fill,
  PopIn_Fill,
  PopOut_Fill,
  VideoCallDisabled_Fill,
  VideoCall_Fill,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { joinMenu } from '@client/ui-kit/menu/join-menu';

/** What one can do about the running call from elsewhere: the items of a menu, to be put into a `cdkMenu`. */
@Component({
  selector: 'halvio-current-call-menu',
  imports: [CdkMenuItem, ListItemComponent],
  template: `
    @if (!isAudioOnly()) {
      <li
        cdkMenuItem
        [icon]="isCameraOff() ? icons.VideoCall_Fill : icons.VideoCallDisabled_Fill"
        (cdkMenuItemTriggered)="toggleCamera.emit()"
      >
        {{ isCameraOff() ? 'Camera On' : 'Camera Off' }}
      </li>
    }
    <li
      cdkMenuItem
      [icon]="isMicOff() ? icons.Microphone_Fill : icons.MicrophoneDisabled_Fill"
      (cdkMenuItemTriggered)="toggleMic.emit()"
    >
      {{ isMicOff() ? 'Microphone On' : 'Microphone Off' }}
    </li>
    <li
      cdkMenuItem
      [icon]="isPoppedOut() ? icons.PopIn_Fill : icons.PopOut_Fill"
      (cdkMenuItemTriggered)="toggleDock.emit()"
    >
      {{ isPoppedOut() ? 'Dock Call' : 'Pop Out' }}
    </li>
    <hr />
    <li cdkMenuItem [icon]="icons.Logout" (cdkMenuItemTriggered)="leaveCall.emit()">Leave Call</li>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class CurrentCallMenuComponent {
  readonly isCameraOff = input.required<boolean>();
  readonly isMicOff = input.required<boolean>();
  readonly isPoppedOut = input.required<boolean>();
  readonly isAudioOnly = input(false);

  readonly toggleCamera = output();
  readonly toggleMic = output();
  readonly toggleDock = output();
  readonly leaveCall = output();

  protected readonly icons = {
    Logout,
    MicrophoneDisabled_Fill,
    Microphone_Fill,
    PopIn_Fill,
    PopOut_Fill,
    VideoCallDisabled_Fill,
    VideoCall_Fill,
  };

  private readonly items = viewChildren(CdkMenuItem);

  constructor() {
    joinMenu(this.items);
  }
}
