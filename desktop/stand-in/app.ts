import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';

import type { BrowserWindow } from './browser-window';
import { Area, Chromium } from './chromium';
import { InstanceLock } from './instance-lock';
import { PreventableEvent } from './preventable-event';
import { defaultSession } from './session';

// The host finds its folder and its own arguments where Electron leaves them.
process.argv.splice(1, 1);
if (process.platform !== 'win32') {
  process.execPath = join(__dirname, 'electron');
}

/** The application object, and what the windows share. */
class App extends EventEmitter {
  readonly isPackaged = process.env['HALVIO_PACKAGED'] === '1';
  readonly chromium = new Chromium();
  readonly windows = new Set<BrowserWindow>();
  focusedWindow: BrowserWindow | undefined;
  badge: number | 'dot' = 0;
  displays: readonly { readonly workArea: Area }[] = [];

  private readonly folder = process.argv.slice(1).find((value) => !value.startsWith('-')) ?? '';
  private readonly manifest = JSON.parse(readFileSync(join(this.folder, 'package.json'), 'utf8')) as {
    readonly name: string;
    readonly version: string;
  };
  private readonly lock = new InstanceLock(this.getPath('userData'));
  private ready = false;
  private isQuitting = false;
  private relaunchArguments: readonly string[] | undefined;
  private farewell: Promise<void> = Promise.resolve();

  get name(): string {
    return this.manifest.name;
  }

  getName = () => this.name;
  getVersion = () => this.manifest.version;
  getAppPath = () => this.folder;
  isReady = () => this.ready;
  getGPUFeatureStatus = () => ({});
  setAsDefaultProtocolClient = () => false;
  setAppUserModelId = () => undefined;

  getPath(name: string): string {
    const userData = this.switchValue('user-data-dir') ?? join(homedir(), '.config', `${this.name}-stand-in`);
    // A folder of its own is all that such a run touches.
    const home = this.switchValue('user-data-dir') ?? homedir();
    return { userData, logs: join(userData, 'logs'), home, temp: tmpdir() }[name] ?? userData;
  }

  disableHardwareAcceleration(): void {
    this.chromium.arguments.push('--disable-gpu');
  }

  requestSingleInstanceLock(): boolean {
    const isFirst = this.lock.acquire((commandLine) =>
      this.emit('second-instance', {}, commandLine, process.cwd()),
    );
    if (!isFirst) {
      this.farewell = this.lock.tellOwner(process.argv);
    }
    return isFirst;
  }

  /** Only macOS has a badge without a number, and Windows has none at all. */
  setBadgeCount(count?: number): boolean {
    const isKnown = process.platform === 'darwin' || (process.platform === 'linux' && count !== undefined);
    if (isKnown) {
      this.badge = count ?? 'dot';
    }
    return isKnown;
  }

  displayAt({ x, y, width, height }: Area): { readonly workArea: Area } {
    const [middleX, middleY] = [x + width / 2, y + height / 2];
    const distance = ({ workArea }: { readonly workArea: Area }) =>
      Math.hypot(middleX - (workArea.x + workArea.width / 2), middleY - (workArea.y + workArea.height / 2));
    return (
      this.displays.toSorted((a, b) => distance(a) - distance(b))[0] ?? { workArea: { x, y, width, height } }
    );
  }

  /** After the host's code has run for the first time. */
  async start(): Promise<void> {
    for (const signal of ['SIGINT', 'SIGTERM'] as const) {
      process.on(signal, () => this.quit());
    }
    const port = this.switchValue('remote-debugging-port');
    if (port) {
      this.chromium.arguments.push(`--remote-debugging-port=${port}`);
    }
    if (!this.isQuitting) {
      await this.chromium.start(this.getPath('userData'));
      defaultSession.context = this.chromium.context;
      this.displays = [{ workArea: await this.chromium.workArea() }];
      this.ready = true;
      this.emit('ready', {});
    }
  }

  relaunch({ args = process.argv.slice(1) } = {}): void {
    this.relaunchArguments = args;
  }

  quit(): void {
    const event = new PreventableEvent();
    this.emit('before-quit', event);
    if (event.defaultPrevented) {
      return;
    }
    this.isQuitting = true;
    this.isQuitting = [...this.windows].every((window) => window.close());
    if (this.isQuitting) {
      this.emit('will-quit', new PreventableEvent());
      this.emit('quit', {}, 0);
      void this.exit();
    }
  }

  lastWindowClosed(): void {
    if (!this.isQuitting && !this.emit('window-all-closed')) {
      this.quit();
    }
  }

  async exit(code = 0): Promise<void> {
    await this.farewell;
    await this.chromium.stop();
    this.lock.release();
    if (this.relaunchArguments) {
      const values = [__filename, ...this.relaunchArguments];
      spawn(process.argv[0] ?? '', values, { detached: true, stdio: 'ignore' }).unref();
    }
    process.exit(code);
  }

  private switchValue(name: string): string | undefined {
    const prefix = `--${name}=`;
    return process.argv.find((argument) => argument.startsWith(prefix))?.slice(prefix.length);
  }
}

export const app = new App();
