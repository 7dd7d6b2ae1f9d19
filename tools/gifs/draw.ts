import { chromium } from '@playwright/test';
import { spawnSync } from 'node:child_process';
import { mkdirSync, statSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

import { findChromium } from '../find-chromium.mjs';
import { HEIGHT, Scene } from './scene';
import { animals } from './scenes/animals';
import { cats } from './scenes/cats';
import { feelings } from './scenes/feelings';
import { things } from './scenes/things';

/**
 * Draws the loops of the local GIF search: a film and a moving picture of each. It needs ffmpeg; the files are
 * part of the repository, so it runs only after a scene has changed. Names of scenes limit it to those.
 */
const GROUPS: readonly (readonly Scene[])[] = [cats, things, feelings, animals];
/** Mixed, since this is also the order in which they are offered. */
const SCENES = things.flatMap((_, index) => GROUPS.flatMap((group) => group[index] ?? []));

const FRAMES = 24;
const RATE = 12;
const COLUMNS = 6;

const folder = fileURLToPath(new URL('../../service/gifs/media/', import.meta.url));
const slugOf = ({ title }: Scene) => title.toLowerCase().replace(/\W+/g, '-');

/** Turns a sheet of all frames into one file. */
function encode(sheet: Buffer, file: string, filters: string, options: readonly string[]): void {
  const unrolled = `untile=${COLUMNS}x${FRAMES / COLUMNS},setpts=N/(${RATE}*TB)`;
  const args = [
    '-y',
    '-v',
    'error',
    '-f',
    'png_pipe',
    '-i',
    '-',
    '-filter_complex',
    `${unrolled},${filters}`,
  ];
  const { status, stderr } = spawnSync('ffmpeg', [...args, ...options, file], { input: sheet });
  if (status !== 0) {
    throw new Error(`ffmpeg: ${stderr}`);
  }
}

mkdirSync(folder, { recursive: true });
const wanted = process.argv.slice(2);
const browser = await chromium.launch({
  executablePath: findChromium('chromium-headless-shell') ?? findChromium(),
});
const page = await browser.newPage();
for (const scene of SCENES) {
  const { width = HEIGHT, draw } = scene;
  const slug = slugOf(scene);
  if (wanted.length > 0 && !wanted.includes(slug)) {
    continue;
  }
  const frames = Array.from({ length: FRAMES }, (_, index) => draw(index / FRAMES));
  await page.setViewportSize({ width: width * COLUMNS, height: (HEIGHT * FRAMES) / COLUMNS });
  await page.setContent(
    `<body style="margin: 0; display: flex; flex-wrap: wrap">${frames
      .map((frame) => `<svg width="${width}" height="${HEIGHT}">${frame}</svg>`)
      .join('')}`,
  );
  const sheet = await page.screenshot();
  // VP9, which every browser plays; H.264 is missing in some builds of Chromium.
  const film = [
    '-r',
    String(RATE),
    '-c:v',
    'libvpx-vp9',
    '-pix_fmt',
    'yuv420p',
    '-crf',
    '34',
    '-b:v',
    '0',
    '-g',
    '48',
    '-an',
  ];
  encode(sheet, `${folder}${slug}.mp4`, 'null', [...film, '-movflags', '+faststart']);
  const palette =
    'fps=6,scale=-1:160:flags=lanczos,split[a][b];[a]palettegen=max_colors=24[p];[b][p]paletteuse=dither=none';
  encode(sheet, `${folder}${slug}.gif`, palette, []);
  const size = (kind: string) => `${(statSync(`${folder}${slug}.${kind}`).size / 1024).toFixed(1)} kB`;
  console.log(slug, size('mp4'), size('gif'));
}
await browser.close();

const records = SCENES.map((scene) => ({
  slug: slugOf(scene),
  title: scene.title,
  tags: scene.tags,
  rating: scene.rating ?? 'g',
  width: scene.width ?? HEIGHT,
  height: HEIGHT,
}));
writeFileSync(
  new URL('../../service/gifs/catalog.json', import.meta.url),
  `${JSON.stringify(records, null, 2)}\n`,
);
