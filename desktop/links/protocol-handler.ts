import { execFile } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';

import type { ElectronLogger } from '../host/electron-logger';
import { environment, rendererAppPort } from '../host/environment';
import type { Runtime } from '../host/runtime';
import type { Snap } from '../power/snap';
import type { DeepLinkQueue } from './deep-link-queue';
import { desktopEntry } from './desktop-entry';
import { isDeepLink } from './is-deep-link';

const { appProtocol } = environment;

/** Registers the app for its links, and receives them in all ways in which systems deliver them. */
export class ProtocolHandler {
  constructor(
    private readonly electron: Runtime<'app'>,
    private readonly logger: ElectronLogger,
    private readonly snap: Snap,
    private readonly links: DeepLinkQueue,
  ) {}

  /**
   * Windows and Linux start a second process with the link. macOS sends an event, possibly before the app is
   * ready.
   */
  listenForLinks(onSecondStart: () => void): void {
    const { app } = this.electron;
    app.on('second-instance', (_event, commandLine) => {
      this.logger.debug('second-instance argv: ', commandLine);
      onSecondStart();
      const link = commandLine.find(isDeepLink);
      if (link) {
        this.links.handleDeepLinkUrl(link);
      }
    });
    app.on('open-url', (event, url) => {
      event.preventDefault();
      this.logger.info('open-url url: ', url);
      this.links.handleDeepLinkUrl(url);
    });
  }

  /** Registers the app for its links, and also handles the link that it was started with. */
  initHalvioProtocolHandler(): void {
    this.logger.debug('Initializing Halvio protocol handler');
    this.logger.debug('protocol: ', appProtocol);
    this.logger.debug('isPackaged: ', this.electron.app.isPackaged);
    void this.registerProtocol();
    const link = process.argv.find(isDeepLink);
    if (link) {
      this.logger.info('Deep link present at startup');
      this.links.handleDeepLinkUrl(link);
    }
  }

  private async registerProtocol(): Promise<void> {
    if (this.snap.isSnapEnvironment()) {
      this.logger.info(
        `${appProtocol} protocol provided by snap desktop entry; skipping runtime registration`,
      );
      return;
    }
    try {
      if (!(await this.register())) {
        throw new Error('The system refused it.');
      }
      this.logger.info(`${appProtocol} protocol registered`);
    } catch (error) {
      this.logger.error(`${appProtocol} protocol registration failed`, error);
    }
  }

  private async register(): Promise<boolean> {
    const { app } = this.electron;
    if (app.isPackaged) {
      return app.setAsDefaultProtocolClient(appProtocol);
    }
    if (process.platform !== 'linux') {
      return app.setAsDefaultProtocolClient(appProtocol, process.execPath, [app.getAppPath()]);
    }
    await this.writeDesktopEntry();
    return true;
  }

  /**
   * Tells a Linux desktop about the app's links when it runs from its sources, where no installer does that.
   */
  private async writeDesktopEntry(): Promise<void> {
    const { app } = this.electron;
    const folder = join(app.getPath('home'), '.local/share/applications');
    const file = `${appProtocol}-development.desktop`;
    const scheme = `x-scheme-handler/${appProtocol}`;
    mkdirSync(folder, { recursive: true });
    const entry = desktopEntry(process.execPath, app.getAppPath(), scheme, rendererAppPort);
    writeFileSync(join(folder, file), entry);
    await this.runTool('xdg-mime', 'default', file, scheme);
    await this.runTool('update-desktop-database', folder);
  }

  private async runTool(name: string, ...values: readonly string[]): Promise<void> {
    try {
      await promisify(execFile)(name, values);
    } catch (error) {
      this.logger.error(`${name} failed`, error);
    }
  }
}
