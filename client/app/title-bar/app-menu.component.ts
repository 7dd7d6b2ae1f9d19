import { CdkMenu, CdkMenuItem, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, inject, input, output } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { KeyboardShortcutUtils } from '@client/core/utils/keyboard-shortcut-utils';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { MenuAimDirective } from '@client/ui-kit/menu/menu-aim.directive';
import { SubmenuTriggerDirective } from '@client/ui-kit/menu/submenu-trigger.directive';
import type { AppMenuEntry } from '@common/menu/app-menu';

/** One opened menu of the title bar. */
@Component({
  selector: 'halvio-app-menu',
  imports: [
    CdkMenu,
    CdkMenuItem,
    CdkMenuItemRadio,
    CdkMenuTrigger,
    ListItemComponent,
    MenuAimDirective,
    SubmenuTriggerDirective,
  ],
  template: `
    <menu cdkMenu vynMenuAim class="vyn-menu" [attr.aria-label]="label()">
      @for (entry of entries(); track $index) {
        @if (entry.type === 'separator') {
          <hr />
        } @else if (entry.submenu) {
          <li cdkMenuItem [cdkMenuTriggerFor]="choices">{{ entry.label }}</li>
          <ng-template #choices>
            <menu cdkMenu class="vyn-menu" [attr.aria-label]="entry.label">
              @for (choice of entry.submenu; track choice.label) {
                <li
                  cdkMenuItemRadio
                  [cdkMenuItemChecked]="choice.value === logLevel()"
                  (cdkMenuItemTriggered)="choose.emit(choice)"
                >
                  {{ choice.label }}
                </li>
              }
            </menu>
          </ng-template>
        } @else {
          <li cdkMenuItem (cdkMenuItemTriggered)="choose.emit(entry)">
            <span class="with-keys">
              {{ entry.label }}
              @if (entry.accelerator) {
                <kbd>{{ keysOf(entry) }}</kbd>
              }
            </span>
          </li>
        }
      }
    </menu>
  `,
})
export class AppMenuComponent {
  readonly label = input.required<string>();
  readonly entries = input.required<readonly AppMenuEntry[]>();
  readonly choose = output<AppMenuEntry>();

  protected readonly logLevel = inject(ElectronServiceBus).logLevel;

  /** macOS has its own menu bar, so keys are always written as on other systems. */
  protected keysOf({ accelerator }: AppMenuEntry): string {
    return KeyboardShortcutUtils.formatKeyboardShortcut(accelerator, false);
  }
}
