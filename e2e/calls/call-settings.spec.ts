import { Page } from '@playwright/test';

import { CHEAP_SCREEN, call, muteSpeaker, useSmallPictures } from '../support/call-page';
import { chatNamed, header } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

const switchCameraOn = (page: Page) => call(page).getByRole('button', { name: 'Toggle Camera' }).click();

interface Seen {
  room: boolean;
  backdrop: boolean;
}
type WatchingWindow = typeof window & { seen: Seen };

/** Notes from now on what others show. The room in front of the browser's own camera is bright green. */
const watchPictures = (page: Page) =>
  page.evaluate(() => {
    const seen = { room: false, backdrop: false };
    (window as WatchingWindow).seen = seen;
    const look = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
    const watched = new WeakSet<HTMLVideoElement>();
    const note = (video: HTMLVideoElement) => {
      look?.drawImage(video, 0, 0, video.videoWidth / 8, video.videoHeight / 8, 0, 0, 1, 1);
      const [red = 0, green = 0, blue = 0] = look?.getImageData(0, 0, 1, 1).data ?? [];
      if (green > Math.max(red, blue) + 60) {
        seen.room = true;
      } else if (red + green + blue > 60) {
        seen.backdrop = true;
      }
      video.requestVideoFrameCallback(() => note(video));
    };
    const watchNew = () => {
      for (const video of document.querySelectorAll<HTMLVideoElement>('halvio-call video')) {
        if (!watched.has(video)) {
          watched.add(video);
          video.requestVideoFrameCallback(() => note(video));
        }
      }
    };
    watchNew();
    new MutationObserver(watchNew).observe(document.body, { childList: true, subtree: true });
  });
const seenBy = (page: Page) => page.evaluate(() => (window as WatchingWindow).seen);

const FINDS_NOBODY = `
  window.SelfieSegmentation = class {
    async initialize() {}
    setOptions() {}
    onResults(take) { this.take = take; }
    async send() { this.take({ segmentationMask: new OffscreenCanvas(256, 144) }); }
    async close() {}
  };
`;

// The model that finds people runs without a graphics chip here.
test.use({ contextOptions: CHEAP_SCREEN });
test.slow();

test('nobody sees the room of somebody who hides it, also when that fails at first', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'autumn-release');
  const [ann, ben] = await Promise.all([
    openAs('ann@northwind.example', `/${id}`),
    openAs('ben@northwind.example', `/${id}`),
  ]);
  await Promise.all([ann, ben].map(muteSpeaker));
  await header(ann).getByRole('button', { name: 'Call', exact: true }).click();
  await header(ben).getByRole('button', { name: 'Join Call' }).click();
  await Promise.all([watchPictures(ben), useSmallPictures(ann)]);

  await ann.route('**/selfie-segmentation/**', (route) => route.abort());
  await call(ann).getByRole('button', { name: 'Call settings' }).click();
  const settings = ann.getByRole('dialog');
  await settings.getByRole('radio', { name: 'High blur' }).check({ force: true });
  await seeToast(ann, "This background can't be shown.");
  await expect(settings.getByRole('radio', { name: 'None' })).toBeChecked();
  const notes = { name: 'notes.png', mimeType: 'image/png', buffer: Buffer.from('not a picture') };
  await settings.locator('input[type=file]').setInputFiles(notes);
  await seeToast(ann, 'The picture has to be a PNG, JPEG, GIF or WebP file.');

  await ann.unroute('**/selfie-segmentation/**');
  // On a slow line the call needs the filter while the preview is still loading it.
  const arrival = Promise.withResolvers<void>();
  await ann.route('**/selfie-segmentation/*_bin.js', async (route) => {
    await arrival.promise;
    await route.continue();
  });
  await settings.getByRole('radio', { name: 'Bookshelf' }).check({ force: true });
  await settings.getByRole('button', { name: 'Save' }).click();
  await switchCameraOn(ann);
  arrival.resolve();
  await expect.poll(() => seenBy(ben), { timeout: 120_000 }).toEqual({ room: false, backdrop: true });

  // The same from the start of a page, where finding people costs nothing: the real way has been seen by now.
  await ann.route('**/selfie-segmentation/selfie_segmentation.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: FINDS_NOBODY }),
  );
  await ann.reload();
  await Promise.all([watchPictures(ben), useSmallPictures(ann), muteSpeaker(ann)]);
  await header(ann).getByRole('button', { name: 'Join Call' }).click();
  await switchCameraOn(ann);
  await expect.poll(() => seenBy(ben), { timeout: 120_000 }).toEqual({ room: false, backdrop: true });

  await call(ann).getByRole('button', { name: 'Call settings' }).click();
  for (const [picture, button] of [
    ['cow.png', 'Add Image'],
    ['kitchen-wall.jpg', 'Replace your picture'],
  ] as const) {
    const chooser = ann.waitForEvent('filechooser');
    await settings.getByRole('button', { name: button }).click();
    await (await chooser).setFiles(`service/seed/chat/files/${picture}`);
    await expect(settings.getByRole('radio', { name: picture })).toBeChecked();
  }
});
