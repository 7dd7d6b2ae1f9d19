import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, Signal, input, output, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Icon, Overflow } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { IsolateMenuStacksDirective } from '@client/ui-kit/menu/isolate-menu-stacks.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';

/** Something that can be done with the file of a row. */
export interface FileCommand {
  readonly name: string;
  readonly icon: Icon;
  readonly isDisabled?: boolean;
  readonly isDangerous?: boolean;
  readonly run: () => unknown;
}

/**
 * A file or folder in a side panel: a button that opens it, and its menu. The icon comes in as `rowIcon`, lines below
 * the name as `rowLine`, and all else stands at the end.
 */
@Component({
  selector: 'halvio-file-row',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkContextMenuTrigger,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    IsolateMenuStacksDirective,
    ListItemComponent,
    MatTooltip,
    MenuFocusDirective,
    TooltipIfClippedDirective,
  ],
  templateUrl: './file-row.component.html',
  styleUrl: './file-row.component.scss',
})
export class FileRowComponent {
  readonly name = input.required<string>();
  /** The name of the button that opens it, for screen readers, and what else they tell of it. */
  readonly label = input.required<string>();
  readonly description = input<string>();
  /** The commands of the menu, in groups. A signal, since only an open menu needs them. */
  readonly commands = input.required<Signal<readonly (readonly FileCommand[])[]>>();
  readonly canOpen = input(true);
  readonly opened = output();

  protected readonly icons = { Overflow };
  protected readonly isMenuOpen = signal(false);

  protected open(): void {
    if (this.canOpen()) {
      this.opened.emit();
    }
  }
}
