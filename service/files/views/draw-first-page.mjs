// Run by itself: draws the first page of the PDF file that is named, and writes it as a PNG file to its output.
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { VerbosityLevel, getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** Twice the thumbnail, so that letters stay sharp when it is made smaller. */
const LONGEST_SIDE = 960;

const library = new URL('../../', import.meta.resolve('pdfjs-dist/legacy/build/pdf.mjs'));
const folder = (name) => fileURLToPath(new URL(name, library));

const pdf = await getDocument({
  data: new Uint8Array(await readFile(process.argv[2])),
  cMapUrl: folder('cmaps/'),
  standardFontDataUrl: folder('standard_fonts/'),
  wasmUrl: folder('wasm/'),
  iccUrl: folder('iccs/'),
  verbosity: VerbosityLevel.ERRORS,
}).promise;
const page = await pdf.getPage(1);
const { width, height } = page.getViewport({ scale: 1 });
const viewport = page.getViewport({ scale: LONGEST_SIDE / Math.max(width, height) });
const { canvas } = pdf.canvasFactory.create(Math.ceil(viewport.width), Math.ceil(viewport.height));
await page.render({ canvas, viewport }).promise;
process.stdout.write(canvas.toBuffer('image/png'));
