import type { ClientPage } from '../windows/client-page';
import type { ElectronLogger } from './electron-logger';
import type { Runtime } from './runtime';

const GRANTED = ['notifications', 'clipboard-sanitized-write'];

/** Allows the client's own page to notify and to use the clipboard. Everything else is refused. */
export class Permissions {
  constructor(
    private readonly electron: Runtime<'session'>,
    private readonly logger: ElectronLogger,
    private readonly client: ClientPage,
  ) {}

  initPermissionRequestHandler(): void {
    const { defaultSession } = this.electron.session;
    defaultSession.setPermissionRequestHandler((_page, permission, answer, { requestingUrl }) => {
      const granted = GRANTED.includes(permission) && this.client.isAt(requestingUrl);
      if (!granted) {
        this.logger.warn('Denied permission:', permission);
      }
      answer(granted);
    });
    // Some checks, such as those for notifications, name only the origin and no page.
    defaultSession.setPermissionCheckHandler((page, permission, origin, { requestingUrl }) => {
      const address = requestingUrl ?? page?.getURL();
      return (
        GRANTED.includes(permission) && (address ? this.client.isAt(address) : this.client.isFrom(origin))
      );
    });
  }
}
