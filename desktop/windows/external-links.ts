import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';

/** Other people write the links that are clicked here: only web, mail and telephone may leave the app. */
const ALLOWED_EXTERNAL_PROTOCOLS = ['http:', 'https:', 'mailto:', 'tel:'];

export function isAllowedExternalUrl(address: string): boolean {
  const url = URL.parse(address);
  return url !== null && ALLOWED_EXTERNAL_PROTOCOLS.includes(url.protocol);
}

/** Opens links in the person's browser, mail and telephone programs. */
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
