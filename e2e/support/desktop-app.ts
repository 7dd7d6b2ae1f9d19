import { Browser, Page, chromium, expect } from '@playwright/test';
import { ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { APP_FOLDER, STAND_IN } from '../../desktop/build';
import type { RemoteControl } from '../../desktop/stand-in/remote-control';
import { findChromium } from '../../tools/find-chromium.mjs';

export type Desktop = ReturnType<RemoteControl['state']>;

export interface StartOptions {
  /** By default the small one, which starts in a quarter of the time. */
  readonly browser?: 'chromium' | 'chromium-headless-shell';
  readonly packedFolder?: string;
  /** The system that the app should simulate. */
  readonly platform?: NodeJS.Platform;
}

const playing = (platform: NodeJS.Platform) =>
  `data:text/javascript,Object.defineProperty(process,'platform',{value:'${platform}'})`;

/** The real desktop host in its own process, with its pages and the desktop around them. */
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
      // The browser writes the file while it may be read: a line break follows the whole port.
      const writtenPort = () => (existsSync(portFile) ? readFileSync(portFile, 'utf8') : '');
      await expect.poll(writtenPort).toMatch(/^\d+\n/);
      const [debugPort] = writtenPort().split('\n');
      const browser = await chromium.connectOverCDP(`http://127.0.0.1:${debugPort}`);
      const [context] = browser.contexts();
      // Without a listener Playwright would answer the page's dialogs itself.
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

  /** Starts the app once more while it runs. The second process ends by itself. */
  async startAgain(port: number, ...values: string[]): Promise<void> {
    const host = launch(port, this.dataFolder, values);
    await new Promise((resolve) => host.once('exit', resolve));
  }

  pages(): Page[] {
    return this.browser.contexts().flatMap((context) => context.pages());
  }

  desktop = async (): Promise<Desktop> => (await this.order('state')) as Desktop;

  /** Waits until the app opens an address in the browser, and gives that address. */
  async addressOpenedOutside(): Promise<string> {
    await expect.poll(async () => (await this.desktop()).openedOutside).not.toHaveLength(0);
    return (await this.desktop()).openedOutside.at(-1) ?? '';
  }

  /** Does something outside of the pages, as a person would. */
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

  /** Quits the app as a person does. A page that asks before it closes can keep it open. */
  quit = () => this.endBy(() => void this.order('quit'));

  /** The page may close before the keys are released. */
  quitByKeys = () => this.endBy(() => void this.page.keyboard.press('Control+q').catch(() => undefined));

  /** Ends the app in any state. */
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
  { browser = 'chromium-headless-shell', packedFolder, platform = process.platform }: StartOptions = {},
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
        HALVIO_BROWSER: findChromium(browser) ?? findChromium(),
        // A separate folder, so that the app doesn't register itself for links of the person who runs the
        // tests.
        XDG_CONFIG_HOME: dataFolder,
        ...(packedFolder && { HALVIO_PACKAGED: '1' }),
      },
      stdio: ['ignore', output, output, 'ipc'],
    },
  );
  // The app continues when nobody reads its console any more.
  host.stdout?.destroy();
  host.stderr?.destroy();
  return host;
}
