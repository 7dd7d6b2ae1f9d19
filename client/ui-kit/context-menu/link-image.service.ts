import { DOCUMENT, Service, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { Port } from '@client/core/features/port';
import { Feedback } from '@client/core/feedback/feedback';

import { copyImageBlobToClipboard } from './copy-image';

/** What was under the pointer at the last right click. */
export interface LinkImageData {
  /** Empty if there was no link or image. */
  readonly linkURL: string;
  readonly srcURL: string;
  readonly x: number;
  readonly y: number;
}

/** Registered by a feature that shows smaller versions of its images. */
export interface WholePictures {
  /**
   * Copies the full image behind a displayed one and shows a toast with the outcome. Returns nothing for an image
   * that isn't the feature's own.
   */
  copyWholeOf(srcURL: string): Promise<void> | undefined;
}

/**
 * Remembers the link or image under each right click, so that a menu can copy it. It has to be created before
 * the first right click.
 */
@Service()
export class LinkImageService {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly feedback = inject(Feedback);
  private readonly found = signal<LinkImageData | undefined>(undefined);

  readonly data = this.found.asReadonly();
  readonly wholePictures = new Port<WholePictures>();

  constructor() {
    fromEvent<MouseEvent>(inject(DOCUMENT), 'contextmenu', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.found.set(linkOrImageOf(event)));
  }

  async copyLink(): Promise<void> {
    const { linkURL } = this.data() ?? {};
    this.found.set(undefined);
    if (!linkURL) {
      return;
    }
    try {
      await navigator.clipboard.writeText(linkURL);
    } catch (failure) {
      this.feedback.showError('Failed to copy link', failure);
    }
  }

  async copyImage(): Promise<void> {
    const data = this.data();
    if (!data?.srcURL) {
      return;
    }
    await (this.wholePictures.now?.copyWholeOf(data.srcURL) ?? this.copyDrawn(data));
    // Leaves the data of another right click that has come meanwhile.
    this.found.update((current) => (current === data ? undefined : current));
  }

  private async copyDrawn({ srcURL, x, y }: LinkImageData): Promise<void> {
    try {
      if (this.desktop.isElectronApp) {
        await this.desktop.copyImageAt(x, y);
      } else {
        await copyImageBlobToClipboard(fetch(srcURL).then((answer) => answer.blob()));
      }
      this.feedback.showSuccess('Image Copied');
    } catch (failure) {
      this.feedback.showError('Failed to copy image', failure);
    }
  }
}

function linkOrImageOf({ target, clientX: x, clientY: y }: MouseEvent): LinkImageData | undefined {
  const element = target instanceof Element ? target : undefined;
  // A link within the page has no address that could be passed on.
  const linkURL = element?.closest<HTMLAnchorElement>('a[href]:not([href^="#"])')?.href ?? '';
  const image = element?.closest('img');
  const srcURL = image?.currentSrc || image?.src || '';
  return linkURL || srcURL ? { linkURL, srcURL, x, y } : undefined;
}
