import type { MenuItemConstructorOptions } from 'electron';

import { AppMenuEntry, appMenu, withoutSearch } from '@common/menu/app-menu';

import type { ElectronLogger } from '../host/electron-logger';
import type { LogLevels } from '../host/log-levels';
import type { Runtime } from '../host/runtime';
import type { MenuCommands } from './menu-commands';

/** The menu bar of macOS. On other systems the client draws the same menus in its title bar. */
export class ApplicationMenu {
  private isSearchEnabled = false;

  constructor(
    private readonly electron: Runtime<'Menu'>,
    private readonly logger: ElectronLogger,
    private readonly commands: MenuCommands,
    logLevels: LogLevels,
  ) {
    logLevels.follow(() => this.initApplicationMenu());
  }

  initApplicationMenu(): void {
    const { Menu } = this.electron;
    // Without `null` Electron would create a default menu, which is invisible here but has keys that close
    // and reload windows.
    Menu.setApplicationMenu(process.platform === 'darwin' ? Menu.buildFromTemplate(this.template()) : null);
  }

  setSearchEnabled(isEnabled: boolean): void {
    this.logger.debug('Setting search enabled:', isEnabled);
    this.isSearchEnabled = isEnabled;
    this.initApplicationMenu();
  }

  private template(): MenuItemConstructorOptions[] {
    return appMenu(process.platform).map(({ label, submenu }) => ({
      label,
      submenu: (this.isSearchEnabled ? submenu : withoutSearch(submenu)).map((entry) => this.toItem(entry)),
    }));
  }

  private toItem(entry: AppMenuEntry): MenuItemConstructorOptions {
    const { label, accelerator, type, value, submenu } = entry;
    return {
      ...(label && { label }),
      ...(accelerator && { accelerator }),
      ...(type && { type }),
      ...(type === 'radio' && { checked: value === this.logger.getLogLevel() }),
      ...(submenu && { submenu: submenu.map((child) => this.toItem(child)) }),
      ...(entry.action && { click: () => this.commands.run(entry) }),
    };
  }
}
