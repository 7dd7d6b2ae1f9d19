import { Locator, Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { expectLive } from '../support/signed-in';
import { startChannel } from '../support/start-channel';

const panel = (page: Page) => page.getByRole('complementary', { name: 'To Dos' });
async function openPanel(page: Page) {
  await expectLive(page);
  await page.getByRole('button', { name: /^To Dos/ }).click();
}
const group = (page: Page, name: string) => panel(page).getByRole('region', { name }).first();
const texts = (cards: Locator) =>
  cards
    .getByRole('textbox', { name: 'Edit task text' })
    .evaluateAll((fields) => fields.map((field) => (field as HTMLTextAreaElement).value));

/** Drags by the handle that shows when the row is pointed at, to a place beside another one. */
async function drag(page: Page, row: Locator, handle: string, target: Locator, side: 'above' | 'below') {
  await row.hover();
  await row.locator(handle).first().hover();
  await page.mouse.down();
  const { x = 0, y = 0, height = 0 } = (await target.boundingBox()) ?? {};
  const [start, end] = side === 'above' ? [y + 16, y + 4] : [y + height - 16, y + height - 4];
  await page.mouse.move(x + 60, start, { steps: 8 });
  await page.mouse.move(x + 60, end, { steps: 4 });
  await page.mouse.up();
}

test('makes a to-do from a message and leads back to it, until it is deleted', async ({
  openAs,
  service,
}) => {
  const { id, messages, ben, say, newest } = await startChannel(service);
  await say(ben, 'Could you look over the notes?');
  const page = await openAs('ann@northwind.example', `/${id}`);
  await page.getByRole('article').filter({ hasText: 'look over' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Create To Do' }).click();
  await expect(page.getByRole('textbox', { name: 'Add To Do' })).toBeFocused();
  await page.keyboard.type('Read the notes');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('Answer Ben');
  await page.keyboard.press('Enter');

  await group(page, 'General').scrollIntoViewIfNeeded();
  const source = page.getByRole('button', { name: /Ben Sato.*look over the notes/ });
  const card = panel(page).locator('halvio-todo-card').filter({ has: source });
  await expect.poll(() => texts(card)).toEqual(['Read the notes', 'Answer Ben']);

  await page.getByRole('navigation', { name: 'Activity' }).getByRole('link').click();
  await expect(page).toHaveURL(/activity/);
  await source.click();
  await expect(page).toHaveURL(new RegExp(id));
  await expect(page.getByRole('article').filter({ hasText: 'look over' })).toBeInViewport();

  await ben.send('DELETE', `${messages}/${(await newest())?.id}`);
  await expect(panel(page).getByText('Message has been deleted')).toBeVisible();
});

test('shows every tick, line and move at once, in all windows of the person', async ({ openAs }) => {
  test.slow();
  const [page, other] = [await openAs(), await openAs()];
  for (const window of [page, other]) {
    // High enough for all that is dragged, because lists scroll by themselves at their edges.
    await window.setViewportSize({ width: 1280, height: 1100 });
    await openPanel(window);
    // What lies far below isn't drawn. The other window follows.
    const collapse = group(window, 'Autumn release').getByRole('button', { name: 'Collapse group' });
    if (window === page) {
      await collapse.click();
    }
    await expect(collapse).toHaveCount(0);
    await group(window, 'Offsite in Porto').scrollIntoViewIfNeeded();
    await expect(group(window, 'Offsite in Porto').locator('halvio-todo-card')).toHaveCount(2);
  }
  const offsite = group(page, 'Offsite in Porto');
  const cards = offsite.locator('halvio-todo-card');
  const inBoth = async (name: string, expected: readonly string[]) => {
    for (const window of [page, other]) {
      await expect.poll(() => texts(group(window, name).locator('halvio-todo-card'))).toEqual(expected);
    }
  };

  // A task moves into another card, and then the card above the first one.
  const task = cards.first().locator('halvio-todo-task').nth(1);
  await drag(page, task, '[mattooltip="Move task"]', cards.nth(1), 'below');
  await inBoth('Offsite in Porto', [
    'Book the train',
    'Reserve the long table',
    'Collect ideas for the second day',
    'Ask who needs a single room',
  ]);
  await drag(page, cards.nth(1), '[mattooltip="Move To Do"]', cards.first(), 'above');
  await inBoth('Offsite in Porto', [
    'Collect ideas for the second day',
    'Ask who needs a single room',
    'Book the train',
    'Reserve the long table',
  ]);

  // Tasks are written one after the other, between two others.
  await cards.first().getByRole('textbox').first().click();
  await page.keyboard.press('End');
  for (const text of ['Ask for maps', 'Ask for a guide']) {
    await page.keyboard.press('Shift+Enter');
    await page.keyboard.type(text);
  }
  await page.keyboard.press('Enter');
  await inBoth('Offsite in Porto', [
    'Collect ideas for the second day',
    'Ask for maps',
    'Ask for a guide',
    'Ask who needs a single room',
    'Book the train',
    'Reserve the long table',
  ]);

  // What is done leaves after a moment.
  for (const tick of await cards.nth(1).getByRole('checkbox').all()) {
    await tick.click();
  }
  await expect(cards).toHaveCount(1, { timeout: 10_000 });
  await page.getByRole('button', { name: 'Show completed' }).click();
  const completed = panel(page).getByRole('region', { name: 'Completed' });
  await completed.scrollIntoViewIfNeeded();
  await expect.poll(() => texts(completed.locator('halvio-todo-card'))).toContain('Reserve the long table');

  const release = group(page, 'Autumn release');
  await drag(page, offsite, '[mattooltip="Move group"]', release, 'above');
  await page.reload();
  for (const window of [page, other]) {
    await expect(panel(window).getByRole('region').nth(1)).toHaveAccessibleName('Offsite in Porto');
  }
});
