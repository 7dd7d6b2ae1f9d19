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

test('teammates are found and managed by whoever may', async ({ openAs }) => {
  test.slow();
  const [ann, mara] = await Promise.all([openAs(), openAs('mara@northwind.example')]);
  await Promise.all([openPanel(ann), openPanel(mara)]);

  await test.step('people are found, picked and exported in the order in which they were picked', async () => {
    await ann.getByPlaceholder('Search teammates').fill('engineer');
    await expect(rowOf(ann, 'Ann Keller')).toHaveCount(0);
    for (const name of ['Tomasz', 'Lars', 'Ben Sato']) {
      const box = rowOf(ann, name).getByRole('checkbox');
      // Not `check`, which expects the mark at once: the table sets it when it draws the row again.
      await box.click();
      await expect(box).toBeChecked();
    }
    const download = ann.waitForEvent('download');
    await ann.getByRole('button', { name: 'Export' }).click();
    const lines = (await readFile(await (await download).path(), 'utf8')).split('\n');
    expect(lines.map((line) => line.split(',')[1])).toEqual(['First Name', 'Tomasz', 'Lars', 'Ben']);
    await ann.getByPlaceholder('Search teammates').fill('');
  });

  await test.step('what somebody may do for their teammates comes and goes with their role', async () => {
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
});
