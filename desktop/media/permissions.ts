import type { Session } from 'electron';

import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';
import type { ClientPage } from '../windows/client-page';
import type { ScreenShare } from './screen-share';

const OPENER_POLICY = 'Cross-Origin-Opener-Policy';

/** The permissions of the client's own pages, by their names in the web engine. */
const ALLOWED = [
  'media',
  'audioCapture',
  'videoCapture',
  'display-capture',
  'speaker-selection',
  'notifications',
  'clipboard-sanitized-write',
];

/** Allows the client's own pages what calls, notifications and copying need. Everything else is refused. */
export class Permissions {
  constructor(
    private readonly electron: Runtime<'session'>,
    private readonly logger: ElectronLogger,
    private readonly client: ClientPage,
    private readonly screenShare: ScreenShare,
  ) {}

  initPermissionRequestHandler(): void {
    const { defaultSession } = this.electron.session;
    defaultSession.setPermissionRequestHandler((_page, permission, answer, { requestingUrl }) =>
      answer(ALLOWED.includes(permission) && this.client.isAt(requestingUrl)),
    );
    // Some checks, such as those for notifications, name only the origin and no page.
    defaultSession.setPermissionCheckHandler((page, permission, origin, { requestingUrl }) => {
      const address = requestingUrl ?? page?.getURL();
      const isClient = address ? this.client.isAt(address) : this.client.isFrom(origin);
      const isAllowed = ALLOWED.includes(permission) && isClient;
      if (isAllowed) {
        this.logger.info('Permission granted:', permission);
      } else {
        this.logger.warn('Permission denied:', permission);
      }
      return isAllowed;
    });
    defaultSession.setDisplayMediaRequestHandler(
      ({ frame }, answer) => void this.screenShare.getScreenShareSources(frame, answer),
    );
    keepOpeners(defaultSession);
  }
}

/** A page and the window that it opens reach each other only if both come with the same policy. */
function keepOpeners({ webRequest }: Session): void {
  webRequest.onHeadersReceived(({ responseHeaders = {} }, change) => {
    const others = Object.entries(responseHeaders).filter(
      ([name]) => name.toLowerCase() !== OPENER_POLICY.toLowerCase(),
    );
    change({ responseHeaders: { ...Object.fromEntries(others), [OPENER_POLICY]: ['same-origin'] } });
  });
}
