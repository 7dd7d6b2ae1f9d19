import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { Server, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { BrowserContext, Page, chromium } from 'playwright-core';

import { findChromium } from '../../../tools/find-chromium.mjs';
import type { Area } from '../desk';
import type { Frame } from '../media/media-requests';
import type { PageMessage, PageQuestion } from './protocol';

interface ScreenWithEdges extends Screen {
  readonly availLeft?: number;
  readonly availTop?: number;
}

/** Handles the messages and questions of one page. */
export interface PageOwner {
  readonly mainFrame: Frame;
  take(message: PageMessage, frame?: Frame): Promise<unknown>;
  decide(question: PageQuestion): boolean;
}

const SYSTEMS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'Macintosh; Intel Mac OS X 10_15_7',
  win32: 'Windows NT 10.0; Win64; x64',
};
/** The client recognizes the desktop app by this name. */
const USER_AGENT = `Mozilla/5.0 (${SYSTEMS[process.platform] ?? 'X11; Linux x86_64'}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/148.0.0.0 Electron/45.0.0 Safari/537.36`;

/** The browser, whose pages are the windows of the host. */
export class Chromium {
  readonly arguments: string[] = [];
  /** Without a display the browser runs invisibly. */
  readonly isHeadless =
    process.env['HALVIO_HEADLESS'] === '1' ||
    (process.platform === 'linux' && !process.env['DISPLAY'] && !process.env['WAYLAND_DISPLAY']);

  private readonly binding = `host${randomUUID().replaceAll('-', '')}`;
  private readonly owners = new Map<Page, PromiseWithResolvers<PageOwner>>();
  private readonly documents = new Map<string, PromiseWithResolvers<PageOwner>>();
  private questions: Server | undefined;
  private running: BrowserContext | undefined;
  private hasBridge = false;
  private firstPage: Page | undefined;

  get context(): BrowserContext {
    if (!this.running) {
      throw new Error('The app is not ready yet.');
    }
    return this.running;
  }

  async start(userDataFolder: string): Promise<void> {
    this.questions = await this.answerQuestions();
    this.running = await chromium.launchPersistentContext(userDataFolder, {
      // Set by tests that simulate another system, on which the browser couldn't be found.
      executablePath: process.env['HALVIO_BROWSER'] ?? findChromium(),
      headless: this.isHeadless,
      viewport: null,
      userAgent: USER_AGENT,
      // Pages send their questions to another port than their own, which their policy would forbid.
      bypassCSP: true,
      // The host decides who may use them.
      permissions: ['notifications', 'camera', 'microphone'],
      // The host handles signals itself, to end in its own order.
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      args: [
        // Opens a window without tabs, address bar and warnings. Only the first page can get one.
        ...(this.isHeadless ? [] : ['--app=data:,', '--test-type']),
        '--allow-file-access-from-files',
        '--disable-features=LocalNetworkAccessChecks',
        '--auto-accept-this-tab-capture',
        ...(this.isHeadless ? ['--use-fake-device-for-media-stream'] : []),
        ...this.arguments,
      ],
    });
    [this.firstPage] = this.running.pages();
    await this.running.exposeBinding(this.binding, async ({ page, frame }, message: PageMessage) => {
      const owner = await this.ownerOf(page).promise;
      if (frame !== page.mainFrame()) {
        if (message.kind !== 'media') {
          throw new Error('Frames have no bridge.');
        }
        return owner.take(message, { url: frame.url(), parent: owner.mainFrame });
      }
      if (message.kind === 'document') {
        this.document(message.id).resolve(owner);
      }
      return owner.take(message);
    });
  }

  /** The area of the screen for windows. Without a display it has a common size. */
  async workArea(): Promise<Area> {
    return this.isHeadless || !this.firstPage
      ? { x: 0, y: 0, width: 1920, height: 1080 }
      : this.firstPage.evaluate(() => {
          const { availLeft = 0, availTop = 0, availWidth, availHeight } = screen as ScreenWithEdges;
          return { x: availLeft, y: availTop, width: availWidth, height: availHeight };
        });
  }

  /** Opens a page for a new window, or takes the one that the browser has started with. */
  async newPage(owner: PageOwner, bridgeScript?: string): Promise<Page> {
    if (bridgeScript && !this.hasBridge) {
      this.hasBridge = true;
      await this.context.addInitScript({ content: this.bridgeFor(bridgeScript) });
    }
    const first = this.firstPage;
    this.firstPage = undefined;
    const page = first ?? (await this.context.newPage());
    this.adopt(page, owner);
    return page;
  }

  adopt(page: Page, owner: PageOwner): void {
    this.ownerOf(page).resolve(owner);
    page.once('close', () => this.owners.delete(page));
  }

  async stop(): Promise<void> {
    await this.running?.close();
    this.questions?.close();
  }

  /**
   * Wraps the bridge script with the code that connects it to the host. Both see only what they are given,
   * and the page sees only what the bridge exposes.
   */
  private bridgeFor(scriptPath: string): string {
    const { port } = this.questions?.address() as AddressInfo;
    const settings = [this.binding, `http://127.0.0.1:${port}`].map((value) => JSON.stringify(value));
    const runtime = readFileSync(join(__dirname, 'page.js'), 'utf8');
    return `if (location.protocol !== 'chrome:') (() => {
      ${runtime}
      if (self !== top) {
        standIn.connectFrame(${settings[0]});
        return;
      }
      const electron = standIn.connect(${settings.join()});
      ((require, process) => { ${readFileSync(scriptPath, 'utf8')} })(
        () => electron, { platform: ${JSON.stringify(process.platform)} });
    })();`;
  }

  /** Answers questions for which a page has to wait. Only a synchronous request makes it do so. */
  private async answerQuestions(): Promise<Server> {
    const server = createServer(async (request, response) => {
      const chunks = await request.toArray();
      const question = JSON.parse(Buffer.concat(chunks).toString()) as PageQuestion;
      const owner = await this.document(request.url?.slice(1) ?? '').promise;
      response.setHeader('Access-Control-Allow-Origin', '*');
      response.end(owner.decide(question) ? 'yes' : 'no');
    });
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    return server;
  }

  private readonly ownerOf = (page: Page) => waiting(this.owners, page);
  private readonly document = (id: string) => waiting(this.documents, id);
}

/**
 * The entry for a key. The question and the answer may come in any order, so the first of them creates it.
 */
function waiting<Key, Value>(
  entries: Map<Key, PromiseWithResolvers<Value>>,
  key: Key,
): PromiseWithResolvers<Value> {
  const entry = entries.get(key) ?? Promise.withResolvers<Value>();
  entries.set(key, entry);
  return entry;
}
