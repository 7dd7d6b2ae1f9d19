import { IpcMainEvent, IpcMainInvokeEvent, WebContents, ipcMain } from 'electron';

import type { DesktopBridge } from '@common/desktop/desktop-bridge';

import { ElectronLogger } from '../host/electron-logger';
import { isClientPage } from '../windows/client-page';
import type { CommandName, RequestName } from './operations';

type Answer<Name extends RequestName> = Awaited<ReturnType<DesktopBridge[Name]>>;

/** Each gets the page that calls, then what it sent. */
export type RequestHandlers = {
  [Name in RequestName]: (
    page: WebContents,
    ...values: Parameters<DesktopBridge[Name]>
  ) => Answer<Name> | Promise<Answer<Name>>;
};
/** Nobody shares a screen yet, so nobody chooses one. */
export type CommandHandlers = {
  [Name in Exclude<CommandName, 'screenShareSourceSelected'>]: (
    page: WebContents,
    ...values: Parameters<DesktopBridge[Name]>
  ) => void;
};

type Handler = (page: WebContents, ...values: unknown[]) => unknown;

export function answerRequests(handlers: RequestHandlers): void {
  for (const [name, handle] of Object.entries(handlers)) {
    ipcMain.handle(name, (event, ...values) => {
      if (!isFromClient(event)) {
        throw new Error(`${name} is for the client's own page.`);
      }
      return (handle as Handler)(event.sender, ...values);
    });
  }
}

export function obeyCommands(handlers: CommandHandlers): void {
  for (const [name, handle] of Object.entries(handlers)) {
    ipcMain.on(name, (event, ...values) => {
      if (isFromClient(event)) {
        (handle as Handler)(event.sender, ...values);
      } else {
        ElectronLogger.warn(`Ignored ${name} from a page that isn't the client's`);
      }
    });
  }
}

/** Only the client's own page may call, and no frame inside it. */
function isFromClient({ senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
  return senderFrame !== null && senderFrame.parent === null && isClientPage(senderFrame.url);
}
