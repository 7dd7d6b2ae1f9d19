import { Component, inject } from '@angular/core';

import { PanelHeaderComponent } from '@client/ui-kit/aside/panel-header.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { CallRoom_Duotone, Plus } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

import { CallRoomsPanel } from '../call-rooms-panel';
import { CallRoomDialogs } from '../dialog/call-room-dialogs';
import { CallRoomFacade } from '../state/call-room.facade';
import { CallRoomListComponent } from './call-room-list.component';
import { CallRoomsSkeletonComponent } from './call-rooms-skeleton.component';

/** The call rooms of the org, at the right of the shell. */
@Component({
  selector: 'halvio-call-rooms-panel',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CallRoomListComponent,
    CallRoomsSkeletonComponent,
    LoadStateComponent,
    PanelHeaderComponent,
  ],
  templateUrl: './call-rooms-panel.component.html',
  styleUrl: './call-rooms-panel.component.scss',
  hostDirectives: [KeepFocusDirective],
})
export class CallRoomsPanelComponent {
  protected readonly store = inject(CallRoomFacade);
  protected readonly dialogs = inject(CallRoomDialogs);
  protected readonly panel = inject(CallRoomsPanel).panel;
  protected readonly icons = { CallRoom_Duotone, Plus };

  constructor() {
    void this.store.loadRooms();
  }
}
