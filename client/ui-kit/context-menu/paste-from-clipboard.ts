import { desktopBridge } from '@client/core/desktop-bridge/desktop-bridge-of-page';

/** Pastes into the element what the clipboard holds, just as the browser would, with formats and images. */
export async function pasteFromClipboard(element: HTMLElement): Promise<void> {
  const clipboardData = await readClipboardAsDataTransfer();
  if (clipboardData) {
    element.focus();
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }
}

/** Text comes from the browser. Other formats are only available through the desktop host. */
async function readClipboardAsDataTransfer(): Promise<DataTransfer | undefined> {
  const bridge = desktopBridge();
  const { text, html, imageDataUrl } = bridge
    ? await bridge.readClipboard()
    : { text: await navigator.clipboard.readText().catch(() => ''), html: '', imageDataUrl: undefined };
  const image = imageDataUrl ? dataUrlToFile(imageDataUrl) : undefined;
  if (!text && !html && !image) {
    return undefined;
  }
  const data = new DataTransfer();
  if (text) {
    data.setData('text/plain', text);
  }
  if (html) {
    data.setData('text/html', html);
  }
  if (image) {
    data.items.add(image);
  }
  return data;
}

export function dataUrlToFile(url: string): File | undefined {
  const [head, type = ''] = /^data:([^;,]+);base64,/.exec(url) ?? [];
  if (!head) {
    return undefined;
  }
  const bytes = Uint8Array.from(atob(url.slice(head.length)), (character) => character.charCodeAt(0));
  return new File([bytes], `pasted-image.${type.split('/')[1] || 'png'}`, { type });
}
