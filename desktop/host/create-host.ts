import type * as Electron from 'electron';
import type { MainLogger } from 'electron-log';

import { PageCalls } from '../bridge/page-calls';
import { RendererMethods } from '../bridge/renderer-methods';
import { ClipboardReader } from '../clipboard/clipboard-reader';
import { DeepLinkQueue } from '../links/deep-link-queue';
import { ProtocolHandler } from '../links/protocol-handler';
import { Permissions } from '../media/permissions';
import { ScreenShare } from '../media/screen-share';
import { ApplicationMenu } from '../menu/application-menu';
import { DeveloperCommands } from '../menu/developer-commands';
import { MenuCommands } from '../menu/menu-commands';
import { Shortcuts } from '../menu/shortcuts';
import { Notifications } from '../notifications/notifications';
import { PowerBlocker } from '../power/power-blocker';
import { PowerEvents } from '../power/power-events';
import { Snap } from '../power/snap';
import { AppTray } from '../tray/app-tray';
import { DynamicUpdater } from '../updates/dynamic-updater';
import { ClientPage } from '../windows/client-page';
import { ExternalLinks } from '../windows/external-links';
import { MainWindow } from '../windows/main-window';
import { MainWindowOpener } from '../windows/main-window-opener';
import { PageGuard } from '../windows/page-guard';
import { WindowUtils } from '../windows/window-utils';
import { App } from './app';
import { AppExit } from './app-exit';
import { ElectronLogger } from './electron-logger';
import { HalvioStore } from './halvio-store';
import { LogLevels } from './log-levels';

/** Creates a host. Each part gets its collaborators here and never looks for them itself. */
export function createHost(electron: typeof Electron, log: MainLogger): { app: App; logger: ElectronLogger } {
  const logger = new ElectronLogger(electron, log);
  const store = new HalvioStore(electron, logger);
  const mainWindow = new MainWindow(logger);
  const logLevels = new LogLevels(logger, store, mainWindow);
  const updater = new DynamicUpdater(
    electron,
    logger,
    mainWindow,
    async () => (await import('electron-updater')).autoUpdater,
  );
  const exit = new AppExit(electron, logger, mainWindow, updater);

  const client = new ClientPage(electron);
  const placements = new WindowUtils(electron, store);
  const opener = new MainWindowOpener(electron, logger, mainWindow, placements, client, exit);
  const guard = new PageGuard(logger, client, new ExternalLinks(electron, logger), placements);

  const menuCommands = new MenuCommands(electron, logger, logLevels, mainWindow);
  const menu = new ApplicationMenu(electron, logger, menuCommands, logLevels);
  const developer = new DeveloperCommands(electron, logger, logLevels, mainWindow, exit);
  const shortcuts = new Shortcuts(electron, mainWindow, menuCommands, developer);

  const snap = new Snap(electron, logger);
  const links = new DeepLinkQueue(logger, mainWindow);
  const tray = new AppTray(electron, logger, mainWindow);
  const screenShare = new ScreenShare(electron, logger, mainWindow, client);
  const rendererMethods = new RendererMethods(electron, {
    calls: new PageCalls(electron, logger, client),
    clipboard: new ClipboardReader(electron, logger),
    exit,
    links,
    logger,
    logLevels,
    mainWindow,
    menu,
    notifications: new Notifications(electron, logger, mainWindow, snap),
    powerBlocker: new PowerBlocker(electron),
    screenShare,
    snap,
    tray,
  });

  const app = new App(electron, {
    exit,
    guard,
    links,
    logger,
    mainWindow,
    menu,
    opener,
    permissions: new Permissions(electron, logger, client, screenShare),
    power: new PowerEvents(electron, logger, mainWindow),
    protocol: new ProtocolHandler(electron, logger, snap, links),
    rendererMethods,
    screenShare,
    shortcuts,
    snap,
    store,
    tray,
    updater,
  });
  return { app, logger };
}
