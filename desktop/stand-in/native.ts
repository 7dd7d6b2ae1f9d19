import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';
import { join } from 'node:path';

import { app } from './app';

/** What a person would see outside the windows. */
export const shown = {
  tray: undefined as Tray | undefined,
  menu: undefined as Menu | undefined,
  notifications: [] as Notification[],
  openedOutside: [] as string[],
  shortcuts: new Map<string, () => void>(),
  sleepBlockers: new Map<number, string>(),
  /** Where the next save dialog is answered to; without it the dialog is dismissed. */
  saveTo: undefined as string | undefined,
};

class NativeImage {
  constructor(
    readonly source: string,
    private readonly found: boolean,
  ) {}

  isEmpty = () => !this.found;
  resize = () => this;
  setTemplateImage = () => undefined;
}

export const nativeImage = {
  createFromPath: (path: string) => new NativeImage(path, existsSync(path)),
  createFromDataURL: (url: string) => new NativeImage(url, url.startsWith('data:image/')),
  createEmpty: () => new NativeImage('', false),
};

interface MenuEntry {
  readonly label?: string;
  readonly type?: string;
  readonly checked?: boolean;
  readonly accelerator?: string;
  readonly click?: () => void;
  readonly submenu?: readonly MenuEntry[];
}

export class Menu {
  static buildFromTemplate = (entries: readonly MenuEntry[]) => new Menu(entries);
  static setApplicationMenu(menu: Menu | undefined): void {
    shown.menu = menu;
  }

  constructor(readonly entries: readonly MenuEntry[]) {}

  /** Chooses an entry by the labels on the way to it. */
  choose(...labels: readonly string[]): void {
    let entries: readonly MenuEntry[] | undefined = this.entries;
    let entry: MenuEntry | undefined;
    for (const label of labels) {
      entry = entries?.find((candidate) => candidate.label === label);
      entries = entry?.submenu;
    }
    entry?.click?.();
  }
}

export class Tray extends EventEmitter {
  toolTip = '';
  menu: Menu | undefined;
  private destroyed = false;

  constructor(public image: NativeImage) {
    super();
    shown.tray = this;
  }

  setImage(image: NativeImage): void {
    this.image = image;
  }

  setToolTip(text: string): void {
    this.toolTip = text;
  }

  setContextMenu(menu: Menu): void {
    this.menu = menu;
  }

  isDestroyed = () => this.destroyed;

  destroy(): void {
    this.destroyed = true;
    shown.tray = undefined;
  }
}

interface NotificationOptions {
  readonly title: string;
  readonly body: string;
  readonly icon?: NativeImage;
}

export class Notification extends EventEmitter {
  constructor(readonly options: NotificationOptions) {
    super();
  }

  show(): void {
    shown.notifications.push(this);
    if (!app.chromium.isHeadless) {
      void this.showInBrowser();
    }
  }

  /** The browser's notifications are those of the system. */
  private async showInBrowser(): Promise<void> {
    const { title, body, icon } = this.options;
    const event = await app.chromium.context
      .pages()[0]
      ?.evaluate(
        ([title, options]) =>
          new Promise<'click' | 'close'>((resolve) => {
            const notification = new window.Notification(title, options);
            notification.onclick = () => resolve('click');
            notification.onclose = () => resolve('close');
          }),
        [title, { body, silent: true, ...(icon && { icon: icon.source }) }] as const,
      )
      // With the page go its notifications.
      .catch(() => undefined);
    if (event) {
      this.emit(event, {});
    }
  }

  close(): void {
    shown.notifications = shown.notifications.filter((other) => other !== this);
    this.emit('close', {});
  }
}

export const globalShortcut = {
  register: (accelerator: string, run: () => void) => !!shown.shortcuts.set(accelerator, run),
  isRegistered: (accelerator: string) => shown.shortcuts.has(accelerator),
  unregisterAll: () => shown.shortcuts.clear(),
};

export const powerMonitor = new EventEmitter();

let lastBlocker = 0;
export const powerSaveBlocker = {
  start: (type: string) => {
    shown.sleepBlockers.set(++lastBlocker, type);
    return lastBlocker;
  },
  stop: (id: number) => shown.sleepBlockers.delete(id),
  isStarted: (id: number) => shown.sleepBlockers.has(id),
};

export const nativeTheme = Object.assign(new EventEmitter(), { shouldUseDarkColors: false });

export const screen = {
  getAllDisplays: () => app.displays,
  getPrimaryDisplay: () => app.displays[0],
};

type Opener = readonly [program: string, ...values: string[]];
const OPENERS: Partial<Record<NodeJS.Platform, Opener>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

export const shell = {
  openExternal: async (url: string) => {
    shown.openedOutside.push(url);
    if (!app.chromium.isHeadless) {
      // Also for machines on which nothing opens addresses.
      console.log(`Opens in your browser: ${url}`);
      const [program, ...values] = OPENERS[process.platform] ?? ['xdg-open'];
      spawn(program, [...values, url], { detached: true, stdio: 'ignore' })
        .on('error', () => undefined)
        .unref();
    }
  },
};

export const dialog = {
  /** Nobody sees it. Whoever runs the app by hand finds the file in the home folder. */
  showSaveDialog: async ({ defaultPath }: { readonly defaultPath: string }) => {
    const byHand = app.chromium.isHeadless ? '' : join(app.getPath('home'), defaultPath);
    const filePath = shown.saveTo ?? byHand;
    return { canceled: !filePath, filePath };
  },
  showErrorBox: (title: string, message: string) => console.error(`${title}: ${message}`),
};

/** The browser's clipboard, read through the page that has the focus. */
export const clipboard = {
  read: async () => {
    const [page] = app.chromium.context.pages();
    await app.chromium.context.grantPermissions(['clipboard-read', 'clipboard-write']);
    const items = await page?.evaluate(async () => {
      const read = await navigator.clipboard.read();
      const toDataUrl = async (blob: Blob) =>
        new Promise<string>((resolve) => {
          const reader = new FileReader();
          reader.onload = () => resolve(String(reader.result));
          reader.readAsDataURL(blob);
        });
      return Promise.all(
        read.map(async (item) =>
          Promise.all(item.types.map(async (type) => [type, await toDataUrl(await item.getType(type))])),
        ),
      );
    });
    return (items ?? []).map((formats) => {
      const contents = new Map(formats as [string, string][]);
      return {
        types: [...contents.keys()],
        getType: async (type: string) => (await fetch(contents.get(type) ?? '')).blob(),
      };
    });
  },
};
