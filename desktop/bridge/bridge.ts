import { contextBridge, ipcRenderer } from 'electron';

import type { DesktopBridge } from '@common/desktop/desktop-bridge';
import { appMenu } from '@common/menu/app-menu';

import { OPERATIONS } from './operations';

/*
 * Runs in each page before the page's own code and isolated from it. The page sees nothing of the host but
 * the object that is created here.
 */
type Callback = (...payload: unknown[]) => void;

const senders = {
  request:
    (name: string) =>
    (...values: unknown[]) =>
      ipcRenderer.invoke(name, ...values),
  command:
    (name: string) =>
    (...values: unknown[]) =>
      ipcRenderer.send(name, ...values),
  event: (name: string) => (callback: Callback) => {
    ipcRenderer.on(name, (_event, ...payload) => callback(...payload));
  },
};

const operations = Object.entries(OPERATIONS).map(([name, kind]) => [name, senders[kind](name)]);

contextBridge.exposeInMainWorld('DesktopBridge', {
  platform: process.platform,
  getMenu: () => appMenu(process.platform),
  ...Object.fromEntries(operations),
} satisfies Pick<DesktopBridge, 'platform' | 'getMenu'>);
