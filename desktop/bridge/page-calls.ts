import type { WebContents } from 'electron';

import type { DesktopBridge } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';
import type { ClientPage } from '../windows/client-page';
import type { CommandName, RequestName } from './operations';

type Answer<Name extends RequestName> = Awaited<ReturnType<DesktopBridge[Name]>>;

/** Handlers get the calling page first, then the values that it has sent. */
export type RequestHandlers = {
  [Name in RequestName]: (
    page: WebContents,
    ...values: Parameters<DesktopBridge[Name]>
  ) => Answer<Name> | Promise<Answer<Name>>;
};
export type CommandHandlers = {
  [Name in CommandName]: (page: WebContents, ...values: Parameters<DesktopBridge[Name]>) => void;
};

type Handler = (page: WebContents, ...values: unknown[]) => unknown;

/** Passes on calls from the client's own page only, and not from frames inside it. */
export class PageCalls {
  constructor(
    private readonly electron: Runtime<'ipcMain'>,
    private readonly logger: ElectronLogger,
    private readonly client: ClientPage,
  ) {}

  answerRequests(handlers: RequestHandlers): void {
    for (const [name, handle] of Object.entries(handlers)) {
      this.electron.ipcMain.handle(name, (event, ...values) => {
        if (!this.client.owns(event.senderFrame)) {
          throw new Error(`${name} is for the client's own page.`);
        }
        return (handle as Handler)(event.sender, ...values);
      });
    }
  }

  obeyCommands(handlers: CommandHandlers): void {
    for (const [name, handle] of Object.entries(handlers)) {
      this.electron.ipcMain.on(name, (event, ...values) => {
        if (this.client.owns(event.senderFrame)) {
          (handle as Handler)(event.sender, ...values);
        } else {
          this.logger.warn(`Ignored ${name} from a page that isn't the client's`);
        }
      });
    }
  }
}
