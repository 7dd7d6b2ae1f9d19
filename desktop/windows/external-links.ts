import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';

/** Links are written by other people, so only these protocols may open a program. */
const ALLOWED_EXTERNAL_PROTOCOLS = ['http:', 'https:', 'mailto:', 'tel:'];

export function isAllowedExternalUrl(address: string): boolean {
  const url = URL.parse(address);
  return url !== null && ALLOWED_EXTERNAL_PROTOCOLS.includes(url.protocol);
}

/** Opens links in the browser, mail program and telephone program of the person. */
export class ExternalLinks {
  constructor(
    private readonly electron: Runtime<'shell'>,
    private readonly logger: ElectronLogger,
  ) {}

  openExternal(address: string): void {
    if (!isAllowedExternalUrl(address)) {
      this.logger.warn('Blocked opening external URL with a disallowed scheme:', address);
      return;
    }
    this.electron.shell
      .openExternal(address)
      .catch((error: unknown) => this.logger.error('Failed to open external URL:', error));
  }
}
