/*
 * Offers a few generated PDFs as buttons and shows the chosen one in the viewer. Each click puts
 * the Blob of that sample into one signal, which the viewer takes as its input. The samples are
 * built together when the page is created, so switching between them makes no new files.
 */
import { Component, signal } from '@angular/core';

import { PdfViewerComponent } from '@client/files/pdf/pdf-viewer.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

import { samplePdf } from './sample-pdf';

/**
 * Shows several kinds of PDFs in the viewer: a long one, pages of different sizes, a single page, a damaged
 * file.
 */
@Component({
  selector: 'gallery-documents',
  imports: [ButtonComponent, PdfViewerComponent],
  template: `
    <main>
      <h1>Documents</h1>
      <div class="row">
        @for (sample of samples; track sample.name) {
          <button class="vyn-button vyn-secondary" (click)="shown.set(sample.content)">
            {{ sample.name }}
          </button>
        }
      </div>
      <halvio-pdf-viewer [pdfBlob]="shown()" />
    </main>
  `,
  styleUrl: '../gallery-page.scss',
  styles: `
    halvio-pdf-viewer {
      height: 700px;
      background: var(--color-surface-muted);
    }
  `,
})
export class DocumentsPage {
  /**
   * Must stay above the signal that starts with its first entry, since fields are initialised in
   * order. The first sample numbers its pages from 1, so index 299 becomes "Page 300".
   */
  protected readonly samples = [
    {
      name: '300 pages',
      content: samplePdf(Array.from({ length: 300 }, (_, index) => ({ text: `Page ${index + 1}` }))),
    },
    {
      name: 'Mixed pages',
      content: samplePdf([
        { text: 'Upright' },
        { text: 'Tall', height: 1400 },
        { text: 'Lying', width: 842, height: 595 },
        { text: 'Upright' },
      ]),
    },
    { name: 'One page', content: samplePdf([{ text: 'Alone' }]) },
    { name: 'Damaged', content: new Blob(['%PDF-1.4 and nothing more']) },
  ] as const;
  /**
   * Clicking the button of the sample already shown changes nothing, because the signal is given
   * the same Blob again.
   */
  protected readonly shown = signal<Blob>(this.samples[0].content);
}
