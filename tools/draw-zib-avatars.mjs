// Draws Zib, the bot, once for each theme family: `node tools/draw-zib-avatars.mjs`.
// One bird in the plumage of its family, with the visor and antenna of a machine.
import { chromium } from '@playwright/test';
import { mkdir, writeFile } from 'node:fs/promises';

import { findChromium } from './find-chromium.mjs';

const FOLDER = 'client/public/assets/images/zib-avatars';
const SIZE = 256;
const VISOR = '#1c1c19';
const EYES = '#ffffff';

/** light: the antenna's lamp; front: the breast. */
const PLUMAGES = {
  magpie: { sky: '#d9f7c6', back: '#43413d', front: '#ffffff', beak: '#fcd573', light: '#3aaa23' },
  oriole: { sky: '#ffe3c7', back: '#fb8232', front: '#fff8f5', beak: '#fcd573', light: '#b13b02' },
  jay: { sky: '#cdecfc', back: '#0799e3', front: '#f7f9fe', beak: '#fcd573', light: '#01378e' },
  mallard: { sky: '#dff5d3', back: '#3aaa23', front: '#f9fbf9', beak: '#fcd573', light: '#1c5800' },
  goldfinch: { sky: '#fdf0cf', back: '#eeb701', front: '#fefdf9', beak: '#f66609', light: '#a76601' },
  flamingo: { sky: '#fbdfe9', back: '#e0709a', front: '#fffafb', beak: '#fcd573', light: '#9f1e49' },
  kingfisher: { sky: '#d6f3ea', back: '#0fa793', front: '#ffe9d6', beak: '#fb8232', light: '#004d39' },
  martin: { sky: '#f5dff8', back: '#922ba6', front: '#fbf8fc', beak: '#fcd573', light: '#4a0c69' },
};

function draw({ sky, back, front, beak, light }) {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256" width="${SIZE}" height="${SIZE}">
    <rect width="256" height="256" fill="${sky}" />
    <path d="M128 70 V40" stroke="${back}" stroke-width="9" />
    <circle cx="128" cy="36" r="14" fill="${light}" />
    <path d="M128 60 C188 60 222 104 222 162 C222 200 214 232 200 256 H56 C42 232 34 200 34 162 C34 104 68 60 128 60 Z" fill="${back}" />
    <ellipse cx="128" cy="266" rx="62" ry="42" fill="${front}" />
    <rect x="56" y="104" width="144" height="82" rx="41" fill="${VISOR}" />
    <rect x="84" y="124" width="20" height="34" rx="10" fill="${EYES}" />
    <rect x="152" y="124" width="20" height="34" rx="10" fill="${EYES}" />
    <path d="M110 174 Q128 164 146 174 Q142 192 128 204 Q114 192 110 174 Z" fill="${beak}" />
  </svg>`;
}

await mkdir(FOLDER, { recursive: true });
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } });
for (const [family, plumage] of Object.entries(PLUMAGES)) {
  await page.setContent(`<body style="margin:0;line-height:0">${draw(plumage)}</body>`);
  await writeFile(`${FOLDER}/${family}.png`, await page.screenshot());
}
await browser.close();
