import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import {
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { PDFDocumentProxy } from 'pdfjs-dist';

import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { FileControlsComponent } from './file-controls.component';
import { keepPlace } from './keep-place';
import { PageSize, PdfPageComponent } from './pdf-page.component';
import { PdfFile } from './pdf-file';
import { Zoom } from './zoom';

const GAP = 12;
const SIDES = 32;
const SETTLED_MS = 100;

/** Shows a PDF as a column of pages. Only pages in and near the visible area are created. */
@Component({
  selector: 'halvio-pdf-viewer',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    FileControlsComponent,
    LoaderComponent,
    PdfPageComponent,
  ],
  templateUrl: './pdf-viewer.component.html',
  styleUrl: './pdf-viewer.component.scss',
})
export class PdfViewerComponent {
  readonly pdfBlob = input.required<Blob>();

  protected readonly pdfDoc = signal<PDFDocumentProxy | undefined>(undefined);
  protected readonly currentPage = signal(1);
  /** True until the first page is drawn. */
  protected readonly isLoading = signal(true);
  protected readonly loadError = signal(false);
  protected readonly zoom = new Zoom();

  protected readonly totalPages = computed(() => this.pdfDoc()?.numPages ?? 0);
  protected readonly pageNumbers = computed(() =>
    Array.from({ length: this.totalPages() }, (_, index) => index + 1),
  );
  /** The size of page 1 at scale 1. */
  protected readonly usualSize = signal<PageSize>({ width: 1, height: 1 });
  /** Makes a page fit the width of a narrow window at 100 %. */
  private readonly fit = signal(1);
  protected readonly scale = computed(() => this.fit() * this.zoom.scale());
  protected readonly pageHeight = computed(() => Math.round(this.usualSize().height * this.scale()));
  protected readonly rowHeight = computed(() => this.pageHeight() + GAP);

  private readonly reducedMotion = inject(ReducedMotionFacade);
  private readonly column = viewChild.required(CdkVirtualScrollViewport);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly element = computed(() => this.column().elementRef.nativeElement);
  /**
   * True until the viewer has arrived at a page that was chosen by button, or something else moves the pages; those
   * that it passes don't become current.
   */
  private isNavigating = false;
  private settling: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    effect((onCleanup) => {
      const blob = this.pdfBlob();
      if (blob.size > 0) {
        const file = new PdfFile(blob);
        onCleanup(() => file.close());
        untracked(() => void this.open(file));
      }
    });
    effect((onCleanup) => {
      const subscription = this.column()
        .elementScrolled()
        .subscribe(() => this.settle());
      onCleanup(() => {
        subscription.unsubscribe();
        clearTimeout(this.settling);
      });
    });
    effect(() => {
      this.scale();
      this.endNavigation();
    });
    keepPlace(this.element, this.scale, true);
  }

  protected nextPage(): void {
    this.scrollToPage(this.currentPage() + 1);
  }

  protected previousPage(): void {
    this.scrollToPage(this.currentPage() - 1);
  }

  /** In place of the browser, which passes all pages on its way, and may not arrive while it draws them. */
  protected jumpToPage(page: number, key: Event): void {
    key.preventDefault();
    this.scrollToPage(page);
  }

  /** A method, because an event whose listener in the template gives `false` does nothing else. */
  protected endNavigation(): void {
    this.isNavigating = false;
  }

  private scrollToPage(page: number): void {
    if (page >= 1 && page <= this.totalPages()) {
      this.isNavigating = true;
      this.currentPage.set(page);
      this.column().scrollToIndex(page - 1, this.reducedMotion.isActive() ? 'auto' : 'smooth');
      this.settle();
    }
  }

  private async open(file: PdfFile): Promise<void> {
    this.pdfDoc.set(undefined);
    this.isLoading.set(true);
    this.loadError.set(false);
    this.currentPage.set(1);
    try {
      const doc = await file.open();
      const { width, height } = (await doc.getPage(1)).getViewport({ scale: 1 });
      if (!file.isClosed) {
        this.usualSize.set({ width, height });
        this.fit.set(Math.min(1, (this.content().nativeElement.clientWidth - SIDES) / width));
        this.pdfDoc.set(doc);
        this.column().scrollToOffset(0);
      }
    } catch {
      if (!file.isClosed) {
        this.loadError.set(true);
        this.isLoading.set(false);
      }
    }
  }

  /** After scrolling, makes the page current of which most is visible, the upper one if two are equal. */
  private settle(): void {
    clearTimeout(this.settling);
    this.settling = setTimeout(() => {
      if (this.isNavigating) {
        // On a busy machine smooth scrolling begins late.
        this.isNavigating = !this.hasArrived();
        return;
      }
      const [top, height, row] = [
        this.column().measureScrollOffset(),
        this.column().getViewportSize(),
        this.rowHeight(),
      ];
      const first = Math.floor(top / row);
      const upper = (first + 1) * row - top;
      const lower = Math.min(row, height - upper);
      this.currentPage.set(Math.min(this.totalPages(), first + (lower > upper ? 2 : 1)) || 1);
    }, SETTLED_MS);
  }

  private hasArrived(): boolean {
    const { scrollTop, scrollHeight, clientHeight } = this.element();
    const target = Math.min((this.currentPage() - 1) * this.rowHeight(), scrollHeight - clientHeight);
    return Math.abs(scrollTop - target) <= 1;
  }
}
