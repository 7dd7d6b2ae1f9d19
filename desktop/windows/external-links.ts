import { shell } from 'electron';

import { ElectronLogger } from '../host/electron-logger';

/** Other people write the links that are clicked here: only web, mail and telephone may leave the app. */
const ALLOWED_EXTERNAL_PROTOCOLS = ['http:', 'https:', 'mailto:', 'tel:'];

export function isAllowedExternalUrl(address: string): boolean {
  const url = URL.parse(address);
  return url !== null && ALLOWED_EXTERNAL_PROTOCOLS.includes(url.protocol);
}

export function openExternal(address: string): void {
  if (!isAllowedExternalUrl(address)) {
    ElectronLogger.warn('Blocked opening external URL with a disallowed scheme:', address);
    return;
  }
  shell
    .openExternal(address)
    .catch((error: unknown) => ElectronLogger.error('Failed to open external URL:', error));
}
