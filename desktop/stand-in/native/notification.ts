import { EventEmitter } from 'node:events';

import type { Chromium } from '../windows/chromium';
import type { NativeImage } from './native-image';

export interface NotificationOptions {
  readonly title: string;
  readonly body: string;
  readonly icon?: NativeImage;
}

/** A notification. When the app is used by hand, the browser shows it. */
export class Notification extends EventEmitter {
  constructor(
    private readonly place: { notifications: Notification[] },
    private readonly chromium: Chromium,
    readonly options: NotificationOptions,
  ) {
    super();
  }

  show(): void {
    this.place.notifications.push(this);
    if (!this.chromium.isHeadless) {
      void this.showInBrowser();
    }
  }

  close(): void {
    this.place.notifications = this.place.notifications.filter((other) => other !== this);
    this.emit('close', {});
  }

  private async showInBrowser(): Promise<void> {
    const { title, body, icon } = this.options;
    const event = await this.chromium.context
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
      // When the page closes, its notifications are gone.
      .catch(() => undefined);
    if (event) {
      this.emit(event, {});
    }
  }
}
