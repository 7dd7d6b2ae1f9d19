import { CdkVirtualScrollViewport, ScrollingModule } from '@angular/cdk/scrolling';
import { Component, afterRenderEffect, computed, input, output, signal, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { OrgUser } from '@client/orgs/users/org-user';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import {
  Invitee,
  MicrophoneDisabled_Fill,
  Microphone_Fill,
  Pin_Fill,
  Pin_Outline,
  UserAdd_Outline,
  UserRemove_Outline,
} from '@client/ui-kit/icons';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { CallParticipant } from '../port/call-port';
import { CallPerson, ParticipantRow, participantRows, searchRows } from './participant-rows';

const ROW_HEIGHT = 36;
const MOST_HEIGHT = 400;
const MOST_COMPACT_HEIGHT = 200;

/** The people in the call, with what one can do about each. */
@Component({
  selector: 'halvio-call-participants-menu',
  imports: [
    AvatarComponent,
    ButtonComponent,
    ButtonNameDirective,
    IconComponent,
    InputFieldDirective,
    MatTooltip,
    ScrollingModule,
    TooltipIfClippedDirective,
  ],
  templateUrl: './call-participants-menu.component.html',
  styleUrl: './call-participants-menu.component.scss',
})
export class CallParticipantsMenuComponent {
  readonly users = input.required<readonly OrgUser[]>();
  readonly participants = input.required<readonly CallParticipant[]>();
  readonly useCompactMenu = input(false);
  readonly canInvite = input(false);
  readonly canMute = input(true);
  readonly canRemoveVisitors = input(false);

  /** Emits the user's id. */
  readonly muteUser = output<string>();
  /** Emits the session's id. */
  readonly pinUser = output<string>();
  readonly unpinUser = output<string>();
  readonly addPeople = output();
  readonly removeVisitor = output<CallPerson>();

  protected readonly icons = {
    Invitee,
    MicrophoneDisabled_Fill,
    Microphone_Fill,
    Pin_Fill,
    Pin_Outline,
    UserAdd_Outline,
    UserRemove_Outline,
  };
  protected readonly rowHeight = ROW_HEIGHT;
  protected readonly trackById = (_: number, { id }: ParticipantRow) => id;

  protected readonly search = signal('');
  protected readonly rows = computed(() => participantRows(this.users(), this.participants()));
  protected readonly found = computed(() => searchRows(this.rows(), this.search()));
  protected readonly height = computed(() =>
    Math.min(this.found().length * ROW_HEIGHT, this.useCompactMenu() ? MOST_COMPACT_HEIGHT : MOST_HEIGHT),
  );

  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  constructor() {
    afterRenderEffect(() => {
      this.height();
      this.viewport()?.checkViewportSize();
    });
  }

  protected togglePin({ isPinned, callSessionId }: ParticipantRow): void {
    (isPinned ? this.unpinUser : this.pinUser).emit(callSessionId);
  }
}
