import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { UsersFacade } from '@client/orgs/users/users.facade';
import { HelpCenter_Fill, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

/** The current name of whom an entry is about, with the name that they had then if that was another. */
@Component({
  selector: 'halvio-recorded-name',
  imports: [IconComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    <span class="now">
      <span class="name" matTooltip vynTooltipIfClipped [tooltip]="name()">{{ name() }}</span>
      @if (hasChanged()) {
        <vyn-icon
          role="img"
          class="x-small-icon"
          aria-label="This user's name has changed since this audit entry was recorded"
          matTooltip="This user's name has changed since this audit entry was recorded"
          [icon]="icons.HelpCenter_Fill"
        />
      }
    </span>
    @if (hasChanged()) {
      <span class="name then">{{ entry().name }}</span>
    }
  `,
  styles: `
    :host {
      display: grid;
      min-width: 0;
    }

    .now {
      display: flex;
      gap: 4px;
      align-items: center;
      min-width: 0;
      font: var(--type-strong);
    }

    .name {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .then,
    vyn-icon {
      color: var(--color-text-secondary);
    }

    .then {
      font: var(--type-second-line);
    }

    vyn-icon {
      flex: none;
    }
  `,
})
export class RecordedNameComponent {
  readonly entry = input.required<{ readonly userId: string; readonly name: string }>();

  private readonly users = inject(UsersFacade).usersMap;
  protected readonly icons = { HelpCenter_Fill };
  protected readonly name = computed(() => {
    const user = this.users().get(this.entry().userId);
    return user?.fullName || user?.email || this.entry().name;
  });
  protected readonly hasChanged = computed(() => this.name() !== this.entry().name);
}
