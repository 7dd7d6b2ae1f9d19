import type { ClipboardContents } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';
import { ClipboardSource, clipboardContents } from './clipboard-contents';

/** Reads for the page what it may paste. */
export class ClipboardReader {
  constructor(
    private readonly electron: Runtime<'clipboard'>,
    private readonly logger: ElectronLogger,
  ) {}

  async readClipboard(): Promise<ClipboardContents> {
    const warn = (message: string, error: unknown) => this.logger.warn(message, error);
    try {
      // Text and images come as blobs; only bookmarks, which nobody asks for, don't.
      const items = (await this.electron.clipboard.read()) as unknown as ClipboardSource[];
      return await clipboardContents(items, warn);
    } catch (error) {
      warn('Failed to read the clipboard', error);
      return { text: '', html: '' };
    }
  }
}
