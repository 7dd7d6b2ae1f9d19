import { Component, input, output } from '@angular/core';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Close_Medium } from '@client/ui-kit/icons';

import { ShownEnclosure } from './composer-enclosures';

/** What goes out with the text, in a row above the tools. */
@Component({
  selector: 'halvio-enclosures',
  imports: [ButtonComponent, ButtonNameDirective, LoadedComponentComponent],
  template: `
    @for (enclosure of enclosures(); track enclosure.id) {
      <div role="listitem">
        <vyn-loaded-component [inputs]="enclosure.inputs" [load]="enclosure.load" />
        <button
          class="vyn-button vyn-secondary small-button"
          [icon]="icons.Close_Medium"
          [vynName]="'Remove ' + enclosure.name"
          (click)="removed.emit(enclosure.id)"
        ></button>
      </div>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      max-height: 114px;
      padding: 10px 14px 8px;
      overflow-y: auto;
    }

    [role='listitem'] {
      position: relative;
      min-width: 0;
      max-width: 100%;
      min-height: 64px;
    }

    button {
      --vyn-icon-size: 12px;

      position: absolute;
      top: -8px;
      right: -8px;
      border-radius: 50%;
    }

    // Touch screens can't hover: there the button is always visible.
    @media (hover: hover) {
      [role='listitem']:not(:hover, :focus-within) button {
        opacity: 0;
      }
    }
  `,
  host: { role: 'list', 'aria-label': 'Attached' },
})
export class EnclosuresComponent {
  readonly enclosures = input.required<readonly ShownEnclosure[]>();
  readonly removed = output<string>();

  protected readonly icons = { Close_Medium };
}
