import { EventEmitter } from 'node:events';
import type { CDPSession, Dialog, Page } from 'playwright-core';

import type { Chromium, PageOwner } from './chromium';
import { refuseUse } from '../destroyed';
import type { Frame } from '../media/media-requests';
import type { IpcMain } from './ipc-main';
import { PreventableEvent } from '../preventable-event';
import type { KeyInput, PageMessage, PageQuestion, SentMessage } from './protocol';
import type { Session } from './session';

interface OpenDetails {
  readonly url: string;
  readonly frameName: string;
  readonly features: string;
}
type OpenAnswer =
  | { readonly action: 'deny' }
  | {
      readonly action: 'allow';
      readonly outlivesOpener?: boolean;
      readonly overrideBrowserWindowOptions?: object;
    };

interface NavigationEntry {
  readonly id: number;
  readonly url: string;
  readonly title: string;
}

/** Runs in the page, so it can't use anything from this file. */
async function copyImage({ x, y }: { readonly x: number; readonly y: number }): Promise<void> {
  const image = document.elementsFromPoint(x, y).find((element) => element instanceof HTMLImageElement);
  if (image) {
    const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
    canvas.getContext('2d')?.drawImage(image, 0, 0);
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': canvas.convertToBlob() })]);
  }
}

/** Runs in the page, so it can't use anything from this file. */
const zoomTo = (factor: number) => {
  document.documentElement.style.zoom = String(factor);
};

const readSize = (page: Page) => page.evaluate(() => ({ width: innerWidth, height: innerHeight }));

/** Makes the browser treat the page as used by a person, which any code run from outside does. */
const touch = (page: Page) => page.evaluate(() => undefined).catch(() => undefined);

/** A page of the browser, with the interface that the host knows. */
export class WebContents extends EventEmitter implements PageOwner {
  /**
   * What the spell checker finds at a right click. It is set by tests, because Chromium doesn't tell its own
   * findings.
   */
  misspelling = { misspelledWord: '', dictionarySuggestions: [] as readonly string[] };
  popupOptions: object = {};
  /** Whether the page slows down behind other windows. Here it never does. */
  isThrottled = true;
  popupsOutliveIt = false;

  private page: Page | undefined;
  private zoomLevel = 0;
  private devTools: CDPSession | undefined;
  private readonly opened: Promise<void>;
  private entries: readonly NavigationEntry[] = [];
  private activeIndex = 0;
  private unsent: SentMessage[] = [];
  private receive: ((messages: readonly SentMessage[]) => void) | undefined;
  private turn: Promise<unknown> = Promise.resolve();
  private answerOpen: (details: OpenDetails) => OpenAnswer = () => ({ action: 'allow' });

  readonly navigationHistory = {
    getAllEntries: () => this.entries.map(({ url, title }) => ({ url, title })),
    getActiveIndex: () => this.activeIndex,
    goToIndex: (index: number) => {
      const entryId = this.entries[index]?.id;
      if (entryId !== undefined) {
        void this.devTools?.send('Page.navigateToHistoryEntry', { entryId });
      }
    },
    clear: () => void this.devTools?.send('Page.resetNavigationHistory'),
  };

  constructor(
    private readonly chromium: Chromium,
    private readonly ipcMain: IpcMain,
    readonly session: Session,
    bridgeScript: string | undefined,
    popup?: Page,
  ) {
    super();
    if (popup) {
      chromium.adopt(popup, this);
    }
    this.opened = (popup ? Promise.resolve(popup) : chromium.newPage(this, bridgeScript)).then((page) =>
      this.follow(page),
    );
  }

  get mainFrame(): Frame {
    return { url: this.getURL(), parent: null };
  }

  getURL(): string {
    return this.page?.url() ?? '';
  }

  isDestroyed(): boolean {
    return this.page?.isClosed() ?? false;
  }

  async loadURL(url: string): Promise<void> {
    await this.opened;
    await this.page?.goto(url, { waitUntil: 'commit' });
  }

  reload(): void {
    void this.withPage(async (page) => {
      await touch(page);
      // Fails if the page asks to stay and isn't reloaded.
      await page.reload({ waitUntil: 'commit' }).catch(() => undefined);
    });
  }

  /**
   * Closes the page. In Electron a page can ask to stay even if nobody has used it, which browsers allow only
   * after a touch.
   */
  async close(): Promise<void> {
    await this.withPage(async (page) => {
      await touch(page);
      await page.close({ runBeforeUnload: true });
    });
  }

  /** Waits until the page exists. */
  async withPage<Result>(use: (page: Page, devTools: CDPSession) => Promise<Result>): Promise<Result | void> {
    await this.opened;
    if (this.page && this.devTools && !this.page.isClosed()) {
      return use(this.page, this.devTools);
    }
  }

  send(channel: string, ...values: unknown[]): void {
    this.unsent.push({ channel, values: structuredClone(values) });
    this.deliver();
  }

  setWindowOpenHandler(answer: (details: OpenDetails) => OpenAnswer): void {
    this.answerOpen = answer;
  }

  /** Does nothing: the browser has its own keys for its tools. */
  openDevTools = () => undefined;

  undo = () => this.edit('undo');
  redo = () => this.edit('redo');
  cut = () => this.edit('cut');
  copy = () => this.edit('copy');
  paste = () => this.edit('paste');
  selectAll = () => this.edit('selectAll');

  /** Replaces the word at the caret, which a right click has moved there. */
  replaceMisspelling(text: string): void {
    void this.withPage(async (page) => {
      await page.evaluate(() => {
        const selection = getSelection();
        selection?.modify('move', 'backward', 'word');
        selection?.modify('extend', 'forward', 'word');
      });
      await page.keyboard.insertText(text);
    });
  }

  getZoomLevel = () => this.zoomLevel;
  getZoomFactor = () => 1.2 ** this.zoomLevel;

  setZoomLevel(level: number): void {
    this.zoomLevel = level;
    void this.withPage((page) => page.evaluate(zoomTo, this.getZoomFactor()));
  }

  setBackgroundThrottling(isAllowed: boolean): void {
    this.isThrottled = isAllowed;
  }

  copyImageAt(x: number, y: number): void {
    void this.withPage(async (page) => {
      await page.context().grantPermissions(['clipboard-write']);
      await page.evaluate(copyImage, { x, y });
    });
  }

  getPageTitle = async () => (await this.withPage((page) => page.title())) ?? '';

  /** A small picture of the page as a `data:` address; empty if there is none. */
  async pictureOfPage(width: number): Promise<string> {
    const { width: pageWidth = 0, height = 0 } = (await this.withPage(readSize)) ?? {};
    const clip = { x: 0, y: 0, width: pageWidth, height, scale: width / pageWidth };
    const answer = await this.withPage((_page, devTools) =>
      devTools.send('Page.captureScreenshot', { format: 'jpeg', clip }),
    );
    return answer?.data ? `data:image/jpeg;base64,${answer.data}` : '';
  }

  /** `frame` is the sender, if that is a frame inside the page. */
  take(message: PageMessage, frame: Frame = this.mainFrame): Promise<unknown> {
    if (message.kind === 'media') {
      return this.session.media.allow(this, message.permission, frame);
    }
    if (message.kind === 'receive') {
      return new Promise((resolve) => {
        this.receive = resolve;
        this.deliver();
      });
    }
    // Messages are handled in their order, but a later one may be answered first.
    const taken = this.turn.then(() => this.handle(message));
    this.turn = taken.then(
      () => undefined,
      () => undefined,
    );
    return taken.then(({ answer }) => answer);
  }

  decide(question: PageQuestion): boolean {
    switch (question.kind) {
      case 'open': {
        const answer = this.answerOpen(question);
        this.popupOptions = (answer.action === 'allow' && answer.overrideBrowserWindowOptions) || {};
        this.popupsOutliveIt = answer.action === 'allow' && answer.outlivesOpener === true;
        return answer.action === 'allow';
      }
      case 'navigate': {
        const details = { url: question.url, isMainFrame: true, isSameDocument: false };
        this.emit('did-start-navigation', details);
        return this.emitPreventable('will-navigate', details);
      }
      case 'permission':
        return this.session.allows(this, question.name, this.getURL());
      case 'key':
        return this.emitPreventable('before-input-event', {}, question.input);
    }
  }

  private async handle(
    message: Exclude<PageMessage, { kind: 'receive' | 'media' }>,
  ): Promise<{ answer: unknown }> {
    if (this.isDestroyed()) {
      return { answer: undefined };
    }
    const event = { sender: this, senderFrame: this.mainFrame };
    switch (message.kind) {
      case 'document':
        this.unsent = [];
        this.receive = undefined;
        this.emit('did-navigate', {}, this.getURL());
        return { answer: undefined };
      case 'context-menu':
        this.emit('context-menu', {}, { x: message.x, y: message.y, ...this.misspelling });
        return { answer: undefined };
      case 'unused-key':
        this.emit('unused-key', message.input satisfies KeyInput);
        return { answer: undefined };
      case 'send':
        this.ipcMain.emit(message.channel, event, ...message.values);
        return { answer: undefined };
      case 'invoke':
        await this.readHistory();
        // The promise is wrapped in an object, so that the next message doesn't wait for it.
        return { answer: this.ipcMain.answer(message.channel, event, message.values) };
    }
  }

  private emitPreventable(name: string, details: object, ...values: unknown[]): boolean {
    const event = Object.assign(new PreventableEvent(), details);
    this.emit(name, event, ...values);
    return !event.defaultPrevented;
  }

  private deliver(): void {
    if (this.receive && this.unsent.length) {
      this.receive(this.unsent);
      this.receive = undefined;
      this.unsent = [];
    }
  }

  private async follow(page: Page): Promise<void> {
    this.page = page;
    page.on('load', () => {
      this.emit('did-finish-load');
      if (this.zoomLevel) {
        this.setZoomLevel(this.zoomLevel);
      }
    });
    page.on('dialog', (dialog) => void this.answerDialog(dialog));
    page.on('crash', () => this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }));
    page.on('close', () => {
      refuseUse(this, ['send', 'reload', 'setZoomLevel', 'navigationHistory', 'getURL']);
      this.emit('destroyed');
    });
    this.devTools = await page.context().newCDPSession(page);
  }

  /** Lets a page stay that asks to, unless the host prevents that. */
  private async answerDialog(dialog: Dialog): Promise<void> {
    const isLeaving = dialog.type() === 'beforeunload';
    if (isLeaving && !this.emitPreventable('will-prevent-unload', {})) {
      await dialog.accept();
    } else if (!isLeaving || this.chromium.isHeadless) {
      await dialog.dismiss();
      this.emit('stays');
    }
    // Otherwise the browser itself shows the question to the person who uses the app.
  }

  private async readHistory(): Promise<void> {
    const history = await this.devTools?.send('Page.getNavigationHistory');
    this.entries = history?.entries ?? [];
    this.activeIndex = history?.currentIndex ?? 0;
  }

  private edit(command: string): void {
    void this.withPage((_page, devTools) =>
      devTools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }),
    );
  }
}
