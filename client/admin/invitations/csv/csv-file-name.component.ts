import { Component, input, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FileTypes_Excel, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

/** The file that the people come from, which can be replaced by another one. */
@Component({
  selector: 'halvio-csv-file-name',
  imports: [ButtonComponent, IconComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    <vyn-icon [icon]="icons.FileTypes_Excel" />
    <span matTooltip vynTooltipIfClipped [tooltip]="name()">{{ name() }}</span>
    <button class="vyn-button vyn-secondary small-button" [disabled]="disabled()" (click)="reupload.emit()">
      Reupload
    </button>
  `,
  styles: `
    :host {
      display: flex;
      gap: 8px;
      align-items: center;
      margin-bottom: 12px;
    }

    span {
      min-width: 0;
      overflow: hidden;
      font: var(--type-strong);
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    vyn-icon,
    button {
      flex: none;
    }
  `,
})
export class CsvFileNameComponent {
  readonly name = input.required<string>();
  readonly disabled = input(false);
  readonly reupload = output();

  protected readonly icons = { FileTypes_Excel };
}
