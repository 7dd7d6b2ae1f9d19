import { existsSync } from 'node:fs';

/** A picture of which only the source is known, because nobody here looks at its pixels. */
export class NativeImage {
  private constructor(
    readonly source: string,
    private readonly found: boolean,
  ) {}

  static createFromPath = (path: string) => new NativeImage(path, existsSync(path));
  static createFromDataURL = (url: string) => new NativeImage(url, url.startsWith('data:image/'));
  static createEmpty = () => new NativeImage('', false);

  isEmpty = () => !this.found;
  /** Gives the picture's source. Only for pictures that were made from a data URL. */
  toDataURL = () => this.source;
  resize = () => this;
  setTemplateImage = () => undefined;
}
