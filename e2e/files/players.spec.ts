import { Locator, Page } from '@playwright/test';
import { readFileSync } from 'node:fs';

import { chatNamed } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { chatLink } from '../support/left-bar';
import { seeToast } from '../support/toast';
import { startFileChannel } from './share-files';

/** Forty seconds without sound. */
const FILM = readFileSync(new URL('film.webm', import.meta.url));

const inMessage = (page: Page) => page.locator('halvio-message halvio-video-playback');
const inPreviewer = (page: Page) => page.getByRole('dialog').locator('halvio-video-playback');
const videoOf = (player: Locator) =>
  player.locator('video').evaluate((video: HTMLVideoElement) => ({
    isPlaying: !video.paused,
    time: video.currentTime,
  }));

test('a film goes on where it was, full size and back, but not for whoever returns to its chat', async ({
  openAs,
  service,
}) => {
  const page = await openAs('ann@northwind.example', `/${chatNamed(service, 'offsite-porto').id}`);
  // The film of the demo lasts five seconds, which may be over before a busy machine has opened the previewer.
  await page.route('**/files/*?intent=view', (route) =>
    route.fulfill({ body: FILM, contentType: 'video/webm' }),
  );
  await inMessage(page).getByRole('button', { name: 'Play' }).click();
  await inMessage(page).getByRole('slider', { name: 'Seek' }).fill('3');
  await expect.poll(async () => (await videoOf(inMessage(page))).time).toBeGreaterThan(3);

  await inMessage(page).hover();
  await inMessage(page).getByRole('button', { name: 'Full screen' }).click();
  await expect.poll(() => videoOf(inPreviewer(page))).toMatchObject({ isPlaying: true });
  const { time } = await videoOf(inPreviewer(page));
  expect(time).toBeGreaterThan(3);
  expect(await videoOf(inMessage(page))).toMatchObject({ isPlaying: false });

  await inPreviewer(page).hover();
  await inPreviewer(page).getByRole('button', { name: 'Exit full screen' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect.poll(() => videoOf(inMessage(page))).toMatchObject({ isPlaying: true });
  expect((await videoOf(inMessage(page))).time).toBeGreaterThan(time);

  await chatLink(page, 'kitchen').click();
  await expect(inMessage(page)).toHaveCount(0);
  await chatLink(page, 'offsite-porto').click();
  await expect(inMessage(page).getByRole('button', { name: 'Play' })).toBeVisible();
  await expect.poll(() => videoOf(inMessage(page))).toMatchObject({ isPlaying: false });
});

test('a sound that could not be loaded is asked for again, and can be moved', async ({ openAs, service }) => {
  const { id, ben, share } = await startFileChannel(service);
  await share(ben, 'Listen', { 'tone.wav': tone(20) });
  const page = await openAs('ann@northwind.example', `/${id}`);
  const player = page.locator('halvio-audio-playback');
  await page.route('**/files/*?intent=view', (route) => route.fulfill({ status: 404 }));
  await player.getByRole('button', { name: 'Play' }).click();
  await seeToast(page, 'Failed to load');
  await expect(player.getByRole('status')).toHaveCount(0);

  await page.unroute('**/files/*?intent=view');
  await player.getByRole('button', { name: 'Play' }).click();
  await expect(player.getByRole('button', { name: 'Pause' })).toBeVisible();
  await player.getByRole('slider').fill('15');
  await expect(player).toContainText(/00:1[5-9] \/ 00:20/);
});

/** A quiet sound as a WAV file. */
function tone(seconds: number): Uint8Array {
  const rate = 8000;
  const header = Buffer.alloc(44);
  header.write('RIFF');
  header.writeUInt32LE(36 + rate * seconds, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  [1, 1].forEach((value, index) => header.writeUInt16LE(value, 20 + 2 * index));
  [rate, rate].forEach((value, index) => header.writeUInt32LE(value, 24 + 4 * index));
  [1, 8].forEach((value, index) => header.writeUInt16LE(value, 32 + 2 * index));
  header.write('data', 36);
  header.writeUInt32LE(rate * seconds, 40);
  return Buffer.concat([header, Buffer.alloc(rate * seconds, 128)]);
}
