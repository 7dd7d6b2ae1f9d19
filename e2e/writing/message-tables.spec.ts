import { Page } from '@playwright/test';

import { chatNamed, composer, row } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';

const cells = (page: Page) =>
  composer(page)
    .locator('tr')
    .evaluateAll((rows) => rows.map((tr) => [...tr.children].map((cell) => cell.textContent).join('|')));

test('a table is changed by pointer and by keyboard, taken back step by step, and arrives as written', async ({
  openAs,
  service,
}) => {
  const path = `/${chatNamed(service, 'autumn-release').id}`;
  const ann = await openAs(undefined, path);
  const text = composer(ann);
  await text.click();
  await text.pressSequentially('Who does what?');
  await ann.getByRole('button', { name: 'Table', exact: true }).click();
  for (const word of ['Who', 'What', 'When', 'Ann', 'Icons']) {
    await ann.keyboard.type(word);
    await ann.keyboard.press('Tab');
  }
  const written = ['Who|What|When', 'Ann|Icons|', '||'];
  expect(await cells(ann)).toEqual(written);

  // Neither the first row nor the first column is under the pointer here.
  await text.getByRole('cell', { name: 'Icons' }).hover();
  await expect(ann.getByRole('button', { name: 'Delete table' })).toBeVisible();
  await expect(ann.getByRole('button', { name: /^(Row|Column) actions$/ })).toHaveCount(0);

  await text.getByRole('columnheader', { name: 'What' }).hover();
  await ann.getByRole('button', { name: 'Column actions' }).click();
  await ann.getByRole('menuitem', { name: 'Delete column' }).click();
  await expect.poll(() => cells(ann)).toEqual(['Who|When', 'Ann|', '|']);
  await text.getByRole('cell', { name: 'Ann' }).hover();
  await ann.getByRole('button', { name: 'Row actions' }).click();
  await expect(ann.getByRole('menuitem', { name: 'Toggle header row' })).toHaveCount(0);
  await ann.getByRole('menuitem', { name: 'Add row above' }).click();
  await expect.poll(() => cells(ann)).toEqual(['Who|When', '|', 'Ann|', '|']);
  // The change has taken the handles away, and the text has the focus again.
  await expect(ann.getByRole('button', { name: 'Delete table' })).toHaveCount(0);
  await expect(text).toBeFocused();

  await ann.getByRole('button', { name: 'Table actions' }).focus();
  await ann.keyboard.press('Enter');
  await ann.getByRole('menuitem', { name: 'Add row above' }).press('ArrowUp');
  await ann.keyboard.press('ArrowUp');
  await ann.keyboard.press('ArrowUp');
  await expect(ann.getByRole('menuitem', { name: 'Delete row' })).toBeFocused();
  await ann.keyboard.press('Enter');
  await expect.poll(() => cells(ann)).toEqual(['Who|When', '|', '|']);
  await expect(text).toBeFocused();

  await ann.keyboard.press('Control+z');
  await ann.keyboard.press('Control+z');
  await expect.poll(() => cells(ann)).toEqual(['Who|When', 'Ann|', '|']);
  await ann.keyboard.press('Control+z');
  await expect.poll(() => cells(ann)).toEqual(written);

  // The handles leave with their table, although the pointer stays where it is.
  await text.getByRole('cell', { name: 'Icons' }).hover();
  await expect(ann.getByRole('button', { name: 'Delete table' })).toBeVisible();
  await text.press('Enter');
  await expect(ann.getByRole('button', { name: 'Delete table' })).toHaveCount(0);
  const arrived = row(ann, 'Who does what?').locator('tr');
  await expect(arrived).toHaveText(['WhoWhatWhen', 'AnnIcons', '']);
  await expect(text).toHaveText('');
});
