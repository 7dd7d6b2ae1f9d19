import { BrowserStorageService } from './browser-storage.service';

/** Tells the next page of this tab that the person has just chosen something here, so that it needn't ask again. */
export class OneTimeMark {
  constructor(
    private readonly key: string,
    private readonly validMs: number,
  ) {}

  leave(choice: string): void {
    BrowserStorageService.setSessionStorageItem(this.key, `${choice} ${Date.now()}`);
  }

  /** Whether this was chosen. Answers true only once. */
  take(choice: string): boolean {
    const [chosen, at] = (BrowserStorageService.getSessionStorageItem(this.key) ?? '').split(' ');
    BrowserStorageService.removeSessionStorageItem(this.key);
    return chosen === choice && Date.now() - Number(at) < this.validMs;
  }
}
