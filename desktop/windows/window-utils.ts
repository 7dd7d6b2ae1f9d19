import type { BrowserWindow } from 'electron';

import type { HalvioStore } from '../host/halvio-store';
import type { Runtime } from '../host/runtime';
import { Placement, placeOnScreen } from './placement';

const SAVE_DELAY_MS = 200;

type WindowKind = 'main' | 'popup';

/** Stores the placement of windows, and restores it where it is visible. */
export class WindowUtils {
  constructor(
    private readonly electron: Runtime<'screen'>,
    private readonly store: HalvioStore,
  ) {}

  ensureOnScreen(kind: WindowKind): Placement {
    const { screen } = this.electron;
    const areas = screen.getAllDisplays().map(({ workArea }) => workArea);
    return placeOnScreen(this.savedPlacement(kind), areas, screen.getPrimaryDisplay().workArea);
  }

  /** Stores a window's placement: once after a burst of changes, and again right before it closes. */
  followPlacement(kind: WindowKind, window: BrowserWindow): void {
    const save = () => {
      clearTimeout(timer);
      if (!window.isDestroyed()) {
        this.savePlacement(kind, window);
      }
    };
    let timer: NodeJS.Timeout | undefined;
    const saveSoon = () => {
      clearTimeout(timer);
      timer = setTimeout(save, SAVE_DELAY_MS);
    };
    window.on('resize', saveSoon);
    window.on('move', saveSoon);
    window.on('enter-full-screen', saveSoon);
    window.on('leave-full-screen', saveSoon);
    window.on('maximize', saveSoon);
    window.on('unmaximize', saveSoon);
    window.on('close', save);
    window.on('closed', () => clearTimeout(timer));
  }

  savePlacement(kind: WindowKind, window: BrowserWindow): void {
    // From a maximized window people come back to this size, also after the next start.
    const { x, y, width, height } = window.getNormalBounds();
    const isMaximized = window.isMaximized();
    const isFullScreen = window.isFullScreen();
    this.store.set(
      kind === 'main'
        ? { x, y, width, height, isMaximized, isFullScreen }
        : {
            popupX: x,
            popupY: y,
            popupWidth: width,
            popupHeight: height,
            isPopupMaximized: isMaximized,
            isPopupFullScreen: isFullScreen,
          },
    );
  }

  private savedPlacement(kind: WindowKind): Placement {
    const isMain = kind === 'main';
    return {
      x: this.store.get(isMain ? 'x' : 'popupX') ?? 0,
      y: this.store.get(isMain ? 'y' : 'popupY') ?? 0,
      width: this.store.get(isMain ? 'width' : 'popupWidth'),
      height: this.store.get(isMain ? 'height' : 'popupHeight'),
      isMaximized: this.store.get(isMain ? 'isMaximized' : 'isPopupMaximized'),
      isFullScreen: this.store.get(isMain ? 'isFullScreen' : 'isPopupFullScreen'),
    };
  }
}
