// Run by itself: draws the first page of the PDF file that is named, and writes it as a PNG file to its output.
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { VerbosityLevel, getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** Twice the thumbnail, so that letters stay sharp when it is made smaller. */
const LONGEST_SIDE = 960;

/** The most pixels of a picture, as in `small-picture.ts`. */
const MOST_PIXELS = 50_000_000;

/** Pictures can be larger than the file says, and there can be many on the page. */
const MOST_MEMORY = 1.5e9;

// Looks from a thread of its own, since drawing keeps this one busy.
new Worker(
  `setInterval(() => process.memoryUsage.rss() > ${MOST_MEMORY} && process.kill(process.pid, 'SIGKILL'), 20)`,
  { eval: true },
).unref();

// The library leaves out a picture that is too large and only warns of it, so that white paper would stand for the page.
console.warn = (text) => /exceeded maximum allowed size/.test(text) && process.exit(1);

const library = new URL('../../', import.meta.resolve('pdfjs-dist/legacy/build/pdf.mjs'));
const folder = (name) => fileURLToPath(new URL(name, library));

const pdf = await getDocument({
  data: new Uint8Array(await readFile(process.argv[2])),
  cMapUrl: folder('cmaps/'),
  standardFontDataUrl: folder('standard_fonts/'),
  wasmUrl: folder('wasm/'),
  iccUrl: folder('iccs/'),
  maxImageSize: MOST_PIXELS,
  verbosity: VerbosityLevel.WARNINGS,
}).promise;
const page = await pdf.getPage(1);
const { width, height } = page.getViewport({ scale: 1 });
const viewport = page.getViewport({ scale: LONGEST_SIDE / Math.max(width, height) });
const { canvas } = pdf.canvasFactory.create(Math.ceil(viewport.width), Math.ceil(viewport.height));
await page.render({ canvas, viewport }).promise;
process.stdout.write(canvas.toBuffer('image/png'));
