import { CdkMenu, CdkMenuTrigger } from '@angular/cdk/menu';
import { ConnectedPosition } from '@angular/cdk/overlay';
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Headset_Fill, IconComponent } from '@client/ui-kit/icons';

import { CurrentCallMenuComponent } from '../controls/current-call-menu.component';
import { CurrentCall } from '../current-call';

const BELOW: ConnectedPosition[] = [
  { originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top', offsetY: 4 },
];
const AT_THE_LEFT: ConnectedPosition[] = [
  { originX: 'start', originY: 'bottom', overlayX: 'end', overlayY: 'bottom', offsetX: -5 },
];

/** What can be done about the running call from elsewhere on the page. */
@Component({
  selector: 'halvio-call-options',
  imports: [ButtonComponent, CdkMenu, CdkMenuTrigger, CurrentCallMenuComponent, IconComponent, MatTooltip],
  template: `
    <button
      class="vyn-button vyn-tertiary running-call"
      matTooltip="Call Options"
      [matTooltipPosition]="opensDown() ? 'above' : 'left'"
      [contentIsIcon]="!participantCount()"
      [cdkMenuTriggerFor]="options"
      [cdkMenuPosition]="positions()"
    >
      <vyn-icon [class.small-icon]="!opensDown()" [icon]="icons.Headset_Fill" />
      <span class="visually-hidden">Call Options</span>{{ participantCount() || '' }}
    </button>
    <ng-template #options>
      <menu cdkMenu class="vyn-menu" aria-label="Call Options" animate.enter="menu-enter">
        @if (call(); as call) {
          <halvio-current-call-menu
            [isCameraOff]="call.isCameraOff()"
            [isAudioOnly]="call.isAudioOnly()"
            [isMicOff]="call.isMicrophoneMuted()"
            [isPoppedOut]="call.isPoppedOut()"
            (toggleCamera)="call.toggleCamera()"
            (toggleMic)="call.toggleMicrophone()"
            (toggleDock)="call.isPoppedOut() ? call.dockCall() : call.popOut()"
            (leaveCall)="leaveCall()"
          />
        }
      </menu>
    </ng-template>
  `,
  styles: `
    .vyn-menu {
      width: 290px;
    }
  `,
  styleUrl: './running-call.scss',
})
export class CallOptionsComponent {
  readonly participantCount = input(0);
  readonly opensDown = input(false, { transform: booleanAttribute });

  private readonly currentCall = inject(CurrentCall);
  protected readonly call = this.currentCall.facade;
  protected readonly icons = { Headset_Fill };
  protected readonly positions = computed(() => (this.opensDown() ? BELOW : AT_THE_LEFT));

  protected leaveCall(): void {
    void this.currentCall.leaveCall();
  }
}
