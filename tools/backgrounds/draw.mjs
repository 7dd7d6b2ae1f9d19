// Draws the pictures that people can put behind themselves in calls: `node tools/backgrounds/draw.mjs [name…]`.
// All of them take a few minutes.
import { mkdir } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { Worker, isMainThread, workerData } from 'node:worker_threads';
import sharp from 'sharp';

import { rooms } from './rooms.mjs';
import { smooth } from './smooth.mjs';
import { trace } from './trace.mjs';

const FOLDER = process.env.FOLDER ?? 'client/public/assets/images/call-backgrounds';
/** Behind a person nothing is sharp, so a small picture is enough to start with. */
const TRACED = { width: 480, height: 270, samples: Number(process.env.SAMPLES ?? 48) };
const CAMERA = {
  position: [0, 1.3, -0.6],
  target: [0, 1.28, 4],
  angle: 37,
  focus: 2,
  lens: 0.022,
  exposure: 0.68,
};

async function draw(name) {
  const room = rooms[name]();
  const { width, height } = TRACED;
  const pixels = trace({ ...room, camera: { ...CAMERA, ...room.camera } }, TRACED);
  const picture = await sharp(smooth(pixels, width, height), { raw: { width, height, channels: 3 } })
    .blur(1)
    .resize(1280, 720, { kernel: 'cubic' })
    .png()
    .toBuffer();
  await sharp(picture).jpeg({ quality: 82, mozjpeg: true }).toFile(`${FOLDER}/${name}.jpg`);
  await sharp(picture)
    .resize(256, 144)
    .jpeg({ quality: 80, mozjpeg: true })
    .toFile(`${FOLDER}/${name}-thumbnail.jpg`);
  console.log(name);
}

if (isMainThread) {
  await mkdir(FOLDER, { recursive: true });
  const waiting = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(rooms);
  const next = () => {
    const name = waiting.shift();
    if (name) {
      new Worker(new URL(import.meta.url), { workerData: name }).on('exit', next);
    }
  };
  for (
    let worker = 0;
    worker < Math.min(availableParallelism(), Number(process.env.WORKERS ?? 4));
    worker++
  ) {
    next();
  }
} else {
  await draw(workerData);
}
