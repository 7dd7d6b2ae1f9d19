import { Page } from '@playwright/test';

import type { TodoGroup } from '@common/protocol/todo-records';

import { signInForTest } from '../../service/testing';
import { test } from '../support/fixtures';
import { heapSize, lateFrames, median, ms, openingTime, scriptTimer } from './measures';

const TODOS = 500;
const OPENINGS = 50;
const BUTTON = 'halvio-right-nav [data-bench="to-dos"]';

/** Reads all pages, as they are after somebody has looked at the end of the list. */
async function readAll(page: Page): Promise<void> {
  const sentinel = page.locator('halvio-todos-sidebar .sentinel').first();
  while (await sentinel.count()) {
    await sentinel.evaluate((end) => end.scrollIntoView());
    await page.waitForTimeout(50);
  }
}

/** The time between frames while a card is dragged down and up again. */
async function dragFrames(page: Page): Promise<number[]> {
  const card = page.locator('halvio-todo-card').nth(2);
  await card.hover();
  await card.locator('[halvioGrip="Move To Do"]').hover();
  const { x = 0, y = 0 } = (await card.boundingBox()) ?? {};
  await page.evaluate(() => {
    const times: number[] = [];
    Object.assign(window, { frameTimes: times });
    let last = performance.now();
    requestAnimationFrame(function next(now) {
      times.push(now - last);
      last = now;
      requestAnimationFrame(next);
    });
  });
  await page.mouse.down();
  await page.mouse.move(x + 100, y + 400, { steps: 60 });
  await page.mouse.move(x + 100, y, { steps: 60 });
  await page.mouse.up();
  return page.evaluate(() => (window as unknown as { frameTimes: number[] }).frameTimes);
}

test('measures the panel with 500 to-dos', async ({ openAs, service }) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const [group] = await ann.get<TodoGroup[]>('api/v1/todogroups');
  for (let number = 1; number <= TODOS; number++) {
    await ann.send('POST', `api/v1/todogroups/${group?.id}/todos`, {
      type: 'Plain',
      orgId: ann.orgId,
      position: { anchor: 'First' },
      tasks: [{ text: `To do ${number}` }, ...(number % 3 ? [] : [{ text: 'And another one' }])],
    });
  }
  const page = await openAs();
  const button = page.getByRole('button', { name: /^To Dos/ });
  await button.evaluate((element: HTMLElement) => (element.dataset['bench'] = 'to-dos'));
  await button.click();
  await readAll(page);
  await button.click();

  const measure = await scriptTimer(page);
  const times: number[] = [];
  const scripts: number[] = [];
  for (let opening = 0; opening < 9; opening++) {
    scripts.push(await measure(async () => times.push(await openingTime(page, BUTTON, 'halvio-todo-card'))));
    await page.waitForTimeout(400);
    await button.click();
    await page.waitForTimeout(400);
  }
  await button.click();
  const frames = await dragFrames(page);
  const before = await heapSize(page);
  for (let opening = 0; opening < 2 * OPENINGS; opening++) {
    await button.click();
    await page.waitForTimeout(100);
  }
  console.table({
    'first screen': ms(median(times)),
    'script of the first screen': ms(median(scripts)),
    'frames of a drag that came late': lateFrames(frames),
    'memory, before and after 50 openings': `${before}, ${await heapSize(page)}`,
  });
});
