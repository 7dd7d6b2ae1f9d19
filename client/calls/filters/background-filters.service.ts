import { Service, inject, signal } from '@angular/core';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { CallNotices } from '../pop-out/call-notices';
import {
  BackgroundFilterKey,
  BlurFilterKey,
  blurLevelOf,
  isBackgroundFilterKey,
} from './background-filter-key';
import { Background } from './background-filter';
import { CameraBackground, FilteredCall } from './camera-background';

const STORAGE_KEY = 'background-filter';

const FILTER_FAILURE =
  "Your background can't be shown, so your camera is off. Switch it on to go without a background.";

/** The place of the filter's own files, below the client's assets. */
export const filterFolder = ({ assetsLocation }: Pick<LocationConfigService, 'assetsLocation'>) =>
  `${assetsLocation}/selfie-segmentation`;

/**
 * Hides the room behind a person in a call and remembers how, for each user. If that fails, nothing is hidden any more,
 * but the camera stays off until the person switches it on.
 */
@Service()
export class BackgroundFiltersService {
  private readonly notices = inject(CallNotices);
  private readonly background = new CameraBackground(
    filterFolder(inject(LocationConfigService)),
    inject(LoggerService),
    () => this.onFailure(),
  );

  private readonly chosen = signal<BackgroundFilterKey>('none');
  readonly filter = this.chosen.asReadonly();
  /** The user whose choice is in force; visitors have none. */
  private prefix: string | undefined;

  /** Gives the stored choice without applying it, which one of the operations below does. */
  loadStoredFilter(prefix?: string): BackgroundFilterKey {
    const stored = BrowserStorageService.getLocalStorageItem(STORAGE_KEY, prefix);
    this.chosen.set(isBackgroundFilterKey(stored) ? stored : 'none');
    return this.chosen();
  }

  /** Sets the choice for the next call, in which nothing shows before it is in force. */
  choose(key: BackgroundFilterKey, prefix?: string): void {
    this.chosen.set(key);
    BrowserStorageService.setLocalStorageItem(STORAGE_KEY, key, prefix);
  }

  /**
   * Called when the picture of this key has been deleted. A call that shows it goes on with it, and not with the room.
   */
  forget(key: BackgroundFilterKey, isInCall: boolean, prefix?: string): void {
    if (BrowserStorageService.getLocalStorageItem(STORAGE_KEY, prefix) === key) {
      BrowserStorageService.setLocalStorageItem(STORAGE_KEY, 'none', prefix);
      if (!isInCall) {
        this.chosen.set('none');
      }
    }
  }

  async enableBlur(call: FilteredCall, key: BlurFilterKey = 'blur-low', prefix?: string): Promise<void> {
    await this.show(call, { blur: blurLevelOf(key) }, key, prefix);
  }

  /**
   * Shows a picture behind the person. Its address may still have to be found out; until then the camera shows nothing.
   */
  async enableImage(
    call: FilteredCall,
    imageUrl: string | Promise<string | undefined>,
    key: BackgroundFilterKey,
    prefix?: string,
  ): Promise<void> {
    await this.show(call, { picture: imageUrl }, key, prefix);
  }

  async disable(prefix?: string): Promise<void> {
    this.choose('none', prefix);
    await this.background.clear();
  }

  /** Called when the call is over. The choice stays. */
  end(): void {
    this.background.end();
  }

  private async show(
    call: FilteredCall,
    background: Background,
    key: BackgroundFilterKey,
    prefix: string | undefined,
  ): Promise<void> {
    this.prefix = prefix;
    if (await this.background.show(call, background)) {
      this.choose(key, prefix);
    }
  }

  private onFailure(): void {
    this.choose('none', this.prefix);
    this.notices.showError(FILTER_FAILURE);
  }
}
