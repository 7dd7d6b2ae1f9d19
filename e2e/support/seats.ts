import {
  Browser,
  BrowserContext,
  BrowserContextOptions,
  CDPSession,
  Disposable,
  Locator,
  Page,
} from '@playwright/test';

const USUAL_SIZE = { width: 1280, height: 720 };

export interface SeatOptions extends BrowserContextOptions {
  /** Where the clock of the pages stands still. */
  readonly today?: Date;
  /** By how many milliseconds short timers and each frame come late, as on a busy machine. */
  readonly pageDelay?: number;
  /** How many milliseconds pass between the focusing of an element and its key. */
  readonly keyGap?: number;
}

/** Runs in the page. */
function slowDown(delay: number) {
  const [later, draw] = [window.setTimeout.bind(window), requestAnimationFrame.bind(window)];
  window.setTimeout = ((run: () => void, ms = 0, ...values: []) =>
    later(run, ms < delay ? ms + delay : ms, ...values)) as typeof setTimeout;
  // The browser would take these numbers for those of its own frames, and cancel one that a test waits for.
  const cancelled = new Set<number>();
  window.requestAnimationFrame = (run) => {
    const id = later(() => draw((time) => cancelled.has(id) || run(time)), delay);
    return id;
  };
  window.cancelAnimationFrame = (id) => cancelled.add(id);
}

const unroute = (page: Page) =>
  Promise.all([page, page.context()].map((one) => one.unrouteAll({ behavior: 'ignoreErrors' })));

/** Holds for all pages of the worker. */
function separateKeys(page: Page, gap: number) {
  const locators = Object.getPrototypeOf(page.locator('body')) as Locator;
  const goTo = async (place: Locator, options?: { timeout?: number }) => {
    await place.focus(options);
    await place.page().waitForTimeout(gap);
    return place.page().keyboard;
  };
  locators.press = async function (key, options) {
    await (await goTo(this, options)).press(key, options);
  };
  locators.pressSequentially = async function (text, options) {
    await (await goTo(this, options)).type(text, options);
  };
}

/**
 * The browser contexts of a worker, which its tests take over from each other, emptied. In a page that has shown the
 * client before, it starts in half the time: the scripts are compiled there.
 */
export class Seats {
  private readonly free = new Map<string, Page[]>();
  private readonly taken = new Set<Page>();
  /** What takes back, at the end of a test, a change that would outlast its document. */
  private readonly undo = new Map<BrowserContext, (() => Promise<unknown>)[]>();
  /** Contexts that still hold something which can't be taken back. */
  private readonly used = new WeakSet<BrowserContext>();

  constructor(
    private readonly browser: Browser,
    /** Takes from a page whatever the test has left there. */
    private readonly clear: (page: Page) => Promise<void>,
  ) {}

  /** An empty page that has a context to itself. Contexts that were made with different options aren't mixed. */
  async take(options: SeatOptions): Promise<Page> {
    const page = this.free.get(JSON.stringify(options))?.pop() ?? (await this.open(options));
    this.taken.add(page);
    return page;
  }

  /** Call this before their service ends: what the pages ask for last would fail in the handlers of a test. */
  async endRoutes(): Promise<void> {
    await Promise.all([...this.taken].filter((page) => !page.isClosed()).map(unroute));
  }

  private async open(options: SeatOptions): Promise<Page> {
    const { today, pageDelay, keyGap, ...contextOptions } = options;
    const context = await this.browser.newContext(contextOptions);
    // The browser reports each line with its whole stack, which takes a twelfth of the client's start.
    await context.addInitScript(() => (console.debug = () => undefined));
    if (pageDelay) {
      await context.addInitScript(slowDown, pageDelay);
    }
    const page = await context.newPage();
    if (keyGap) {
      separateKeys(page, keyGap);
    }
    if (today) {
      await context.clock.setFixedTime(today);
    }
    this.watch(context, context, 'addInitScript', 'exposeFunction', 'newCDPSession', 'routeWebSocket');
    this.watch(context, page, 'addInitScript', 'addLocatorHandler', 'exposeFunction', 'routeWebSocket');
    this.watch(context, context.clock, 'install', 'setFixedTime', 'setSystemTime');
    return page;
  }

  async giveBack(page: Page, options: SeatOptions): Promise<void> {
    this.taken.delete(page);
    const context = page.context();
    if (page.isClosed() || this.used.has(context)) {
      return context.close();
    }
    await Promise.all(context.pages().map((other) => other !== page && other.close()));
    await this.reset(page, options);
    await this.clear(page);
    const key = JSON.stringify(options);
    this.free.set(key, [...(this.free.get(key) ?? []), page]);
  }

  private async reset(page: Page, { permissions, reducedMotion, viewport }: SeatOptions) {
    const context = page.context();
    const undo = this.undo.get(context) ?? [];
    this.undo.delete(context);
    page.removeAllListeners('dialog');
    await Promise.all([
      // The test can have done it itself.
      ...undo.map((end) => end().catch(() => undefined)),
      unroute(page),
      context.setOffline(false),
      context.clearCookies(),
      context.clearPermissions().then(() => permissions && context.grantPermissions(permissions)),
      page.emulateMedia({
        media: null,
        colorScheme: null,
        reducedMotion: reducedMotion ?? null,
        forcedColors: null,
        contrast: null,
      }),
      page.setViewportSize(viewport ?? USUAL_SIZE),
    ]);
  }

  /** Notes calls whose effect lasts, and how to end it where that is possible. */
  private watch<T extends object>(context: BrowserContext, target: T, ...names: (keyof T)[]) {
    for (const name of names) {
      const call = target[name] as (...values: unknown[]) => Promise<Partial<Disposable & CDPSession> | void>;
      target[name] = (async (...values: unknown[]) => {
        const made = await call.apply(target, values);
        const end = made?.dispose ?? made?.detach;
        if (end) {
          this.undo.set(context, [...(this.undo.get(context) ?? []), () => end.call(made)]);
        } else {
          this.used.add(context);
        }
        return made;
      }) as T[typeof name];
    }
  }
}
