import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';

import type { Chromium } from './windows/chromium';
import type { CommandLine } from './command-line';
import type { Desk } from './desk';
import { InstanceLock } from './instance-lock';
import { PreventableEvent } from './preventable-event';

/** Electron's `app`. It starts and ends with the same events in the same order. */
export class App extends EventEmitter {
  readonly isPackaged = process.env['HALVIO_PACKAGED'] === '1';
  private readonly manifest: { readonly name: string; readonly version: string };
  private readonly lock: InstanceLock;
  private readonly becomesReady = Promise.withResolvers<void>();
  private ready = false;
  private isQuitting = false;
  private relaunchArguments: readonly string[] | undefined;
  private farewell: Promise<void> = Promise.resolve();

  constructor(
    private readonly commandLine: CommandLine,
    private readonly desk: Desk,
    private readonly chromium: Chromium,
    /** Ends the process. */
    private readonly end: (code: number) => void,
  ) {
    super();
    this.manifest = JSON.parse(readFileSync(join(commandLine.folder, 'package.json'), 'utf8'));
    this.lock = new InstanceLock(this.getPath('userData'));
    desk.on('page-created', (page) => this.emit('web-contents-created', {}, page));
    desk.on('all-windows-closed', () => this.onAllWindowsClosed());
    desk.on('window-kept', () => (this.isQuitting = false));
  }

  get name(): string {
    return this.manifest.name;
  }

  getName = () => this.name;
  getVersion = () => this.manifest.version;
  getAppPath = () => this.commandLine.folder;
  isReady = () => this.ready;
  getGPUFeatureStatus = () => ({});
  setAsDefaultProtocolClient = () => false;
  setAppUserModelId = () => undefined;
  setDesktopName = (name: string) => void (process.env['CHROME_DESKTOP'] = name);

  getPath(name: string): string {
    const ownFolder = this.commandLine.switchValue('user-data-dir');
    const userData = ownFolder ?? join(homedir(), '.config', `${this.name}-stand-in`);
    // With a data folder of its own, the app must not touch anything outside of it.
    const home = ownFolder ?? homedir();
    return { userData, logs: join(userData, 'logs'), home, temp: tmpdir() }[name] ?? userData;
  }

  disableHardwareAcceleration(): void {
    this.chromium.arguments.push('--disable-gpu');
  }

  requestSingleInstanceLock(): boolean {
    const isFirst = this.lock.acquire(async (values) => {
      await this.becomesReady.promise;
      this.emit('second-instance', {}, values, process.cwd());
    });
    if (!isFirst) {
      this.farewell = this.lock.tellOwner(this.commandLine.values);
    }
    return isFirst;
  }

  /** A badge without a number exists only on macOS, and Windows has no badges at all. */
  setBadgeCount(count?: number): boolean {
    const isKnown = process.platform === 'darwin' || (process.platform === 'linux' && count !== undefined);
    if (isKnown) {
      this.desk.badge = count ?? 'dot';
    }
    return isKnown;
  }

  /** Runs after the host's code has been loaded. */
  async start(): Promise<void> {
    const port = this.commandLine.switchValue('remote-debugging-port');
    if (port) {
      this.chromium.arguments.push(`--remote-debugging-port=${port}`);
    }
    if (!this.isQuitting) {
      await this.chromium.start(this.getPath('userData'));
      this.desk.displays = [{ workArea: await this.chromium.workArea() }];
      this.ready = true;
      this.emit('ready', {});
      this.becomesReady.resolve();
    }
  }

  relaunch({ args = this.commandLine.values.slice(1) } = {}): void {
    this.relaunchArguments = args;
  }

  /** Closes all windows and then ends the app. If one of them stays open, the app keeps running. */
  quit(): void {
    if (this.isQuitting) {
      return;
    }
    const event = new PreventableEvent();
    this.emit('before-quit', event);
    this.isQuitting = !event.defaultPrevented;
    if (!this.isQuitting) {
      return;
    }
    if (this.desk.windows.size === 0) {
      this.onAllWindowsClosed();
    } else {
      [...this.desk.windows].forEach((window) => window.close());
    }
  }

  async exit(code = 0): Promise<void> {
    this.emit('quit', {}, code);
    await this.farewell;
    await this.chromium.stop();
    this.lock.release();
    if (this.relaunchArguments) {
      const values = [__filename, ...this.relaunchArguments];
      spawn(this.commandLine.values[0] ?? '', values, { detached: true, stdio: 'ignore' }).unref();
    }
    this.end(code);
  }

  private onAllWindowsClosed(): void {
    if (!this.isQuitting) {
      if (!this.emit('window-all-closed')) {
        this.quit();
      }
      return;
    }
    const event = new PreventableEvent();
    this.emit('will-quit', event);
    this.isQuitting = !event.defaultPrevented;
    if (this.isQuitting) {
      void this.exit();
    }
  }
}
