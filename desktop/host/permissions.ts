import { session } from 'electron';

import { isClientOrigin, isClientPage } from '../windows/client-page';
import { ElectronLogger } from './electron-logger';

const GRANTED = ['notifications', 'clipboard-sanitized-write'];

/** The client's own page may notify and copy; nobody may do anything else. */
export function initPermissionRequestHandler(): void {
  session.defaultSession.setPermissionRequestHandler((_page, permission, answer, { requestingUrl }) => {
    const granted = GRANTED.includes(permission) && isClientPage(requestingUrl);
    if (!granted) {
      ElectronLogger.warn('Denied permission:', permission);
    }
    answer(granted);
  });
  // Some checks, that for notifications among them, may name no page but only where it comes from.
  session.defaultSession.setPermissionCheckHandler((page, permission, origin, { requestingUrl }) => {
    const address = requestingUrl ?? page?.getURL();
    return GRANTED.includes(permission) && (address ? isClientPage(address) : isClientOrigin(origin));
  });
}
