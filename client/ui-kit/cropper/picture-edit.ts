import { Type, computed, signal } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { takeFile } from '@client/core/utils/web/take-file';

/** Where a picture is kept. Both fail if the service does, and say so themselves. */
export interface PictureStore {
  /** `dataUrl` is a square PNG. */
  upload(dataUrl: string): Promise<unknown>;
  remove(): Promise<unknown>;
}

const NO_PICTURE = "This file can't be shown as a picture. Please choose another one.";
const NOT_LOADED = "The picture couldn't be opened. Please try again.";

/** A picture that a person chooses, crops and stores, such as their own or the logo of their org. */
export class PictureEdit {
  /** The address of the picture that the service has. */
  private readonly stored = signal<string | undefined>(undefined);
  /** The newest crop, until it is stored. */
  private readonly crop = signal<string | undefined>(undefined);
  private readonly isEmptied = signal(false);
  private readonly hasFailed = signal(false);

  readonly preview = computed(() => {
    const stored = this.isEmptied() ? undefined : this.stored();
    return this.hasFailed() ? stored : (this.crop() ?? stored);
  });
  /** The file that is being cropped. */
  readonly file = signal<File | undefined>(undefined);
  /** The length of its shorter side in pixels. */
  readonly shorterSide = signal(0);
  readonly cropper = signal<Type<unknown> | undefined>(undefined);
  readonly isProcessing = signal(false);
  readonly isUploading = signal(false);
  readonly error = signal('');

  constructor(private readonly store: PictureStore) {}

  show(url: string | undefined): void {
    this.stored.set(url);
  }

  /** Takes what somebody has chosen in a file field. */
  pickFrom(field: HTMLInputElement): void {
    const file = takeFile(field);
    if (file) {
      void this.pick(file);
    }
  }

  /** Opens the cropper, whose code comes with its first use. */
  async pick(file: File): Promise<void> {
    this.error.set('');
    this.isProcessing.set(true);
    try {
      const side = await shorterSideOf(file);
      if (side === undefined) {
        this.error.set(NO_PICTURE);
        return;
      }
      const { PictureCropperComponent } = await importAgain(() => import('./picture-cropper.component'));
      this.cropper.set(PictureCropperComponent);
      // A large picture takes a while to be cropped, and until then the former one mustn't be stored.
      this.crop.set(undefined);
      this.shorterSide.set(side);
      this.file.set(file);
    } catch {
      this.error.set(NOT_LOADED);
    } finally {
      this.isProcessing.set(false);
    }
  }

  cropped(dataUrl: string): void {
    this.hasFailed.set(false);
    this.crop.set(dataUrl);
  }

  /** Empties the place of the picture, even if one is stored. */
  cancel(): void {
    this.crop.set(undefined);
    this.isEmptied.set(true);
    this.close();
  }

  /** Closes the cropper and keeps the crop. */
  close(): void {
    this.file.set(undefined);
  }

  /** Stores the crop, if there is one. After a failure it is kept for another try. */
  async save(): Promise<void> {
    const crop = this.crop();
    if (!crop || this.isUploading()) {
      return;
    }
    this.isUploading.set(true);
    try {
      await this.store.upload(crop);
      this.stored.set(crop);
      this.isEmptied.set(false);
      // On a slow network another picture may be in the cropper by now.
      if (this.crop() === crop) {
        this.crop.set(undefined);
        this.close();
      }
    } catch {
      this.hasFailed.set(true);
    } finally {
      this.isUploading.set(false);
    }
  }

  /** Empties the place at once. If the stored picture can't be removed, it shows again. */
  async remove(): Promise<void> {
    this.close();
    this.error.set('');
    this.crop.set(undefined);
    this.isEmptied.set(true);
    if (this.stored()) {
      await this.store.remove().then(
        () => this.stored.set(undefined),
        () => this.isEmptied.set(false),
      );
    }
  }
}

/** In pixels; undefined for a file that is no picture. */
async function shorterSideOf(file: File): Promise<number | undefined> {
  const url = URL.createObjectURL(file);
  const image = new Image();
  image.src = url;
  try {
    await image.decode();
    return Math.min(image.naturalWidth, image.naturalHeight);
  } catch {
    return undefined;
  } finally {
    URL.revokeObjectURL(url);
  }
}
