import { app } from 'electron';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

import { rendererAppName, rendererAppPort } from '../host/environment';
import { routeOf } from './client-route';

/** The page that the main window shows. */
export const clientAddress = (): string =>
  app.isPackaged
    ? pathToFileURL(join(app.getAppPath(), '..', rendererAppName, 'index.html')).href
    : `http://localhost:${rendererAppPort}/`;

export const isClientPage = (address: string): boolean => routeOf(address, clientAddress()) !== undefined;

/** Only a call may have a window of its own. */
export const isCallPage = (address: string): boolean =>
  routeOf(address, clientAddress())?.startsWith('/calls/') ?? false;
