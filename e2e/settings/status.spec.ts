import { Page } from '@playwright/test';

import { waitForScriptOf } from '../support/first-screen';
import { expect, test } from '../support/fixtures';
import { chatLink } from '../support/left-bar';
import { accountButton } from '../support/signed-in';

test.slow();

async function openStatus(page: Page) {
  await accountButton(page).click();
  await page.getByRole('menuitem', { name: "What's your status" }).click();
  return page.getByRole('dialog', { name: 'Your status' });
}

test('a status is chosen, changed and cleared, and others see it beside the name', async ({ openAs }) => {
  const page = await openAs('ben@northwind.example');
  const colleague = await openAs();
  await colleague
    .getByRole('navigation', { name: 'Spaces' })
    .getByRole('button', { name: /^Messages/ })
    .click();
  const row = chatLink(colleague, /^(Online|Offline) Ben Sato/);

  await waitForScriptOf(page, 'halvio-user-status-dialog');
  const dialog = await openStatus(page);
  // Not even the first letter comes too early.
  await page.keyboard.type('Tea');
  const text = dialog.getByRole('textbox', { name: 'Status text' });
  await expect(text).toHaveValue('Tea');
  await text.clear();
  await expect(dialog.getByRole('button', { name: 'Set status' })).toBeDisabled();
  await dialog.getByRole('button', { name: /^Lunch/ }).click();
  await expect(text).toBeFocused();
  await expect(dialog.getByRole('button', { name: /^Clear after/ })).toHaveText('1 hour');
  await page.keyboard.press('Enter');
  await expect(dialog).toBeHidden();
  await expect(row).toContainText(/Lunch, until \d\d:\d\d/);

  // The end stays when only the text changes.
  const own = page.getByRole('button', { name: 'Your status' });
  await own.click();
  await expect(dialog.getByRole('button', { name: /^Clear after/ })).toHaveText(/^\d\d:\d\d [AP]M$/);
  await text.fill('Lunch with Ana');
  await dialog.getByRole('button', { name: 'Choose emoji' }).click();
  await page.getByRole('combobox', { name: 'Search emoji' }).fill('pizza');
  await expect(page.getByRole('option', { name: /pizza/i }).first()).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog', { name: 'Emoji' })).toBeHidden();
  await dialog.getByRole('button', { name: 'Set status' }).click();
  await expect(row).toContainText(/Lunch with Ana, until \d\d:\d\d/);

  await own.click();
  await dialog.getByRole('button', { name: 'Clear status' }).click();
  await expect(row).not.toContainText('Lunch');
  await dialog.getByRole('button', { name: 'Vacation' }).click();
  await dialog.getByRole('button', { name: 'Set status' }).click();
  await expect(row).toContainText('Vacation');
  await expect(row).not.toContainText('until');
});
