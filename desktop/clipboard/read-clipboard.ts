import { clipboard } from 'electron';

import type { ClipboardContents } from '@common/desktop/desktop-bridge';

import { ElectronLogger } from '../host/electron-logger';
import { ClipboardSource, clipboardContents } from './clipboard-contents';

export async function readClipboard(): Promise<ClipboardContents> {
  const warn = (message: string, error: unknown) => ElectronLogger.warn(message, error);
  try {
    // Text and images come as blobs; only bookmarks, which nobody asks for, don't.
    return await clipboardContents((await clipboard.read()) as unknown as ClipboardSource[], warn);
  } catch (error) {
    warn('Failed to read the clipboard', error);
    return { text: '', html: '' };
  }
}
