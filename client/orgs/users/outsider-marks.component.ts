/*
 * Draws up to two small icons for one user, each with a tooltip and a label of the same words. The
 * two flags of the record are tested independently, so a user may carry both marks, one or none.
 * The host has no box of its own, so the icons are laid out directly in the row of the surrounding
 * element.
 */
import { Component, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ExternalConnection_Fill } from '@client/ui-kit/icons/generated/ExternalConnection_Fill';
import { Guest_Fill } from '@client/ui-kit/icons/generated/Guest_Fill';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { User } from '@common/protocol/people-records';

/** The marks behind the name of somebody from outside the org. */
@Component({
  selector: 'halvio-outsider-marks',
  imports: [IconComponent, MatTooltip],
  template: `
    @if (user().isConnectedUser) {
      <vyn-icon
        role="img"
        class="icon-highlight"
        aria-label="Connected User"
        matTooltip="Connected User"
        [icon]="icons.ExternalConnection_Fill"
      />
    }
    @if (user().isGuestUser) {
      <vyn-icon
        role="img"
        class="icon-info"
        aria-label="Guest User"
        matTooltip="Guest User"
        [icon]="icons.Guest_Fill"
      />
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    vyn-icon {
      --vyn-icon-size: 16px;

      flex: none;
    }
  `,
})
export class OutsiderMarksComponent {
  readonly user = input.required<User>();

  /**
   * A template reaches only members of its class, so the imported icons are kept in one.
   */
  protected readonly icons = { ExternalConnection_Fill, Guest_Fill };
}
