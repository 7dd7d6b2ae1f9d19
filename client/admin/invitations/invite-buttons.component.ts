import { Component, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { importAgain } from '@client/core/utils/async/import-again';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { Send_Fill } from '@client/ui-kit/icons';
import { Permission } from '@common/protocol/permission';

import type { TeammateInviteData } from './teammate-invite-dialog.component';

const loadDialog = () =>
  importAgain(() => import('./teammate-invite-dialog.component')).then(
    (m) => m.TeammateInviteDialogComponent,
  );

/** The buttons that bring new people into the org, for those who may. */
@Component({
  selector: 'halvio-invite-buttons',
  imports: [ButtonComponent],
  template: `
    @if (canInviteMembers()) {
      @if (hasGuests()) {
        <button class="vyn-button vyn-muted" (click)="invite('Send guest invites', true)">
          Invite guests
        </button>
      }
      <button class="vyn-button vyn-primary" (click)="invite('Send invites')">Add teammates</button>
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 8px;
    }
  `,
})
export class InviteButtonsComponent {
  private readonly dialogs = inject(LoadedDialogs);
  protected readonly canInviteMembers = inject(AuthFacade).hasPermission(Permission.InviteTeamMember);
  protected readonly hasGuests = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableGuestUsers);

  protected invite(primaryButton: string, isGuestInvite = false): void {
    const data: TeammateInviteData = { primaryButton, primaryButtonIcon: Send_Fill, isGuestInvite };
    void this.dialogs.ask(loadDialog, { data });
  }
}
