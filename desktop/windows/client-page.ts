import type { WebFrameMain } from 'electron';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

import { rendererAppName, rendererAppPort } from '../host/environment';
import type { Runtime } from '../host/runtime';
import { haveSameOrigin, routeOf } from './client-route';

/** Tells the client's page from all others. */
export class ClientPage {
  constructor(private readonly electron: Runtime<'app'>) {}

  /** The address that the main window opens. */
  get address(): string {
    return this.electron.app.isPackaged
      ? pathToFileURL(join(__dirname, '..', rendererAppName, 'index.html')).href
      : `http://localhost:${rendererAppPort}/`;
  }

  isAt(address: string): boolean {
    return routeOf(address, this.address) !== undefined;
  }

  isFrom(origin: string): boolean {
    return haveSameOrigin(URL.parse(origin), URL.parse(this.address));
  }

  /** Whether a frame is a page of the client, and not another frame inside it. */
  owns(frame: WebFrameMain | null): boolean {
    return frame !== null && frame.parent === null && this.isAt(frame.url);
  }

  /** Whether the address is that of a call, the only page that gets a window of its own. */
  isCallAt(address: string): boolean {
    return routeOf(address, this.address)?.startsWith('/calls/') ?? false;
  }
}
