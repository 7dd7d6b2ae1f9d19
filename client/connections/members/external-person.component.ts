import { Component, computed, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ExternalOrgUser } from '@client/core/records/connection-records';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

/** Somebody of the invited org: face, name and, where it isn't the name, e-mail address. */
@Component({
  selector: 'halvio-external-person',
  imports: [AvatarComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    <vyn-avatar
      alt=""
      [size]="isSmall() ? 'small' : 'large'"
      [src]="user().photoUrl"
      [srcVersion]="user().photoVersion"
      [name]="shownName()"
      [color]="user().avatarColor"
      [loadingUser]="false"
    />
    <div class="texts">
      <span class="name" matTooltip vynTooltipIfClipped [tooltip]="shownName()">{{ shownName() }}</span>
      @if (!isSmall() && user().email !== shownName()) {
        <span class="email" matTooltip vynTooltipIfClipped [tooltip]="user().email ?? ''">{{
          user().email
        }}</span>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      gap: 12px;
      align-items: center;
      min-width: 0;
    }

    .texts {
      display: grid;
      flex: 1;
      min-width: 0;

      > span {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
    }

    .name {
      font: var(--type-strong);
    }

    .email {
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }
  `,
})
export class ExternalPersonComponent {
  readonly user = input.required<ExternalOrgUser>();
  /** The full name, or else the address, by default. */
  readonly name = input<string>();
  readonly isSmall = input(false);

  protected readonly shownName = computed(
    () => this.name() ?? (this.user().fullName || (this.user().email ?? '')),
  );
}
