import { chromium } from '@playwright/test';
import { mkdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

import { findChromium } from '../find-chromium.mjs';

/** Draws the line that names the GIF service below the GIF search, for light and for dark themes. */
const FONT = readFileSync(
  fileURLToPath(import.meta.resolve('@fontsource-variable/inter/files/inter-latin-opsz-normal.woff2')),
  'base64',
);
const PICTURES = {
  'light/PoweredBy_200px-White_HorizText.png': '#2b2b28',
  'dark/PoweredBy_200px-Black_HorizText.png': '#f5f5f4',
};
const MARK = [
  ['#00c98d', 'M0 0h2v14H0z'],
  ['#8a4dff', 'M10 4h2v10h-2z'],
  ['#ffe45c', 'M0 0h7v2H0z'],
  ['#ff5f6d', 'M7 0v5h5V4H9V0z'],
  ['#2fc4ff', 'M0 12h12v2H0z'],
];

const browser = await chromium.launch({
  executablePath: findChromium('chromium-headless-shell') ?? findChromium(),
});
const page = await browser.newPage({ viewport: { width: 127, height: 14 }, deviceScaleFactor: 2 });
for (const [name, colour] of Object.entries(PICTURES)) {
  const path = fileURLToPath(
    new URL(`../../client/public/assets/images/giphy/small/${name}`, import.meta.url),
  );
  mkdirSync(path.replace(/[^/\\]+$/, ''), { recursive: true });
  await page.setContent(`
    <style>
      @font-face { font-family: Inter; font-weight: 100 900; src: url(data:font/woff2;base64,${FONT}); }
      body { display: flex; gap: 5px; align-items: center; margin: 0; color: ${colour}; font: 500 11px/14px Inter; }
      b { font-weight: 800; letter-spacing: 0.04em; }
    </style>
    <span>Powered by</span>
    <svg width="12" height="14">${MARK.map(([fill, path]) => `<path fill="${fill}" d="${path}"/>`).join('')}</svg>
    <b>GIPHY</b>`);
  await page.evaluate(() => document.fonts.ready.then(() => undefined));
  await page.screenshot({ path, omitBackground: true });
}
await browser.close();
