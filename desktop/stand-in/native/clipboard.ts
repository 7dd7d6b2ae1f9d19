import type { Chromium } from '../windows/chromium';

type Formats = [type: string, dataUrl: string][];

/** Runs in the page, so it can't use anything from this file. */
async function readItems(): Promise<Formats[]> {
  const toDataUrl = async (blob: Blob) =>
    new Promise<string>((resolve) => {
      const reader = new FileReader();
      reader.onload = () => resolve(String(reader.result));
      reader.readAsDataURL(blob);
    });
  const items = await navigator.clipboard.read();
  return Promise.all(
    items.map(async (item) =>
      Promise.all(
        item.types.map(async (type): Promise<Formats[number]> => [
          type,
          await toDataUrl(await item.getType(type)),
        ]),
      ),
    ),
  );
}

/** The browser's clipboard, which is read through its first page. */
export class Clipboard {
  constructor(private readonly chromium: Chromium) {}

  async read() {
    const { context } = this.chromium;
    await context.grantPermissions(['clipboard-read', 'clipboard-write']);
    const items = (await context.pages()[0]?.evaluate(readItems)) ?? [];
    return items.map((formats) => {
      const contents = new Map(formats);
      return {
        types: [...contents.keys()],
        getType: async (type: string) => (await fetch(contents.get(type) ?? '')).blob(),
      };
    });
  }
}
