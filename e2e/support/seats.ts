import { Browser, BrowserContext, BrowserContextOptions, Page } from '@playwright/test';

const USUAL_SIZE = { width: 1280, height: 720 };

/**
 * The browser contexts of a worker, which its tests take over from each other, emptied. In a page that has shown the
 * client before, it starts in half the time: the scripts are compiled there.
 */
export class Seats {
  private readonly free = new Map<string, Page[]>();
  /** Contexts that still hold something which can't be taken back. */
  private readonly used = new WeakSet<BrowserContext>();

  constructor(private readonly browser: Browser) {}

  /** An empty page that has a context to itself. Contexts that were made with different options aren't mixed. */
  async take(options: BrowserContextOptions): Promise<Page> {
    const known = this.free.get(JSON.stringify(options))?.pop();
    if (known) {
      return known;
    }
    const context = await this.browser.newContext(options);
    const page = await context.newPage();
    this.noteCalls(context, context, 'addInitScript', 'exposeFunction', 'newCDPSession', 'routeWebSocket');
    this.noteCalls(context, page, 'addInitScript', 'addLocatorHandler', 'exposeFunction', 'routeWebSocket');
    this.noteCalls(context, context.clock, 'install', 'setFixedTime', 'setSystemTime');
    return page;
  }

  async giveBack(page: Page, options: BrowserContextOptions, origins: readonly string[]): Promise<void> {
    const context = page.context();
    if (page.isClosed() || this.used.has(context)) {
      return context.close();
    }
    await Promise.all(context.pages().map((other) => other !== page && other.close()));
    await this.empty(page, options, origins);
    const key = JSON.stringify(options);
    this.free.set(key, [...(this.free.get(key) ?? []), page]);
  }

  private async empty(
    page: Page,
    { permissions, viewport }: BrowserContextOptions,
    origins: readonly string[],
  ) {
    const context = page.context();
    page.removeAllListeners('dialog');
    await Promise.all([
      page.unrouteAll({ behavior: 'ignoreErrors' }),
      context.unrouteAll({ behavior: 'ignoreErrors' }),
      context.setOffline(false),
      context.clearCookies(),
      context.clearPermissions().then(() => permissions && context.grantPermissions(permissions)),
      page.emulateMedia({
        media: null,
        colorScheme: null,
        reducedMotion: null,
        forcedColors: null,
        contrast: null,
      }),
      page.setViewportSize(viewport ?? USUAL_SIZE),
    ]);
    await page.route('**/*', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
    for (const origin of origins) {
      await page.goto(origin);
      await page.evaluate(() => {
        localStorage.clear();
        sessionStorage.clear();
      });
    }
    await page.unrouteAll();
  }

  private noteCalls<T extends object>(context: BrowserContext, target: T, ...names: (keyof T)[]) {
    for (const name of names) {
      const call = target[name] as (...values: unknown[]) => unknown;
      target[name] = ((...values: unknown[]) => {
        this.used.add(context);
        return call.apply(target, values);
      }) as T[typeof name];
    }
  }
}
