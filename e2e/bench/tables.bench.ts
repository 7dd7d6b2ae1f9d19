import { expect, test } from '../support/fixtures';
import { scriptTimer } from './measures';

const FRAMES = 150;
const LONGEST_MS = 50;

test('measures a table of 5,000 rows', async ({ page, gallery }) => {
  await page.goto(`${gallery.url}/tables`);
  const table = page.getByRole('grid', { name: 'People' });
  await expect(table.getByRole('checkbox', { name: 'Select row' }).first()).toBeVisible();

  const measure = await scriptTimer(page);
  const frames: number[] = [];
  for (let frame = 1; frame <= FRAMES; frame++) {
    const scroll = (box: Element, share: number) => box.scrollTo(0, share * box.scrollHeight);
    frames.push(await measure(() => table.evaluate(scroll, frame / FRAMES)));
  }
  await expect(table.locator('[aria-rowindex="5001"]')).toBeInViewport();
  const all = table.getByRole('checkbox', { name: 'Select all rows' });
  const ticking = await measure(() => all.evaluate((box: HTMLElement) => box.click()));
  await expect(page.getByText('5000 people selected')).toBeVisible();

  const longest = Math.max(...frames);
  console.table({
    'script of a frame, scrolling through 5,000 rows': {
      median: frames.toSorted((a, b) => a - b)[FRAMES >> 1]?.toFixed(1),
      longest: longest.toFixed(1),
    },
    'script of ticking them all': { longest: ticking.toFixed(1) },
  });
  expect(Math.max(longest, ticking)).toBeLessThan(LONGEST_MS);
});
