import { Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';

import { expect, test } from '../support/fixtures';

const openPanel = async (page: Page) => {
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await page.getByRole('button', { name: 'Teammates', exact: true }).click();
  await expect(rowOf(page, 'Lars Winther')).toBeVisible();
};
const rowOf = (page: Page, name: string) =>
  page.getByRole('grid', { name: 'Teammates' }).getByRole('row').filter({ hasText: name });
const toggleAdmin = async (page: Page, command: string) => {
  await rowOf(page, 'Mara Okafor').getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('menuitem', { name: command }).click();
  await page.getByRole('dialog').getByRole('button', { name: command }).click();
};

test('what somebody may do for their teammates comes and goes with their role', async ({ openAs }) => {
  test.slow();
  const [ann, mara] = await Promise.all([openAs(), openAs('mara@northwind.example')]);
  await Promise.all([openPanel(ann), openPanel(mara)]);
  const choices = mara.getByRole('grid', { name: 'Teammates' }).getByRole('checkbox');
  const menus = mara.getByRole('grid', { name: 'Teammates' }).getByRole('button', { name: 'Actions' });
  await expect(choices).toHaveCount(0);
  await expect(menus).toHaveCount(0);

  await toggleAdmin(ann, 'Make Organization Admin');
  await expect(choices.first()).toBeVisible();
  await expect(menus.first()).toBeVisible();
  await mara.getByRole('button', { name: 'Security', exact: true }).click();
  await expect(mara.getByRole('heading', { name: 'Verification methods' })).toBeVisible();
  await toggleAdmin(ann, 'Remove as Organization Admin');
  await expect(rowOf(mara, 'Lars Winther')).toBeVisible();
  await expect(choices).toHaveCount(0);
  await expect(menus).toHaveCount(0);

  await mara.keyboard.press('Escape');
  await expect(mara.getByRole('button', { name: 'Northwind Labs' })).toBeFocused();
});

test('people are found, picked and exported in the order in which they were picked', async ({ openAs }) => {
  const page = await openAs();
  await openPanel(page);
  await page.getByPlaceholder('Search teammates').fill('engineer');
  await expect(rowOf(page, 'Ann Keller')).toHaveCount(0);
  for (const name of ['Tomasz', 'Lars', 'Ben Sato']) {
    const box = rowOf(page, name).getByRole('checkbox');
    // Not `check`, which expects the mark at once: the table sets it when it draws the row again.
    await box.click();
    await expect(box).toBeChecked();
  }
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export' }).click();
  const lines = (await readFile(await (await download).path(), 'utf8')).split('\n');
  expect(lines.map((line) => line.split(',')[1])).toEqual(['First Name', 'Tomasz', 'Lars', 'Ben']);
});
