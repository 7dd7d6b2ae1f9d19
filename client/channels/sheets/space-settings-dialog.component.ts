import { Component, computed, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { SpaceDetailsComponent } from '@client/chat/space-details/space-details.component';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { SpaceMembersComponent } from '../members/space-members.component';
import { SpaceSettingsComponent } from '../permissions/space-settings.component';
import { SettingsPage, SettingsSheetComponent } from './settings-sheet.component';

const PAGES: readonly SettingsPage[] = [
  { alias: 'details', label: 'Details', component: SpaceDetailsComponent, isForm: true },
  { alias: 'settings', label: 'Settings', component: SpaceSettingsComponent, isForm: true },
  { alias: 'members', label: 'Members', component: SpaceMembersComponent },
];

export interface SpaceSettingsDialogData {
  readonly spaceId: string;
}

/** The settings of one space. They stay with it when the person goes to another space meanwhile. */
@Component({
  selector: 'halvio-space-settings-dialog',
  imports: [SettingsSheetComponent, SpaceIconComponent],
  template: `
    <ng-template #icon><halvio-space-icon [space]="space()" /></ng-template>
    <halvio-settings-sheet [name]="space()?.name" [icon]="icon" [pages]="pages" [subject]="subject()" />
  `,
  styles: ':host { display: contents }',
})
export class SpaceSettingsDialogComponent {
  private readonly spaceId = inject<SpaceSettingsDialogData>(MAT_DIALOG_DATA).spaceId;
  private readonly spaces = inject(HalvioFacade).spaceMap;

  protected readonly pages = PAGES;
  protected readonly space = computed(() => this.spaces().get(this.spaceId));
  protected readonly subject = computed(() => {
    const space = this.space();
    return space && { space };
  });

  constructor() {
    inject(HalvioDataState).registerSpaceDialog(this.spaceId, inject<MatDialogRef<unknown>>(MatDialogRef));
    // A toast reports a failure.
    inject(UsersFacade)
      .loadAllUsers()
      .catch(() => undefined);
  }
}
