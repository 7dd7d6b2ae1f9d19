import { Browser, Page, chromium, expect } from '@playwright/test';
import { ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { APP_FOLDER, STAND_IN } from '../../desktop/build';
import type { RemoteControl } from '../../desktop/stand-in/remote-control';
import { findChromium } from '../../tools/find-chromium.mjs';

export type Desktop = ReturnType<RemoteControl['state']>;

export interface StartOptions {
  readonly packedFolder?: string;
  /** The system that the app shall believe to run on. */
  readonly platform?: NodeJS.Platform;
}

const playing = (platform: NodeJS.Platform) =>
  `data:text/javascript,Object.defineProperty(process,'platform',{value:'${platform}'})`;

/** The real host in a process of its own, with its pages to click in and the desktop around them. */
export class DesktopApp {
  private lastOrder = 0;

  private constructor(
    private readonly process: ChildProcess,
    private readonly browser: Browser,
    readonly page: Page,
    private readonly dataFolder: string,
  ) {}

  static newDataFolder = () => mkdtempSync(join(tmpdir(), 'halvio-desktop-'));

  static async start(
    port: number,
    dataFolder: string,
    { link = '', ...options }: StartOptions & { readonly link?: string } = {},
  ): Promise<DesktopApp> {
    const portFile = join(dataFolder, 'DevToolsActivePort');
    rmSync(portFile, { force: true });
    const host = launch(port, dataFolder, ['--remote-debugging-port=0', link], options);
    try {
      await expect(() => readFileSync(portFile, 'utf8')).toPass();
      const [debugPort] = readFileSync(portFile, 'utf8').split('\n');
      const browser = await chromium.connectOverCDP(`http://127.0.0.1:${debugPort}`);
      const [context] = browser.contexts();
      // Without a listener here this end would answer what the app asks.
      context?.on('dialog', () => undefined);
      const page = context?.pages()[0];
      if (!page) {
        throw new Error('The app has no window.');
      }
      await page.waitForFunction(() => 'DesktopBridge' in window);
      return new DesktopApp(host, browser, page, dataFolder);
    } catch (error) {
      host.disconnect();
      throw error;
    }
  }

  get logFile(): string {
    return join(this.dataFolder, 'logs', 'main.log');
  }

  /** A second start while the first still runs: it ends by itself. */
  async startAgain(port: number, ...values: string[]): Promise<void> {
    const host = launch(port, this.dataFolder, values);
    await new Promise((resolve) => host.once('exit', resolve));
  }

  pages(): Page[] {
    return this.browser.contexts().flatMap((context) => context.pages());
  }

  desktop = async (): Promise<Desktop> => (await this.order('state')) as Desktop;

  /** Waits for the address that the app opens in the browser. */
  async addressOpenedOutside(): Promise<string> {
    await expect.poll(async () => (await this.desktop()).openedOutside).not.toHaveLength(0);
    return (await this.desktop()).openedOutside.at(-1) ?? '';
  }

  /** Does something outside the pages. */
  async order<Name extends keyof RemoteControl>(
    name: Name,
    ...values: Parameters<RemoteControl[Name]>
  ): Promise<unknown> {
    const id = ++this.lastOrder;
    return new Promise((resolve) => {
      const listen = (answer: { id: number; result: unknown }) => {
        if (answer.id === id) {
          this.process.off('message', listen);
          resolve(answer.result);
        }
      };
      this.process.on('message', listen);
      this.process.send({ id, name, values });
    });
  }

  hasEnded = () => this.process.exitCode !== null || this.process.signalCode !== null;

  /** As a person does it: a page that asks before it closes keeps the app open. */
  quit = () => this.endBy(() => void this.order('quit'));

  /** The page may be gone before the keys are up again. */
  quitByKeys = () => this.endBy(() => void this.page.keyboard.press('Control+q').catch(() => undefined));

  /** Ends the app whatever state a test has left it in. */
  end = () => this.endBy(() => this.process.disconnect());

  private async endBy(act: () => void): Promise<void> {
    if (!this.hasEnded()) {
      const ended = new Promise((resolve) => this.process.once('exit', resolve));
      act();
      await ended;
    }
  }
}

function launch(
  port: number,
  dataFolder: string,
  values: readonly string[],
  { packedFolder, platform = process.platform }: StartOptions = {},
) {
  const output = process.env['DEBUG_DESKTOP'] ? 'inherit' : 'pipe';
  const host = spawn(
    process.execPath,
    [
      '--import',
      playing(platform),
      STAND_IN,
      '--no-sandbox',
      packedFolder ?? APP_FOLDER,
      `--user-data-dir=${dataFolder}`,
      ...values,
    ],
    {
      env: {
        ...process.env,
        DEV_PORT: String(port),
        HALVIO_HEADLESS: '1',
        HALVIO_BROWSER: findChromium(),
        // Whoever runs the tests keeps the programs that open their links.
        XDG_CONFIG_HOME: dataFolder,
        ...(packedFolder && { HALVIO_PACKAGED: '1' }),
      },
      stdio: ['ignore', output, output, 'ipc'],
    },
  );
  // The app outlives whoever reads its console.
  host.stdout?.destroy();
  host.stderr?.destroy();
  return host;
}
