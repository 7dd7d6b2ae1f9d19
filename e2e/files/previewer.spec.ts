import { Page } from '@playwright/test';
import sharp from 'sharp';

import { samplePdf } from '../../client/gallery/files/sample-pdf';
import { composer } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';
import { startFileChannel } from './share-files';

const picture = (color: string, width = 1200, height = 800) =>
  sharp({ create: { width, height, channels: 3, background: color } })
    .png()
    .toBuffer();
const previewer = (page: Page) => page.getByRole('dialog');
const title = (page: Page) => previewer(page).getByRole('heading');

test('steps through the pictures of a message, follows what somebody else removes, and gives the focus back', async ({
  openAs,
  service,
}) => {
  const { id, ben, share } = await startFileChannel(service);
  const files = { 'red.png': await picture('red'), 'green.png': await picture('green') };
  const [red = '', green = ''] = await share(ben, 'Colours', { ...files, 'blue.png': await picture('blue') });
  const page = await openAs('ann@northwind.example', `/${id}`);
  const opener = page.getByRole('button', { name: 'red.png', exact: true });
  await opener.focus();
  await page.keyboard.press('Enter');
  await expect(previewer(page).getByRole('img', { name: 'red.png' })).toBeVisible();
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('ArrowRight');
  await expect(title(page)).toHaveText('green.png');
  await page.keyboard.press('ArrowRight');
  await expect(title(page)).toHaveText('blue.png');
  await expect(previewer(page).getByRole('button', { name: 'Next file' })).toHaveCount(0);
  await page.keyboard.press('Escape');
  await expect(previewer(page)).toHaveCount(0);
  await expect(opener).toBeFocused();

  await page.keyboard.press('Enter');
  await expect(title(page)).toHaveText('red.png');
  await ben.send('DELETE', red);
  await expect(title(page)).toHaveText('green.png');
  await ben.send('DELETE', green);
  await expect(previewer(page).getByRole('img', { name: 'blue.png' })).toBeVisible();
  await ben.send('DELETE', green.replace(/\/attachments.*/, ''));
  await expect(previewer(page)).toHaveCount(0);
  // The picture that had the focus is gone with its message.
  await expect(composer(page)).toBeFocused();
});

test('reads a long document, and nothing of it comes from another host', async ({ openAs, service }) => {
  const { id, ben, share } = await startFileChannel(service);
  const pages = Array.from({ length: 300 }, (_, index) => ({
    text: `Page ${index + 1}`,
    // Small ones, because it takes long to draw pages at 300 % without a graphics card.
    width: 298,
    height: 420,
  }));
  await share(ben, 'The report', { 'report.pdf': new Uint8Array(await samplePdf(pages).arrayBuffer()) });
  const page = await openAs('ann@northwind.example', `/${id}`);
  const hosts = new Set<string>();
  page.on('request', (request) => hosts.add(new URL(request.url()).host));
  await page.getByRole('button', { name: /^report\.pdf .*KB/ }).click();
  const canvas = (number: number) =>
    previewer(page)
      .getByRole('img', { name: `Page ${number}`, exact: true })
      .locator('canvas');
  await expect(canvas(1)).toBeVisible();
  await expect(previewer(page)).toContainText('1 / 300');

  const zoomIn = previewer(page).getByRole('button', { name: 'Zoom In' });
  for (let step = 0; step < 8; step++) {
    await zoomIn.click();
  }
  await expect(previewer(page)).toContainText('300%');
  // At this size the next page doesn't exist yet.
  const next = previewer(page).getByRole('button', { name: 'Next Page' });
  await next.click();
  await next.click();
  await expect(canvas(3)).toBeInViewport();
  await expect(previewer(page)).toContainText('3 / 300');
  // By wheel and keys, too.
  await previewer(page).getByRole('document').hover();
  // What a wheel has begun goes on for a moment, and would take the page back from where a key leads.
  const scroll = await page.evaluateHandle(() => ({
    end: new Promise((done) => addEventListener('scrollend', done, { capture: true, once: true })),
  }));
  await page.mouse.wheel(0, 5000);
  await scroll.evaluate(({ end }) => end);
  await expect(previewer(page)).not.toContainText('3 / 300');
  await previewer(page).getByRole('document').press('End');
  await expect(previewer(page)).toContainText('300 / 300');
  expect([...hosts].filter(Boolean)).toEqual([new URL(service.url).host]);
});

test('copies the whole picture where a message shows a smaller one', async ({ openAs, service }) => {
  const { id, ben, share, say } = await startFileChannel(service);
  await share(ben, 'The map', { 'map.png': await picture('orange', 1500, 3000) });
  await say(ben, 'Which way?\n'.repeat(20));
  const page = await openAs('ann@northwind.example', `/${id}`);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const map = page.getByLabel('map.png', { exact: true });
  // Nobody clicks before the pointer has arrived.
  await map.hover();
  await expect(page.getByRole('button', { name: 'More actions' })).toBeVisible();
  const view = page.locator('.messages');
  await view.evaluate((element) => element.scrollBy({ top: 200, behavior: 'instant' }));
  const place = () => map.evaluate((element) => Math.round(element.getBoundingClientRect().top));
  const placeBefore = await place();
  await map.click({ button: 'right', position: { x: 100, y: 400 } });
  await page.getByRole('menuitem', { name: 'Copy Image' }).click();
  await seeToast(page, 'Image Copied');
  expect(await place()).toBe(placeBefore);
  const width = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    const image = item && (await createImageBitmap(await item.getType('image/png')));
    return image?.width;
  });
  expect(width).toBe(1500);
});
