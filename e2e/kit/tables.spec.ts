import type { Page } from '@playwright/test';

import { findingsInBothThemes } from '../support/accessibility-findings';
import { expect, test } from '../support/parts';

const OWNER = 'Mara Okafor';

test.beforeEach(({ show }) => show('tables'));

const rowOf = (page: Page, name: string) =>
  page.getByRole('row').filter({ has: page.getByText(name, { exact: true }) });

test('tables have no accessibility finding', async ({ page }) => {
  // Not `check()`: once ticked, the box has another name, and the next row's is looked at.
  await page.getByRole('checkbox', { name: 'Select row' }).first().click();
  await expect(page.getByText('1 person selected')).toBeVisible();
  await expect(page.locator('.selection-toolbar .fade')).toHaveCSS('opacity', '1');
  expect(await findingsInBothThemes(page)).toEqual([]);
  await page.getByRole('button', { name: 'Show none' }).click();
  await expect(page.getByText('Nobody is here yet')).toBeVisible();
  expect(await findingsInBothThemes(page)).toEqual([]);
});

test('the same people stay ticked when their table is sorted', async ({ page }) => {
  const table = page.getByRole('grid', { name: 'People' });
  const heading = table.getByRole('columnheader', { name: 'Name' });
  await expect(heading).toHaveAttribute('aria-sort', 'ascending');
  await rowOf(page, 'Ann Keller').getByRole('checkbox').click();
  await rowOf(page, 'Ann Keller 1083').getByRole('checkbox').click();

  await table.evaluate((element) => element.scrollTo(0, 100_000));
  await heading.getByRole('button').press('Enter');
  await expect(heading).toHaveAttribute('aria-sort', 'descending');
  await expect(page.locator('[aria-rowindex="2"]')).toBeInViewport();
  await expect(page.getByRole('checkbox', { name: 'Deselect row' })).toHaveCount(0);
  await page.getByRole('button', { name: 'Message' }).click();
  await expect(page.getByText('message: Ann Keller, Ann Keller 1083', { exact: true })).toBeVisible();

  await table.getByRole('checkbox', { name: 'Select all rows' }).click();
  await expect(page.getByText('5000 people selected')).toBeVisible();
  // The owner is selected, too.
  const remove = page.getByRole('button', { name: 'Remove' });
  await remove.hover();
  await expect(page.locator('.mat-mdc-tooltip')).toHaveText('The owner has to stay');
  await remove.press('Enter');
  await expect(page.getByText(/^remove/)).toHaveCount(0);
});

test('cells are edited in a dialog by keyboard alone', async ({ page }) => {
  await page.getByRole('button', { name: 'Edit in a dialog' }).press('Enter');
  const dialog = page.getByRole('dialog');
  const field = dialog.getByRole('textbox');
  await dialog.getByRole('gridcell', { name: 'p0', exact: true }).focus();
  await page.keyboard.press('ArrowRight');
  await expect(dialog.getByRole('gridcell', { name: OWNER })).toBeFocused();

  await page.keyboard.press('F2');
  await expect(field).toHaveValue(OWNER);
  await page.keyboard.type('Mara O.');
  await page.keyboard.press('Enter');
  await expect(field).toHaveValue('Ben Okafor');
  await page.keyboard.type('Benjamin');
  // The address in the next cell can't be edited, so the focus goes on to the next row.
  await page.keyboard.press('Tab');
  await expect(field).toHaveValue('Lars Okafor');
  await page.keyboard.type('Nobody');
  await page.keyboard.press('Escape');

  await expect(field).toHaveCount(0);
  await expect(dialog.getByRole('gridcell', { name: 'Lars Okafor' })).toBeFocused();
  await expect(dialog.getByText('2 edits: p0 name "Mara O.", p1 name "Benjamin"')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
});

test('an edit goes on at the next row, wherever its owner and the scroll bar have moved it', async ({
  page,
}) => {
  // The whole heading can be clicked, not just its text.
  await page.getByRole('columnheader', { name: 'E-mail' }).click();
  const table = page.getByRole('grid', { name: 'People' });
  const field = table.getByRole('textbox');
  await table.getByRole('gridcell', { name: 'p0@northwind.example' }).dblclick();
  await expect(field).toBeFocused();
  await page.keyboard.type('zoe@northwind.example');
  await page.keyboard.press('Enter');
  await expect(page.getByText('email: zoe@northwind.example')).toBeVisible();
  // The saved row is now the last one.
  for (let number = 1000; number < 1010; number++) {
    await expect(field).toHaveValue(`p${number}@northwind.example`);
    await expect(field).toBeFocused();
    await expect(field).toBeInViewport({ ratio: 1 });
    await page.keyboard.press('Enter');
  }

  await expect(field).toHaveValue('p100@northwind.example');
  await page.keyboard.type('nobody');
  await table.evaluate((element) => element.scrollTo(0, 100_000));
  await expect(field).toHaveCount(0);
  await expect(page.getByText('nobody')).toHaveCount(0);
  await expect(page.getByText('email: zoe@northwind.example')).toBeVisible();
});

test('a press elsewhere saves a cell, and keys that compose a word are no commands', async ({ page }) => {
  await page.getByRole('button', { name: 'Edit in a dialog' }).click();
  const dialog = page.getByRole('dialog');
  const field = dialog.getByRole('textbox');
  await dialog.getByRole('gridcell', { name: OWNER }).dblclick();
  await field.fill('真');
  for (const key of ['Enter', 'Escape', 'Tab']) {
    await field.dispatchEvent('keydown', { key, isComposing: true, bubbles: true });
  }
  await expect(field).toHaveValue('真');
  // The menu for its text comes from the browser, or from the desktop app, which listens at the document.
  const reached = page.evaluate(
    () => new Promise((resolve) => document.addEventListener('contextmenu', resolve, { once: true })),
  );
  await field.click({ button: 'right' });
  await reached;
  await expect(page.getByRole('menu')).toHaveCount(0);
  await field.click();
  await expect(field).toBeFocused();
  await dialog.getByRole('heading').click();
  await expect(dialog.getByText('1 edits: p0 name "真"')).toBeVisible();
});

test('the menu of a row opens by button, right click and keyboard, and says what is not allowed', async ({
  page,
}) => {
  await page.getByRole('columnheader', { name: 'E-mail' }).getByRole('button').click();
  const row = rowOf(page, OWNER);
  const button = row.getByRole('button', { name: 'Actions' });
  const menu = page.getByRole('menu');
  const reason = page.locator('.mat-mdc-tooltip', { hasText: 'The owner has to stay' });
  const ways: [string, () => Promise<void>][] = [
    ['button', () => button.click()],
    ['right click', () => row.getByText('p0@northwind.example').click({ button: 'right' })],
    ['key on the button', () => button.press('Enter')],
    ['menu key', () => row.getByRole('gridcell').nth(2).press('Shift+F10')],
  ];
  for (const [way, open] of ways) {
    await open();
    await expect(menu, way).toBeVisible();
    await page.keyboard.press('End');
    await expect(menu.getByRole('menuitem', { name: 'Remove' }), way).toBeFocused();
    await expect(reason, way).toBeVisible();
    await page.keyboard.press('Enter');
    await expect(page.getByText('Nothing was done yet'), way).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(menu, way).toHaveCount(0);
    await expect(row.locator(':focus'), way).toHaveCount(1);
  }
  await button.press('Enter');
  await menu.getByRole('menuitem', { name: 'Ask Mara' }).press('Enter');
  await expect(page.getByText(`assign: ${OWNER}`)).toBeVisible();

  // After a row has been removed by keyboard, the next one has the focus.
  const second = page.locator('[aria-rowindex="3"]');
  await expect(second).toContainText('p1000@northwind.example');
  await second.getByRole('button', { name: 'Actions' }).press('Enter');
  await menu.getByRole('menuitem', { name: 'Remove' }).press('Enter');
  await expect(second).toContainText('p1001@northwind.example');
  await expect(second.getByRole('button', { name: 'Actions' })).toBeFocused();
});

test('the keyboard goes through 5,000 rows, also after they were scrolled away', async ({ page }) => {
  const table = page.getByRole('grid', { name: 'People' });
  await expect(table).toHaveAttribute('aria-rowcount', '5001');
  const focused = page.locator('[role=row]:has(:focus)');
  await table.getByRole('gridcell', { name: 'Ann Keller', exact: false }).first().focus();
  await page.keyboard.press('Control+End');
  await expect(focused).toHaveAttribute('aria-rowindex', '5001');
  await expect(focused).toBeInViewport();

  await table.evaluate((element) => element.scrollTo(0, 0));
  await expect(rowOf(page, 'Ann Keller')).toBeVisible();
  await expect(focused).toHaveCount(0);
  await page.keyboard.press('ArrowUp');
  await expect(focused).toHaveAttribute('aria-rowindex', '5000');
  await expect(focused).toBeInViewport();

  await page.keyboard.press('Control+Home');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(page.getByText('open: Ann Keller', { exact: true })).toBeVisible();
});

test('says why there are no rows', async ({ page }) => {
  const states = {
    none: 'Nobody is here yet',
    'nothing found': 'No results for "Zacharias"',
    loading: 'Loading',
  };
  for (const [name, text] of Object.entries(states)) {
    await page.getByRole('button', { name: `Show ${name}` }).click();
    await expect(page.getByRole('status').filter({ hasText: text })).toBeVisible();
    await expect(page.getByRole('gridcell')).toHaveCount(0);
  }
  await page.getByRole('button', { name: 'Show rows' }).click();
  await expect(rowOf(page, 'Ann Keller')).toBeVisible();
});

test('a narrow window keeps the actions in reach', async ({ page }) => {
  await page.setViewportSize({ width: 400, height: 700 });
  await expect(page.getByRole('button', { name: 'Actions' }).first()).toBeInViewport({ ratio: 1 });
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(400);
  // The last column comes into view under its heading.
  await page.getByText('p27', { exact: true }).scrollIntoViewIfNeeded();
  const heading = await page.getByRole('columnheader', { name: 'Number' }).boundingBox();
  const cell = await page.getByRole('gridcell', { name: 'p27', exact: true }).boundingBox();
  expect(cell?.x).toBe(heading?.x);
});
