import { Component, ElementRef, computed, effect, input, output, signal, viewChild } from '@angular/core';
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';

/** In style pixels. */
export interface PageSize {
  readonly width: number;
  readonly height: number;
}

/** Browsers draw nothing at all on a canvas that is much larger. */
const MOST_PIXELS = 2 ** 25;

/** One page of a document, drawn in the pixels of the screen. */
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
  /** At scale 1, until the page's own size is known. */
  readonly usualSize = input.required<PageSize>();
  /** All pages have boxes of one height: what is taller is made smaller. */
  readonly boxHeight = input.required<number>();
  /** Also when it could not be drawn, and stays empty. */
  readonly pageRendered = output();

  private readonly sheet = viewChild.required<ElementRef<HTMLElement>>('sheet');
  private readonly page = signal<PDFPageProxy | undefined>(undefined);
  /** What is drawn already stretches to it until the page is drawn anew. */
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

  /** Each time on a canvas of its own, since the one before may still be drawn on. */
  private async draw(page: PDFPageProxy, size: PageSize, signal: AbortSignal): Promise<void> {
    const density = Math.min(devicePixelRatio, Math.sqrt(MOST_PIXELS / (size.width * size.height)));
    const viewport = page.getViewport({
      scale: (size.width * density) / page.getViewport({ scale: 1 }).width,
    });
    const canvas = document.createElement('canvas');
    canvas.width = Math.round(viewport.width);
    canvas.height = Math.round(viewport.height);
    const task = page.render({ canvas, viewport });
    signal.addEventListener('abort', () => task.cancel());
    try {
      await task.promise;
      this.sheet().nativeElement.replaceChildren(canvas);
    } catch {
      // It is drawn again when its size changes.
    }
    if (!signal.aborted) {
      this.pageRendered.emit();
    }
  }
}
