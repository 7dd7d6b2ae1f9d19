import type { WebContents } from 'electron';

import { hostState } from '../host/host-state';
import type { EventName, EventPayload } from './operations';

export function sendToPage<Name extends EventName>(
  page: WebContents,
  name: Name,
  ...payload: EventPayload<Name>
): void {
  if (!page.isDestroyed()) {
    page.send(name, ...payload);
  }
}

/** Tells the main window's page; without that window nobody is told. */
export function sendToMainPage<Name extends EventName>(name: Name, ...payload: EventPayload<Name>): void {
  const window = hostState.mainWindow;
  if (window && !window.isDestroyed()) {
    sendToPage(window.webContents, name, ...payload);
  }
}
