import type { Desk } from '../desk';
import { NativeImage } from '../native/native-image';
import type { BrowserWindow } from '../windows/browser-window';

interface SourcesOptions {
  readonly types: readonly ('screen' | 'window')[];
  readonly thumbnailSize?: { readonly width: number };
}

/** Lists what could be captured: the one screen, and the app's own windows on it. */
export class DesktopCapturer {
  constructor(private readonly desk: Desk<BrowserWindow>) {}

  async getSources({ types, thumbnailSize: { width } = { width: 150 } }: SourcesOptions) {
    const windows = await Promise.all(
      [...this.desk.windows].map(async ({ webContents }, index) => ({
        id: `window:${index + 1}:1`,
        name: (await webContents.getPageTitle()) || 'Halvio',
        thumbnail: NativeImage.createFromDataURL(await webContents.pictureOfPage(width)),
        appIcon: NativeImage.createEmpty(),
      })),
    );
    const thumbnail = windows[0]?.thumbnail ?? NativeImage.createEmpty();
    const screen = { id: 'screen:0:0', name: 'Entire screen', thumbnail, appIcon: null };
    return [...(types.includes('screen') ? [screen] : []), ...(types.includes('window') ? windows : [])];
  }
}
