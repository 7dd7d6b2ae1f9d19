import { app } from 'electron';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

import { rendererAppName, rendererAppPort } from '../host/environment';
import { haveSameOrigin, routeOf } from './client-route';

/** The page that the main window shows. */
export const clientAddress = (): string =>
  app.isPackaged
    ? pathToFileURL(join(__dirname, '..', rendererAppName, 'index.html')).href
    : `http://localhost:${rendererAppPort}/`;

export const isClientPage = (address: string): boolean => routeOf(address, clientAddress()) !== undefined;

export const isClientOrigin = (origin: string): boolean =>
  haveSameOrigin(URL.parse(origin), URL.parse(clientAddress()));

/** Only a call may have a window of its own. */
export const isCallPage = (address: string): boolean =>
  routeOf(address, clientAddress())?.startsWith('/calls/') ?? false;
