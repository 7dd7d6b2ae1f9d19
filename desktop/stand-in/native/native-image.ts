import { existsSync } from 'node:fs';

/** Knows where a picture comes from; nobody here looks at its points. */
export class NativeImage {
  private constructor(
    readonly source: string,
    private readonly found: boolean,
  ) {}

  static createFromPath = (path: string) => new NativeImage(path, existsSync(path));
  static createFromDataURL = (url: string) => new NativeImage(url, url.startsWith('data:image/'));
  static createEmpty = () => new NativeImage('', false);

  isEmpty = () => !this.found;
  resize = () => this;
  setTemplateImage = () => undefined;
}
