import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { accountButton } from '../support/signed-in';
import { seeToast } from '../support/toast';

test.slow();

async function openSettings(page: Page, name: string) {
  await accountButton(page).click();
  await page.getByRole('menuitem', { name: 'Account settings' }).click();
  const settings = page.getByRole('dialog', { name: 'Account Settings' });
  await settings.getByRole('button', { name, exact: true }).click();
  return settings;
}

test('preferences hold at once, spring back when they cannot be saved, and shape the chat', async ({
  openAs,
}) => {
  const page = await openAs();
  const settings = await openSettings(page, 'Preferences');
  for (const name of ['pizza', 'rocket', 'northwind']) {
    await settings.getByRole('button', { name: 'Add emoji' }).click();
    await page.getByRole('combobox', { name: 'Search emoji' }).fill(name);
    await page.getByRole('option', { name, exact: false }).first().click();
    await expect(settings.getByText(`:${name}:`)).toBeVisible();
  }
  await expect(settings.getByRole('button', { name: 'Add emoji' })).toBeHidden();

  const motion = settings.getByRole('checkbox', { name: 'Reduce Motion' });
  const refusal = Promise.withResolvers<void>();
  await page.route('**/person/settings', async (route) => {
    await refusal.promise;
    await route.fulfill({ status: 400, body: '{}' });
  });
  await motion.check();
  refusal.resolve();
  await seeToast(page, 'There was an error updating person settings.');
  await expect(motion).not.toBeChecked();
  await page.unroute('**/person/settings');

  await settings.getByRole('checkbox', { name: 'Auto-detect timezone' }).uncheck();
  await settings.getByRole('button', { name: 'Timezone' }).click();
  await page.getByRole('combobox', { name: 'Search' }).fill('tokyo');
  await page.getByRole('option', { name: 'Asia / Tokyo (GMT+9)' }).click();
  await expect(page.getByText('Timezone updated')).toBeVisible();

  // A theme of one’s own shows on the whole page until it is reset.
  await settings.getByRole('button', { name: 'Appearance', exact: true }).click();
  await settings.getByRole('tab', { name: 'Playground' }).click();
  await settings.getByRole('searchbox', { name: 'Filter variables' }).fill('--color-text-primary');
  await settings.getByRole('button', { name: /N600/ }).click();
  await page.getByRole('combobox', { name: 'Search by code or color' }).fill('R300');
  await page.getByRole('option', { name: /R300/ }).click();
  const title = page.getByRole('heading', { name: 'Account Settings' });
  await expect(settings.getByRole('button', { name: /R300/ })).toBeVisible();
  await expect(title).not.toHaveCSS('color', 'rgb(252, 82, 39)');
  await settings.getByRole('button', { name: 'Apply' }).click();
  await expect(title).toHaveCSS('color', 'rgb(252, 82, 39)');
  await settings.getByRole('button', { name: 'Reset' }).click();
  await expect(title).not.toHaveCSS('color', 'rgb(252, 82, 39)');

  await page.keyboard.press('Escape');
  await expect(settings).toBeHidden();
  await page.getByRole('article').last().hover();
  const toolbar = page.getByRole('toolbar', { name: 'Message actions' });
  await expect(toolbar.getByRole('button', { name: /rocket/i })).toBeVisible();
});

test('notification hours and pinned organizations are still there in another window', async ({ openAs }) => {
  const page = await openAs();
  await page.getByRole('button', { name: 'Notifications', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Halvio notifications' }).click();
  const dialog = page.getByRole('dialog', { name: 'Halvio Notifications' });
  await dialog.getByRole('radio', { name: 'Direct messages and mentions' }).check();
  await dialog.getByRole('checkbox', { name: 'Customize notification hours' }).check();
  const warning = dialog.getByText("You won't get any notifications.");
  await expect(warning).toBeVisible();
  const friday = dialog.getByRole('group', { name: 'Friday' });
  await friday.getByRole('button').click();
  await page.getByRole('option', { name: '12:30 AM' }).click();
  await expect(warning).toBeHidden();
  await expect(dialog.getByRole('button', { name: 'Done' })).toBeDisabled();
  // The first menu still fades away.
  await expect(page.getByRole('listbox')).toBeHidden();
  await friday.getByRole('button').last().click();
  await page.getByRole('option', { name: '1:00 AM', exact: true }).click();
  await dialog.getByRole('button', { name: 'Done' }).click();
  await seeToast(page, 'Successfully updated notification settings.');

  await page.getByRole('link', { name: /^All organizations/ }).click();
  await page.getByRole('searchbox', { name: 'Find Organization' }).fill('LANT');
  await expect(page.getByRole('button', { name: 'Pin Northwind Labs' })).toBeHidden();
  await page.getByRole('button', { name: 'Pin Lantern Studio' }).press('Enter');
  await expect(page.getByRole('button', { name: 'Unpin Lantern Studio' })).toBeFocused();
  await expect(page.getByText('Pinned Organization', { exact: true })).toBeVisible();

  const other = await openAs(undefined, '/organizations');
  await expect(other.getByRole('list', { name: 'Pinned organizations' })).toContainText('Lantern Studio');
  await other.getByRole('button', { name: 'Notifications', exact: true }).click();
  await other.getByRole('menuitem', { name: 'Halvio notifications' }).click();
  await expect(other.getByRole('radio', { name: 'Direct messages and mentions' })).toBeChecked();
  await expect(other.getByRole('group', { name: 'Friday' })).toContainText('12:30 AM');
});
