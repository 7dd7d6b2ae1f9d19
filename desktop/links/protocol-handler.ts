import { app } from 'electron';
import { execFile } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';

import { ElectronLogger } from '../host/electron-logger';
import { environment, rendererAppPort } from '../host/environment';
import { isSnapEnvironment } from '../power/snap';
import { handleDeepLinkUrl } from './deep-link-queue';
import { desktopEntry } from './desktop-entry';

const { appProtocol } = environment;

export const isDeepLink = (argument: string): boolean => argument.startsWith(`${appProtocol}://`);

/** Windows and Linux start a second process with the link; macOS hands it over, maybe before all is ready. */
export function listenForLinks(onSecondStart: () => void): void {
  app.on('second-instance', (_event, commandLine) => {
    ElectronLogger.debug('second-instance argv: ', commandLine);
    onSecondStart();
    const link = commandLine.find(isDeepLink);
    if (link) {
      handleDeepLinkUrl(link);
    }
  });
  app.on('open-url', (event, url) => {
    event.preventDefault();
    ElectronLogger.info('open-url url: ', url);
    handleDeepLinkUrl(url);
  });
}

/** Makes the app the system's handler of its links and takes the one that it was started with. */
export function initHalvioProtocolHandler(): void {
  ElectronLogger.debug('Initializing Halvio protocol handler');
  ElectronLogger.debug('protocol: ', appProtocol);
  ElectronLogger.debug('isPackaged: ', app.isPackaged);
  void registerProtocol();
  const link = process.argv.find(isDeepLink);
  if (link) {
    ElectronLogger.info('Deep link present at startup');
    handleDeepLinkUrl(link);
  }
}

async function registerProtocol(): Promise<void> {
  if (isSnapEnvironment()) {
    ElectronLogger.info(
      `${appProtocol} protocol provided by snap desktop entry; skipping runtime registration`,
    );
    return;
  }
  try {
    if (!(await register())) {
      throw new Error('The system refused it.');
    }
    ElectronLogger.info(`${appProtocol} protocol registered`);
  } catch (error) {
    ElectronLogger.error(`${appProtocol} protocol registration failed`, error);
  }
}

async function register(): Promise<boolean> {
  if (app.isPackaged) {
    return app.setAsDefaultProtocolClient(appProtocol);
  }
  if (process.platform !== 'linux') {
    return app.setAsDefaultProtocolClient(appProtocol, process.execPath, [app.getAppPath()]);
  }
  await writeDesktopEntry();
  return true;
}

/** A run from the sources has no installer that tells a Linux desktop about its links. */
async function writeDesktopEntry(): Promise<void> {
  const folder = join(app.getPath('home'), '.local/share/applications');
  const file = `${appProtocol}-development.desktop`;
  const scheme = `x-scheme-handler/${appProtocol}`;
  mkdirSync(folder, { recursive: true });
  const entry = desktopEntry(process.execPath, app.getAppPath(), scheme, rendererAppPort);
  writeFileSync(join(folder, file), entry);
  await runTool('xdg-mime', 'default', file, scheme);
  await runTool('update-desktop-database', folder);
}

async function runTool(name: string, ...values: readonly string[]): Promise<void> {
  try {
    await promisify(execFile)(name, values);
  } catch (error) {
    ElectronLogger.error(`${name} failed`, error);
  }
}
