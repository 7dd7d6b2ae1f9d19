import { EventEmitter } from 'node:events';

import type { Menu } from './native/menu';
import type { Notification } from './native/notification';
import type { Tray } from './native/tray';

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Display {
  readonly workArea: Area;
}

/** The parts of a window that are used from outside of it. */
export interface DeskWindow {
  blur(): void;
  close(): void;
}

interface DeskEvents {
  'page-created': [page: object];
  'all-windows-closed': [];
  /** A window was asked to close but has stayed open. */
  'window-kept': [];
}

/** The desktop around one app: its windows, and everything outside of them that a person can see and do. */
export class Desk<Window extends DeskWindow = DeskWindow> extends EventEmitter<DeskEvents> {
  readonly windows = new Set<Window>();
  focusedWindow: Window | undefined;
  displays: readonly Display[] = [];

  /** Undefined until the app sets a menu; until then the runtime's default menu is used. */
  menu: Menu | null | undefined;
  tray: Tray | undefined;
  badge: number | 'dot' = 0;
  notifications: Notification[] = [];
  readonly openedOutside: string[] = [];
  readonly shortcuts = new Map<string, () => void>();
  readonly sleepBlockers = new Map<number, string>();
  readonly questions: { readonly message: string; readonly buttons: readonly string[] }[] = [];
  /** The button that is pressed in the next question. Without it the question is dismissed. */
  answer: string | undefined;
  /** The file that is chosen in save dialogs. Without it they are dismissed. */
  saveTo: string | undefined;

  add(window: Window, page: object): void {
    this.windows.add(window);
    this.emit('page-created', page);
  }

  remove(window: Window): void {
    this.windows.delete(window);
    if (this.windows.size === 0) {
      this.emit('all-windows-closed');
    }
  }

  displayAt({ x, y, width, height }: Area): Display {
    const [middleX, middleY] = [x + width / 2, y + height / 2];
    const distance = ({ workArea }: Display) =>
      Math.hypot(middleX - (workArea.x + workArea.width / 2), middleY - (workArea.y + workArea.height / 2));
    return (
      this.displays.toSorted((a, b) => distance(a) - distance(b))[0] ?? { workArea: { x, y, width, height } }
    );
  }
}
