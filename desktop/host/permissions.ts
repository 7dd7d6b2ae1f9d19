import { session } from 'electron';

import { isClientPage } from '../windows/client-page';
import { ElectronLogger } from './electron-logger';

const GRANTED = ['notifications', 'clipboard-sanitized-write'];

/** The client's own page may notify and copy; nobody may do anything else. */
export function initPermissionRequestHandler(): void {
  const isGranted = (permission: string, address = '') =>
    GRANTED.includes(permission) && isClientPage(address);

  session.defaultSession.setPermissionRequestHandler((_page, permission, answer, { requestingUrl }) => {
    const granted = isGranted(permission, requestingUrl);
    if (!granted) {
      ElectronLogger.warn('Denied permission:', permission);
    }
    answer(granted);
  });
  session.defaultSession.setPermissionCheckHandler((page, permission, _origin, { requestingUrl }) =>
    isGranted(permission, requestingUrl ?? page?.getURL()),
  );
}
