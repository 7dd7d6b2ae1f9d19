import type { ClipboardContents } from '@common/desktop/desktop-bridge';

export interface ClipboardSource {
  readonly types: readonly string[];
  getType(type: string): Promise<Blob>;
}

type Warn = (message: string, error: unknown) => void;

/** Reads each format separately, so that one that can't be read doesn't prevent a paste. */
export async function clipboardContents(
  items: readonly ClipboardSource[],
  warn: Warn,
): Promise<ClipboardContents> {
  const [text, html, imageDataUrl] = await Promise.all([
    readFirst(items, ['text/plain'], (content) => content.text(), warn),
    readFirst(items, ['text/html'], (content) => content.text(), warn),
    readFirst(items, ['image/png', 'image/'], toDataUrl, warn),
  ]);
  return { text: text ?? '', html: html ?? '', ...(imageDataUrl && { imageDataUrl }) };
}

/** Reads the first item that has one of the types. If it has several, the earlier type wins. */
async function readFirst(
  items: readonly ClipboardSource[],
  wanted: readonly string[],
  convert: (content: Blob, type: string) => Promise<string>,
  warn: Warn,
): Promise<string | undefined> {
  for (const item of items) {
    const type = wanted.map((prefix) => item.types.find((type) => type.startsWith(prefix))).find(Boolean);
    if (type) {
      try {
        return await convert(await item.getType(type), type);
      } catch (error) {
        warn(`Failed to read ${type} from the clipboard`, error);
        return undefined;
      }
    }
  }
  return undefined;
}

async function toDataUrl(content: Blob, type: string): Promise<string> {
  const base64 = Buffer.from(await content.arrayBuffer()).toString('base64');
  return `data:${content.type || type};base64,${base64}`;
}
