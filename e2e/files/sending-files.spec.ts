import { Page } from '@playwright/test';
import { truncate, utimes, writeFile } from 'node:fs/promises';
import sharp from 'sharp';

import { chatNamed, composer, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';

const UPLOADS = /\/files\/[^/]+\/chunks$/;

async function photo(name: string, width: number, height: number) {
  const picture = sharp({ create: { width, height, channels: 3, background: 'teal' } });
  return { name, mimeType: 'image/jpeg', buffer: await picture.jpeg().toBuffer() };
}

const text = (name: string, content = 'Milk, bread') => ({
  name,
  mimeType: 'text/plain',
  buffer: Buffer.from(content),
});

const attached = (page: Page) => page.getByRole('list', { name: 'Attached' }).getByRole('listitem');
const tiles = (page: Page, message: string) => row(page, message).locator('halvio-file-download');

async function pick(page: Page, files: Parameters<Page['setInputFiles']>[1]): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Attach File' }).click();
  await page.getByRole('menuitem', { name: 'Upload from computer' }).click();
  await (await chooser).setFiles(files);
}

/** Ends a drag of files over the conversation, or over another part of the page. */
async function drop(page: Page, selector: string, names: readonly string[]): Promise<boolean> {
  return page.evaluate(
    ([selector, names]) => {
      const dataTransfer = new DataTransfer();
      names.forEach((name) => dataTransfer.items.add(new File(['...'], name)));
      const event = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
      document.querySelector(selector)?.dispatchEvent(event);
      return event.defaultPrevented;
    },
    [selector, names] as const,
  );
}

async function paste(page: Page, name: string): Promise<void> {
  await composer(page).evaluate((editor, name) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['...'], name, { type: 'image/png' }));
    editor.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, name);
}

test('photos arrive at the other in an even row, and the message keeps its height while they load', async ({
  openAs,
  service,
}) => {
  const { id } = await startChannel(service);
  const [ann, ben] = [await openAs(undefined, `/${id}`), await openAs('ben@northwind.example', `/${id}`)];
  await expect(composer(ben)).toBeVisible();
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  await ben.route(/\/thumb\//, async (route) => {
    await released;
    await route.continue();
  });
  await pick(ann, [
    await photo('a.jpg', 800, 600),
    await photo('b.jpg', 600, 800),
    await photo('c.jpg', 900, 500),
  ]);
  await expect(attached(ann)).toHaveCount(3);
  await seeToast(ann, 'File uploaded successfully');
  await expect(attached(ann).getByRole('progressbar')).toHaveCount(0);
  await write(ann, 'From the coast');

  await expect(tiles(ben, 'From the coast')).toHaveCount(3);
  const heightBefore = (await row(ben, 'From the coast').boundingBox())?.height;
  release();
  const pictures = tiles(ben, 'From the coast').locator('img');
  await expect(pictures).toHaveCount(3);
  const boxes = await Promise.all((await pictures.all()).map((picture) => picture.boundingBox()));
  expect(new Set(boxes.map((box) => `${box?.y} ${box?.width} ${box?.height}`)).size).toBe(1);
  expect((await row(ben, 'From the coast').boundingBox())?.height).toBe(heightBefore);

  await tiles(ben, 'From the coast').first().getByRole('button', { name: 'a.jpg' }).click();
  await expect(ben.getByRole('dialog').getByRole('heading', { name: 'a.jpg' })).toBeVisible();
});

test('a message leaves while its file is on the way, and the author sees how far it is', async ({
  openAs,
  service,
}) => {
  const { id } = await startChannel(service);
  const [ann, ben] = [await openAs(undefined, `/${id}`), await openAs('ben@northwind.example', `/${id}`)];
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  await ann.route(UPLOADS, async (route) => {
    await released;
    await route.continue();
  });
  await pick(ann, await photo('slow.jpg', 640, 480));
  await write(ann, 'Coming up');
  await expect(tiles(ben, 'Coming up').getByRole('status', { name: 'Loading' })).toBeVisible();
  const heightBefore = (await row(ben, 'Coming up').boundingBox())?.height;
  await expect(ann.getByText('Uploading slow.jpg')).toBeVisible();
  await expect(tiles(ann, 'Coming up').getByText('%')).toBeVisible();
  await pick(ann, [await photo('plan.jpg', 640, 480), text('plan.txt')]);
  await write(ann, 'And the plan');
  // Opened too early, it shows as soon as it is there.
  await tiles(ben, 'And the plan').getByRole('button', { name: 'plan.jpg' }).click();
  release();
  await expect(ben.getByRole('dialog').getByRole('img', { name: 'plan.jpg' })).toBeVisible();
  await ben.keyboard.press('Escape');
  await expect(tiles(ben, 'Coming up').locator('img')).toBeVisible();
  expect((await row(ben, 'Coming up').boundingBox())?.height).toBe(heightBefore);
  await expect(ann.getByText('Uploading slow.jpg')).toBeHidden();
  await expect(tiles(ann, 'Coming up').getByText('%')).toBeHidden();
});

test('what was pasted leaves with its text, and waits in its chat for whoever has gone to another one', async ({
  openAs,
  service,
}) => {
  const ann = await openAs(undefined, `/${chatNamed(service, 'autumn-release').id}`);
  const goTo = async (name: string) => {
    await ann.getByRole('link', { name }).click();
    await expect(composer(ann)).toHaveAttribute('aria-label', `Message #${name}`);
  };
  await composer(ann).click();
  // The code that uploads comes with the first file.
  const { promise: loaded, resolve: load } = Promise.withResolvers<void>();
  await ann.route('**/*.js', async (route) => {
    await loaded;
    await route.continue();
  });
  await paste(ann, 'early.png');
  await write(ann, 'As soon as I had it');
  await expect(composer(ann)).toHaveText('');
  load();
  await expect(tiles(ann, 'As soon as I had it')).toHaveCount(1);

  await paste(ann, 'screenshot.png');
  await goTo('beta-feedback');
  await expect(attached(ann)).toHaveCount(0);
  await goTo('autumn-release');
  await expect(attached(ann)).toHaveCount(1);
  await attached(ann).hover();
  await ann.getByRole('button', { name: 'Remove screenshot.png' }).click();
  await expect(attached(ann)).toHaveCount(0);
});

test('after a reload a draft has its files, and names those that are lost', async ({ openAs, service }) => {
  const { id } = await startChannel(service);
  const ann = await openAs(undefined, `/${id}`);
  await pick(ann, text('whole.txt'));
  await seeToast(ann, 'File uploaded successfully');
  await ann.route(UPLOADS, () => undefined);
  await pick(ann, text('half.txt'));
  await expect(attached(ann).getByRole('progressbar', { name: 'Uploading half.txt' })).toBeVisible();
  ann.on('dialog', (dialog) => void dialog.accept());
  await ann.reload();

  await expect(attached(ann)).toHaveText([/whole\.txt/, /half\.txt.*Lost/]);
  await write(ann, 'The list');
  await seeToast(ann, 'half.txt');
  await expect(attached(ann)).toHaveCount(2);
  await attached(ann).last().hover();
  await ann.getByRole('button', { name: 'Remove half.txt' }).click();
  await composer(ann).press('Enter');
  await expect(tiles(ann, 'The list')).toHaveText([/whole\.txt/]);
});

test('what can’t be sent says why, and the other files go on', async ({ openAs, service }, testInfo) => {
  const { id } = await startChannel(service);
  const ann = await openAs(undefined, `/${id}`);
  const pathOf = (name: string) => testInfo.outputPath(name);
  const [huge, fake, empty] = [pathOf('huge.bin'), pathOf('x.png'), pathOf('empty.txt')];
  await writeFile(huge, '');
  await truncate(huge, 201 * 1024 * 1024);
  await writeFile(fake, 'no picture at all');
  await writeFile(empty, '');

  await pick(ann, [huge, fake, empty]);
  await seeToast(ann, 'huge.bin');
  await expect(attached(ann)).toHaveCount(2);
  await expect(composer(ann)).toBeFocused();
  await pick(
    ann,
    ['1', '2', '3', '4'].map((name) => text(`${name}.txt`)),
  );
  await seeToast(ann, 'You can attach up to 5 files per message.');
  await expect(attached(ann)).toHaveCount(2);
  expect(await drop(ann, '.messages', ['dropped.txt'])).toBe(true);
  await expect(attached(ann)).toHaveCount(3);
  // Beside the conversation nothing takes it, and the browser must not open it.
  expect(await drop(ann, 'halvio-left-bar, nav', ['beside.txt'])).toBe(true);
  await expect(attached(ann)).toHaveCount(3);
  await pick(ann, [text('4.txt'), text('5.txt')]);
  await ann.getByRole('button', { name: "You can't upload more than 5 files" }).hover();
  await expect(ann.locator('mat-tooltip-component')).toHaveText("You can't upload more than 5 files");
  await write(ann, 'All that was left');
  await expect(tiles(ann, 'All that was left')).toHaveText([
    /x\.png/,
    /empty\.txt/,
    /dropped\.txt/,
    /4\.txt/,
    /5\.txt/,
  ]);
});

test('a file that couldn’t start starts again with its message, and one that was folded away stays so', async ({
  openAs,
  service,
}) => {
  const { id } = await startChannel(service);
  const ann = await openAs(undefined, `/${id}`);
  await test.step('a file that couldn’t start is named, and starts again with the message', async () => {
    const isRefused = (body: string | null) => body?.includes('refused.txt') ?? false;
    await ann.route(/\/files\/initiate$/, (route, request) =>
      isRefused(request.postData()) ? route.fulfill({ status: 400, json: {} }) : route.continue(),
    );
    await pick(ann, [text('taken.txt'), text('refused.txt')]);
    await seeToast(ann, 'refused.txt');
    await expect(ann.getByRole('button', { name: 'Upload failed. Try again' })).toHaveCount(1);
    await ann.unrouteAll();
    await write(ann, 'Both of them');
    await expect(tiles(ann, 'Both of them')).toHaveText([/taken\.txt/, /refused\.txt/]);
  });

  await test.step('files that were folded away stay so', async () => {
    await pick(ann, await photo('big.jpg', 400, 400));
    await write(ann, 'Fold me');
    await expect(tiles(ann, 'Fold me').locator('img')).toBeVisible();
    const height = async () => (await row(ann, 'Fold me').boundingBox())?.height ?? 0;
    await row(ann, 'Fold me').getByRole('button', { name: 'big.jpg', expanded: true }).click();
    await expect.poll(height).toBeLessThan(120);
    await ann.reload();
    await expect(row(ann, 'Fold me')).toBeVisible();
    expect(await height()).toBeLessThan(120);
  });
});

test('files wait for a thread that doesn’t exist yet, unless they are changed meanwhile', async ({
  openAs,
  service,
}, testInfo) => {
  const { id, say, ben } = await startChannel(service);
  await say(ben, 'Who has the list?');
  const ann = await openAs(undefined, `/${id}`);
  await row(ann, 'Who has the list?').hover();
  await ann
    .getByRole('button', { name: /thread/i })
    .last()
    .click();
  const start = ann.locator('.input-area').last();
  await expect(start.locator('.ProseMirror')).toBeFocused();
  const list = testInfo.outputPath('list.txt');
  const attach = async () => {
    const chooser = ann.waitForEvent('filechooser');
    await start.getByRole('button', { name: 'Attach File' }).click();
    await ann.getByRole('menuitem', { name: 'Upload from computer' }).click();
    await (await chooser).setFiles(list);
    await expect(attached(ann)).toHaveCount(1);
  };
  await writeFile(list, 'Milk');
  // Browsers compare the times of changes by the second.
  await utimes(list, 0, 0);
  await attach();
  await writeFile(list, 'Milk, bread');
  await start.locator('.ProseMirror').pressSequentially('Here');
  await start.locator('.ProseMirror').press('Enter');
  await seeToast(ann, "list.txt can't be sent any more since it was changed. Attach it again.");
  await expect(ann).toHaveURL(/\/threads\//);
  await expect(start.locator('.ProseMirror')).toHaveText('Here');

  await attached(ann).hover();
  await ann.getByRole('button', { name: 'Remove list.txt' }).click();
  await expect(attached(ann)).toHaveCount(0);
  await attach();
  await start.locator('.ProseMirror').press('Enter');
  await expect(tiles(ann, 'Here').last()).toContainText('list.txt');
});
