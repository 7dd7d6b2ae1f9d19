import { BrowserWindow, screen } from 'electron';

import { HalvioStore } from '../host/halvio-store';
import { Placement, placeOnScreen } from './placement';

const SAVE_DELAY_MS = 200;

type WindowKind = 'main' | 'popup';

/** Remembers where windows were and brings them back to a place that can be seen. */
export class WindowUtils {
  static ensureOnScreen(kind: WindowKind): Placement {
    const areas = screen.getAllDisplays().map(({ workArea }) => workArea);
    return placeOnScreen(this.savedPlacement(kind), areas, screen.getPrimaryDisplay().workArea);
  }

  /** Follows a window's placement: one write for a burst of changes, and one right before it closes. */
  static followPlacement(kind: WindowKind, window: BrowserWindow): void {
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

  static savePlacement(kind: WindowKind, window: BrowserWindow): void {
    const { x, y, width, height } = window.getBounds();
    const isMaximized = window.isMaximized();
    const isFullScreen = window.isFullScreen();
    HalvioStore.set(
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

  private static savedPlacement(kind: WindowKind): Placement {
    const isMain = kind === 'main';
    return {
      x: HalvioStore.get(isMain ? 'x' : 'popupX') ?? 0,
      y: HalvioStore.get(isMain ? 'y' : 'popupY') ?? 0,
      width: HalvioStore.get(isMain ? 'width' : 'popupWidth'),
      height: HalvioStore.get(isMain ? 'height' : 'popupHeight'),
      isMaximized: HalvioStore.get(isMain ? 'isMaximized' : 'isPopupMaximized'),
      isFullScreen: HalvioStore.get(isMain ? 'isFullScreen' : 'isPopupFullScreen'),
    };
  }
}
