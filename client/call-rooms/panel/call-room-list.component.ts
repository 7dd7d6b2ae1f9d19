import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { CurrentCall } from '@client/calls/current-call';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { MinuteClock } from '@client/core/dates/minute-clock';
import { Copies } from '@client/core/feedback/copies';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import {
  CallRoom_Duotone,
  Check_Small,
  Copy_Outline,
  Delete_Outline,
  Edit_Outline,
  Group_Fill,
  IconComponent,
  Lock_Fill,
  Overflow,
  Phone_Outline,
  Search,
  VideoCall_Outline,
  View_Outline,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { IsolateMenuStacksDirective } from '@client/ui-kit/menu/isolate-menu-stacks.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

import { CallRoomDialogs } from '../dialog/call-room-dialogs';
import { CallRoomFacade } from '../state/call-room.facade';
import { toRow, withWords } from './room-rows';

const TABS: readonly Tab[] = [
  { alias: 'All', label: 'All rooms' },
  { alias: 'Mine', label: 'Created by me' },
];

/** The rooms, with those first in which a call runs. */
@Component({
  selector: 'halvio-call-room-list',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkContextMenuTrigger,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    CollapseComponent,
    IconComponent,
    IdentityAvatarComponent,
    InputFieldDirective,
    IsolateMenuStacksDirective,
    ListItemComponent,
    LoadStateComponent,
    MatTooltip,
    MenuFocusDirective,
    NgTemplateOutlet,
    TabGroupComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './call-room-list.component.html',
  styleUrl: './call-room-list.component.scss',
})
export class CallRoomListComponent {
  protected readonly store = inject(CallRoomFacade);
  protected readonly dialogs = inject(CallRoomDialogs);
  protected readonly links = new Copies('Failed to copy link');
  private readonly users = inject(UsersFacade);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly now = inject(MinuteClock).now;
  protected readonly currentRoomId = inject(CurrentCall).callRoomId;

  protected readonly icons = {
    CallRoom_Duotone,
    Check_Small,
    Copy_Outline,
    Delete_Outline,
    Edit_Outline,
    Group_Fill,
    Lock_Fill,
    Overflow,
    Phone_Outline,
    Search,
    VideoCall_Outline,
    View_Outline,
  };
  protected readonly nobody = buildIdentityAvatar({});
  protected readonly avatars = this.users.identityAvatarMap;
  protected readonly tabs = TABS;

  protected readonly chosenTab = signal('All');
  protected readonly search = signal('');
  protected readonly openMenuRoomId = signal<string | undefined>(undefined);

  private readonly rows = computed(() => {
    const [attempted, avatars] = [this.users.attemptedUserIdsMap(), this.avatars()];
    const viewer = {
      userId: this.userId(),
      now: this.now().getTime(),
      showsVisitors: this.store.isVisitorsEnabled(),
      names: this.users.userNameMap(),
      hasFace: (id: string) => avatars.has(id) || !attempted.has(id),
    };
    return this.store.rooms().map((room) => toRow(room, viewer));
  });
  protected readonly showTabs = computed(
    () => this.store.canCreate() || this.rows().some(({ isMine }) => isMine),
  );
  protected readonly isOnMine = computed(() => this.showTabs() && this.chosenTab() === 'Mine');
  protected readonly listRows = computed(() =>
    withWords(this.rows(), this.search()).filter(({ isMine }) => isMine || !this.isOnMine()),
  );
  protected readonly liveRows = computed(() =>
    this.listRows().flatMap((row) => (row.live ? [{ ...row, live: row.live }] : [])),
  );
  /** The duration of the list's motion in seconds. Only calls that start or end move it, not a search. */
  protected readonly motion = linkedSignal<readonly unknown[], number>({
    source: () => [this.chosenTab(), this.search(), this.liveRows().length > 0],
    computation: (now, before) =>
      before && now.slice(0, 2).every((value, index) => value === before.source[index]) ? 0.3 : 0,
  });
}
