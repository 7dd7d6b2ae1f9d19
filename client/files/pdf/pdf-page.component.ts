import {
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';

import { LoggerService } from '@client/core/logging/logger.service';
import { abortableDelay } from '@client/core/motion/animated-image-player';

/** In CSS pixels. */
export interface PageSize {
  readonly width: number;
  readonly height: number;
}

/** Browsers leave a canvas empty when it has many more pixels than this. */
const MOST_PIXELS = 2 ** 25;

/** Waits for the next zoom step before an existing drawing is replaced. */
const REDRAW_DELAY_MS = 150;

/** Draws one page of a PDF at the resolution of the screen. */
@Component({
  selector: 'halvio-pdf-page',
  template: `
    <div
      #sheet
      role="img"
      [attr.aria-label]="'Page ' + pageNumber()"
      [style.width.px]="size().width"
      [style.height.px]="size().height"
    ></div>
  `,
  styleUrl: './pdf-page.component.scss',
  host: { '[style.height.px]': 'boxHeight()' },
})
export class PdfPageComponent {
  readonly pdfDoc = input.required<PDFDocumentProxy>();
  readonly pageNumber = input.required<number>();
  readonly scale = input.required<number>();
  /** The size of page 1 at scale 1. It is used until the size of this page is known. */
  readonly usualSize = input.required<PageSize>();
  /** All pages have boxes of the same height. A taller page is scaled down to fit. */
  readonly boxHeight = input.required<number>();
  /** Emits after each drawing, also when it failed and the page stays empty. */
  readonly pageRendered = output();

  private readonly logger = inject(LoggerService);
  private readonly sheet = viewChild.required<ElementRef<HTMLElement>>('sheet');
  private readonly page = signal<PDFPageProxy | undefined>(undefined);
  /** After a change of the scale the old drawing is stretched to this size until the new one is ready. */
  protected readonly size = computed((): PageSize => {
    const { width, height } = this.page()?.getViewport({ scale: 1 }) ?? this.usualSize();
    const scale = Math.min(this.scale(), this.boxHeight() / height);
    return { width: width * scale, height: height * scale };
  });

  constructor() {
    effect((onCleanup) => {
      let isCurrent = true;
      onCleanup(() => (isCurrent = false));
      this.pdfDoc()
        .getPage(this.pageNumber())
        .then(
          (page) => isCurrent && this.page.set(page),
          () => isCurrent && this.pageRendered.emit(),
        );
    });
    effect((onCleanup) => {
      const page = this.page();
      if (page) {
        const drawing = new AbortController();
        onCleanup(() => drawing.abort());
        void this.draw(page, this.size(), drawing.signal);
      }
    });
  }

  /** Uses a new canvas for each drawing, because a cancelled one may still be writing to its canvas. */
  private async draw(page: PDFPageProxy, size: PageSize, signal: AbortSignal): Promise<void> {
    const sheet = this.sheet().nativeElement;
    try {
      if (sheet.hasChildNodes()) {
        await abortableDelay(REDRAW_DELAY_MS, signal);
      }
      const density = Math.min(devicePixelRatio, Math.sqrt(MOST_PIXELS / (size.width * size.height)));
      const viewport = page.getViewport({
        scale: (size.width * density) / page.getViewport({ scale: 1 }).width,
      });
      const canvas = document.createElement('canvas');
      canvas.width = Math.round(viewport.width);
      canvas.height = Math.round(viewport.height);
      const task = page.render({ canvas, viewport });
      signal.addEventListener('abort', () => task.cancel());
      await task.promise;
      // Only the first drawing fades in; a sharper one simply takes its place.
      canvas.classList.toggle('first', !sheet.hasChildNodes());
      sheet.replaceChildren(canvas);
    } catch (failure) {
      // The page stays as it is until the next change of its size.
      if (!signal.aborted) {
        this.logger.warn('[PdfPage] A page could not be drawn.', failure);
      }
    }
    if (!signal.aborted) {
      this.pageRendered.emit();
    }
  }
}
