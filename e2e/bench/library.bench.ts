import { writeFileSync } from 'node:fs';

import { LIBRARY, addFolder, addLibraryFile } from '../../service/library/testing';
import { PIXEL, signInForTest } from '../../service/testing';
import { test } from '../support/fixtures';
import { frameTimes, heapSize, lateFrames, median, ms, openingTime, scriptTimer } from './measures';

const FILES = 2000;
const MIB = 1024 * 1024;
const VIEWPORT = 'halvio-org-library-panel cdk-virtual-scroll-viewport';
const ROOT = 'halvio-library-breadcrumbs button';

test('measures a folder of the library with 2,000 files', async ({ openAs, service }) => {
  test.setTimeout(300_000);
  const ann = await signInForTest(service, 'ann@northwind.example');
  const folderId = await addFolder(ann, 'Archive');
  for (let number = 0; number < FILES; number += 20) {
    await Promise.all(
      Array.from({ length: 20 }, (_, index) =>
        addLibraryFile(ann, service.url, `file-${number + index}.png`, PIXEL, { folderId }),
      ),
    );
  }
  await ann.get(`${LIBRARY}/folders/${folderId}/items`);
  const page = await openAs();
  await page.getByRole('button', { name: 'Org Library', exact: true }).click();
  const folder = page.getByRole('button', { name: 'Open folder Archive' });
  await folder.click();
  await page.getByRole('button', { name: 'Open file-0.png', exact: true }).waitFor();

  const measure = await scriptTimer(page);
  const times: number[] = [];
  const scripts: number[] = [];
  for (let opening = 0; opening < 9; opening++) {
    await page.locator(ROOT).first().click();
    await folder.evaluate((element: HTMLElement) => (element.dataset['bench'] = 'archive'));
    await page.waitForTimeout(300);
    scripts.push(
      await measure(async () => times.push(await openingTime(page, '[data-bench="archive"]', ROOT))),
    );
    await page.waitForTimeout(300);
  }
  const frames = await frameTimes(page, VIEWPORT, 'nothing', { frames: 200, step: 120 });

  // Too large to be handed to the browser from memory.
  const large = test.info().outputPath('large.bin');
  writeFileSync(large, Buffer.alloc(50 * MIB, 1));
  const before = await heapSize(page);
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Upload files' }).click();
  await (await chooser).setFiles(large);
  await page.getByText('Uploaded 1 file').waitFor();
  console.table({
    'opening again': ms(median(times)),
    'script of opening again': ms(median(scripts)),
    'frames of scrolling that came late': lateFrames(frames),
    'memory, before and after uploading 50 MB': `${before}, ${await heapSize(page)}`,
  });
});
