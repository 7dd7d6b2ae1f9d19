import type { ClipboardContents } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';
import { ClipboardSource, clipboardContents } from './clipboard-contents';

/** Reads the clipboard for pages, which then paste from it. */
export class ClipboardReader {
  constructor(
    private readonly electron: Runtime<'clipboard'>,
    private readonly logger: ElectronLogger,
  ) {}

  async readClipboard(): Promise<ClipboardContents> {
    const warn = (message: string, error: unknown) => this.logger.warn(message, error);
    try {
      // The items contain texts and images as blobs. Only bookmarks are different, and nobody asks for those.
      const items = (await this.electron.clipboard.read()) as unknown as ClipboardSource[];
      return await clipboardContents(items, warn);
    } catch (error) {
      warn('Failed to read the clipboard', error);
      return { text: '', html: '' };
    }
  }
}
