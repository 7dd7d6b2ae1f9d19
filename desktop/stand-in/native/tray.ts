import { EventEmitter } from 'node:events';

import { refuseUse } from '../destroyed';
import type { Menu } from './menu';
import type { NativeImage } from './native-image';

/** An icon beside the clock. */
export class Tray extends EventEmitter {
  toolTip = '';
  menu: Menu | undefined;
  private destroyed = false;

  constructor(
    private readonly place: { tray: Tray | undefined },
    public image: NativeImage,
  ) {
    super();
    place.tray = this;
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
    this.place.tray = undefined;
    refuseUse(this, ['setImage', 'setToolTip', 'setContextMenu']);
  }
}
