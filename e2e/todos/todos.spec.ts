import { Locator, Page } from '@playwright/test';

import type { Todo, TodoGroup } from '@common/protocol/todo-records';

import { signInForTest } from '../../service/testing';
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

/**
 * Drags by the handle that shows when the row is pointed at, to a place beside another one. `meanwhile` happens
 * before it is dropped.
 */
async function drag(
  page: Page,
  row: Locator,
  handle: string,
  target: Locator,
  side: 'above' | 'below',
  meanwhile?: () => Promise<unknown>,
) {
  await row.hover();
  await row.locator(handle).first().hover();
  await page.mouse.down();
  const { x = 0, y = 0, height = 0 } = (await target.boundingBox()) ?? {};
  const [start, end] = side === 'above' ? [y + 16, y + 4] : [y + height - 16, y + height - 4];
  await page.mouse.move(x + 60, start, { steps: 8 });
  await page.mouse.move(x + 60, end, { steps: 4 });
  await meanwhile?.();
  await page.mouse.up();
}

/** High enough for the whole list. A scrolled one moves when a drag begins, since a card leaves only a bar behind. */
const TALL = { width: 1280, height: 1000 };

/** Collapses the long group, which would push the others out of sight. */
test.beforeEach(({ service }) =>
  service.context.db.run(
    `UPDATE todo_groups SET look = json_patch(look, '{"isPendingCollapsed":true}') WHERE text = 'Autumn release'`,
  ),
);

test('moves tasks, to-dos and groups in all windows of the person', async ({ openAs }) => {
  const windows = [await openAs(), await openAs()] as const;
  await Promise.all(windows.map(openPanel));
  const [page] = windows;
  await page.setViewportSize(TALL);
  await expect(group(page, 'Autumn release')).toContainText('30 not due yet');
  const offsite = group(page, 'Offsite in Porto');
  const cards = offsite.locator('halvio-todo-card');
  const inBoth = async (...expected: readonly string[]) => {
    for (const window of windows) {
      const shown = group(window, 'Offsite in Porto').locator('halvio-todo-card');
      await expect.poll(() => texts(shown)).toEqual(expected);
    }
  };
  await inBoth(
    'Book the train',
    'Ask who needs a single room',
    'Reserve the long table',
    'Collect ideas for the second day',
  );

  const task = cards.first().locator('halvio-todo-task').nth(1);
  await drag(page, task, '[halvioGrip="Move task"]', cards.nth(1), 'below');
  await inBoth(
    'Book the train',
    'Reserve the long table',
    'Collect ideas for the second day',
    'Ask who needs a single room',
  );
  await drag(page, cards.nth(1), '[halvioGrip="Move To Do"]', cards.first(), 'above');
  await inBoth(
    'Collect ideas for the second day',
    'Ask who needs a single room',
    'Book the train',
    'Reserve the long table',
  );
  const handle = cards.first().getByRole('button', { name: 'Move To Do' });
  await handle.press('ArrowDown');
  await inBoth(
    'Book the train',
    'Reserve the long table',
    'Collect ideas for the second day',
    'Ask who needs a single room',
  );
  await expect(cards.nth(1).getByRole('button', { name: 'Move To Do' })).toBeFocused();
  await drag(page, offsite, '[halvioGrip="Move group"]', group(page, 'Autumn release'), 'above');
  await page.reload();
  for (const window of windows) {
    await expect(panel(window).getByRole('region').nth(1)).toHaveAccessibleName('Offsite in Porto');
  }
});

test('moves what was taken, though others come while it is dragged', async ({ openAs, service }) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const groups = await ann.get<readonly TodoGroup[]>('api/v1/todogroups');
  const offsite = groups.find(({ text }) => text === 'Offsite in Porto');
  const page = await openAs();
  await page.setViewportSize(TALL);
  await openPanel(page);
  const cards = group(page, 'Offsite in Porto').locator('halvio-todo-card');
  await expect(cards).toHaveCount(2);
  await drag(page, cards.nth(1), '[halvioGrip="Move To Do"]', cards.first(), 'above', async () => {
    const arrival = page.waitForResponse(/todos\/[\w-]+$/);
    await ann.send('POST', `api/v1/todogroups/${offsite?.id}/todos`, {
      type: 'Plain',
      orgId: ann.orgId,
      position: { anchor: 'First' },
      tasks: [{ text: 'Pack' }],
    });
    await (await arrival).finished();
  });
  await expect
    .poll(() => texts(cards))
    .toEqual([
      'Collect ideas for the second day',
      'Pack',
      'Book the train',
      'Ask who needs a single room',
      'Reserve the long table',
    ]);

  const names = () =>
    panel(page)
      .getByRole('region')
      .evaluateAll((regions) => regions.map((region) => region.getAttribute('aria-label')));
  const moved = group(page, 'Offsite in Porto');
  await drag(page, moved, '[halvioGrip="Move group"]', group(page, 'Autumn release'), 'above', async () => {
    const arrival = page.waitForResponse(/todogroups$/);
    await ann.send('POST', 'api/v1/todogroups', { text: 'Trip' });
    await (await arrival).finished();
  });
  await expect.poll(names).toEqual(['Trip', 'General', 'Offsite in Porto', 'Autumn release']);
});

test('what is written stays in its task while another device changes the to-dos, or goes nowhere', async ({
  openAs,
  service,
}) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const groups = await ann.get<readonly TodoGroup[]>('api/v1/todogroups');
  const path = `api/v1/todogroups/${groups.find(({ text }) => text === 'Offsite in Porto')?.id}`;
  const [todo] = await ann.get<readonly Todo[]>(`${path}/todos?status=Pending`);
  const [train, room, table] = todo?.tasks.map(({ id }) => id) ?? [];
  const page = await openAs();
  await page.setViewportSize(TALL);
  await openPanel(page);
  const offsite = group(page, 'Offsite in Porto');
  const card = offsite.locator('halvio-todo-card').first();
  const fields = card.getByRole('textbox');

  // The line of a new task moves.
  await fields.nth(1).click();
  await page.keyboard.press('End');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('Pack ');
  await ann.send('POST', `${path}/todos/${todo?.id}/tasks/reorder`, { taskIds: [table, train, room] });
  await expect(fields.first()).toHaveValue('Reserve the long table');
  await page.keyboard.type('the map');
  const saving = page.waitForResponse(/\/tasks$/);
  await page.keyboard.press('Enter');
  await saving;
  await expect
    .poll(() => texts(card))
    .toEqual(['Reserve the long table', 'Book the train', 'Pack the map', 'Ask who needs a single room']);

  // A finished group leaves once nobody writes in it.
  await fields.first().click();
  await page.keyboard.press('Home');
  await page.keyboard.type('First ');
  await expect(card.getByText('Shift+Enter')).toBeVisible();
  await ann.send('POST', `${path}/complete`);
  await expect(card.getByRole('checkbox', { checked: true })).toHaveCount(4);
  await page.keyboard.type('of all: ');
  await page.getByRole('textbox', { name: /^Message/ }).click();
  await expect(offsite).toHaveCount(0);
  await page.getByRole('button', { name: 'Show completed' }).click();
  await expect(fields.first()).toHaveValue('First of all: Reserve the long table');

  await fields.first().click();
  await page.keyboard.type('The rest ');
  const before = await texts(panel(page));
  await ann.send('DELETE', `${path}?cascade=true`);
  await expect(offsite).toHaveCount(0);
  await page.keyboard.type('of this');
  await page.keyboard.press('Enter');
  expect(before).toEqual(expect.arrayContaining(await texts(panel(page))));
  await expect(page.getByRole('menu').or(page.getByRole('dialog'))).toHaveCount(0);

  // A finished group also stays for a new to-do. If it is deleted, the field for all groups has what was written.
  const release = group(page, 'Autumn release');
  const releasePath = `api/v1/todogroups/${groups.find(({ text }) => text === 'Autumn release')?.id}`;
  const field = panel(page).getByRole('textbox', { name: 'Add To Do' });
  await release.getByRole('button', { name: 'Add to do' }).click();
  await expect(field).toBeFocused();
  await page.keyboard.type('Buy ');
  await expect(release.locator('halvio-todo-card').first()).toBeVisible();
  await ann.send('POST', `${releasePath}/complete`);
  await expect(release.locator('halvio-todo-card')).toHaveCount(0);
  await page.keyboard.type('bread');
  await ann.send('DELETE', `${releasePath}?cascade=true`);
  await expect(release).toHaveCount(0);
  await expect(field).toHaveValue('Buy bread');

  // That field goes with the first group of one's own, but not with what is written in it.
  await field.click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and ');
  const creation = await ann.send('POST', 'api/v1/todogroups', { text: 'Trip' });
  await expect(group(page, 'Trip')).toBeVisible();
  await page.keyboard.type('milk');
  await page.keyboard.press('Enter');
  await expect.poll(() => texts(panel(page))).toContain('Buy bread and milk');
  await expect(field).toBeFocused();
  const composer = page.getByRole('textbox', { name: /^Message/ });
  await composer.click();
  await expect(field).toHaveCount(0);
  await ann.send('DELETE', `api/v1/todogroups/${creation.headers.get('location')?.split('/').at(-1)}`);
  await expect(field).toBeVisible();
  await expect(composer).toBeFocused();
});

test('keeps the name of a group that could not be saved, and leaves the focus where it is', async ({
  openAs,
}) => {
  const page = await openAs();
  await openPanel(page);
  await page.route('**/todogroups', (route) =>
    route.request().method() === 'GET' ? route.continue() : route.abort(),
  );
  await page.getByRole('button', { name: 'New group' }).click();
  const name = page.getByRole('textbox', { name: 'New group name' });
  await page.keyboard.type('Tr');
  // This is all that a field hears while somebody looks at another window.
  await name.dispatchEvent('blur');
  await page.keyboard.type('ip');
  const composer = page.getByRole('textbox', { name: /^Message/ });
  await composer.click();
  const again = panel(page).getByRole('button', { name: 'Try again' });
  await expect(again).toBeVisible();
  await page.keyboard.type('See you');
  await expect(composer).toHaveText('See you');

  await name.click();
  await composer.click();
  await expect(name).toHaveValue('Trip');
  await page.unroute('**/todogroups');
  await again.click();
  await expect(group(page, 'Trip')).toBeVisible();
  await expect(name).toHaveCount(0);
});

test('to-dos outlast the message that they were made from, an outage, and their end', async ({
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
  const made = panel(page).locator('halvio-todo-card').filter({ has: source });
  await expect.poll(() => texts(made)).toEqual(['Read the notes', 'Answer Ben']);

  await page.getByRole('navigation', { name: 'Activity' }).getByRole('link').click();
  await expect(page).toHaveURL(/activity/);
  await source.click();
  await expect(page).toHaveURL(new RegExp(id));
  await expect(page.getByRole('article').filter({ hasText: 'look over' })).toBeInViewport();

  await ben.send('DELETE', `${messages}/${(await newest())?.id}`);
  await expect(panel(page).getByText('Message has been deleted')).toBeVisible();

  // What is written is kept while nothing can be saved, and what is done leaves.
  const cards = group(page, 'Offsite in Porto').locator('halvio-todo-card');
  const card = cards.nth(1);
  const fields = card.getByRole('textbox');
  const lines = () => fields.evaluateAll((all) => all.map((field) => (field as HTMLTextAreaElement).value));

  await page.route('**/todogroups/**', (route) =>
    route.request().method() === 'GET' ? route.continue() : route.abort(),
  );
  await fields.first().click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and the third');
  for (const text of ['Ask for maps', 'Ask for a guide']) {
    await page.keyboard.press('Shift+Enter');
    await page.keyboard.type(text);
  }
  await page.keyboard.press('Enter');
  const written = ['Collect ideas for the second day and the third', 'Ask for maps', 'Ask for a guide'];
  const again = card.getByRole('button', { name: 'Try again' });
  await expect(again).toHaveCount(3);
  expect(await lines()).toEqual(written);

  await page.unroute('**/todogroups/**');
  await fields.first().press('Enter');
  await expect(again).toHaveCount(2);
  for (const left of [1, 0]) {
    await again.first().click();
    await expect(again).toHaveCount(left);
  }
  await page.reload();
  await expect.poll(lines).toEqual(written);

  for (const tick of (await card.getByRole('checkbox').all()).slice(1)) {
    await tick.click();
  }
  await fields.first().click();
  await expect(card.getByText('Shift+Enter')).toBeVisible();
  await fields.first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Mark as completed' }).click();
  await expect(cards).toHaveCount(1);
  // The next blank ticks the neighbour, and opens no menu.
  await expect(cards.getByRole('checkbox').last()).toBeFocused();
  await page.getByRole('button', { name: 'Show completed' }).click();
  const completed = panel(page).getByRole('region', { name: 'Completed' });
  await expect.poll(() => texts(completed.locator('halvio-todo-card'))).toEqual(written);
});
