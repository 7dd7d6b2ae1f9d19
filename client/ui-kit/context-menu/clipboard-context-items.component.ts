import { CdkMenuItem } from '@angular/cdk/menu';
import { Component, computed, inject, viewChildren } from '@angular/core';

import { DesktopCommands } from '@client/core/desktop-bridge/desktop-commands';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { KeyboardShortcutUtils } from '@client/core/utils/keyboard-shortcut-utils';
import type { MenuAction } from '@common/menu/app-menu';

import { ListItemComponent } from '../list-item/list-item.component';
import { joinMenu } from '../menu/join-menu';

const GROUPS: readonly (readonly MenuAction[])[] = [
  ['undo', 'redo'],
  ['cut', 'copy', 'paste'],
  ['select-all'],
];

/** The desktop app's edit commands, within a menu. They are those of its "Edit" menu. */
@Component({
  selector: 'halvio-clipboard-context-items',
  imports: [CdkMenuItem, ListItemComponent],
  template: `
    @for (group of groups(); track $index) {
      @if (!$first) {
        <hr />
      }
      @for (entry of group; track entry.action) {
        <li cdkMenuItem (cdkMenuItemTriggered)="entry.run()">
          <span class="with-keys">
            {{ entry.label }} <kbd>{{ entry.keys }}</kbd>
          </span>
        </li>
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ClipboardContextItemsComponent {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly commands = inject(DesktopCommands);
  private readonly items = viewChildren(CdkMenuItem);

  protected readonly groups = computed(() => {
    const entries = this.desktop.menuItems().flatMap(({ submenu }) => submenu);
    const isMac = this.desktop.isMacElectronApp();
    return GROUPS.map((actions) =>
      actions.map((action) => {
        const entry = entries.find((candidate) => candidate.action === action);
        return {
          action,
          label: entry?.label,
          keys: KeyboardShortcutUtils.formatKeyboardShortcut(entry?.accelerator, isMac),
          run: () => this.commands.handleMenuAction(action),
        };
      }),
    );
  });

  constructor() {
    joinMenu(this.items);
  }
}
