import type { PDFDocumentLoadingTask, PDFDocumentProxy } from 'pdfjs-dist';

import { importAgain } from '@client/core/utils/async/import-again';

/** Loads the code that reads PDFs. Call it early to have it ready when the document arrives. */
export const loadPdfReader = () => importAgain(() => import('pdfjs-dist'));

/** Opens a PDF in a worker and frees it when it is closed. */
export class PdfFile {
  isClosed = false;
  private task: PDFDocumentLoadingTask | undefined;

  constructor(private readonly content: Blob) {}

  async open(): Promise<PDFDocumentProxy> {
    const { GlobalWorkerOptions, getDocument } = await loadPdfReader();
    const data = await this.content.arrayBuffer();
    if (this.isClosed) {
      throw new Error('The document was closed before it was open.');
    }
    // The client ships the worker, fonts, character maps and decoders, so that reading a PDF sends no request to
    // another host.
    const own = (path: string) => new URL(`assets/pdfjs/${path}`, document.baseURI).href;
    GlobalWorkerOptions.workerSrc = own('pdf.worker.min.mjs');
    this.task = getDocument({
      data,
      cMapUrl: own('cmaps/'),
      iccUrl: own('iccs/'),
      standardFontDataUrl: own('standard_fonts/'),
      wasmUrl: own('wasm/'),
    });
    return this.task.promise;
  }

  close(): void {
    this.isClosed = true;
    void this.task?.destroy();
  }
}
