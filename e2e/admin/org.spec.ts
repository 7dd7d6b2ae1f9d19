import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { enterByCode, logOut } from '../support/signed-in';

const openPanel = async (page: Page, orgName = 'Northwind Labs') => {
  await page.getByRole('button', { name: orgName }).first().click();
  return page.getByRole('dialog', { name: 'Organization' });
};

test('an admin renames the org and closes the panel at once, and everybody sees the new name', async ({
  openAs,
}) => {
  const [ann, mara] = await Promise.all([openAs(), openAs('mara@northwind.example')]);
  await expect(mara.getByRole('button', { name: 'Northwind Labs' })).toBeVisible();
  const panel = await openPanel(ann);
  await panel.getByLabel('Organization name').fill('Northwind Institute');
  await ann.keyboard.press('Escape');
  await expect(panel).toBeHidden();
  await expect(mara.getByRole('button', { name: 'Northwind Institute' })).toBeVisible();

  // Whoever may not change the org starts with its people.
  const members = await openPanel(mara, 'Northwind Institute');
  await expect(members.getByRole('grid', { name: 'Teammates' })).toBeVisible();
  await expect(members.getByRole('button', { name: 'General' })).toBeHidden();
});

test('people sign in with the identity provider that an admin has added', async ({ openAs, service }) => {
  // On a busy machine a whole sign-in takes a while.
  test.slow();
  const page = await openAs();
  const panel = await openPanel(page);
  await panel.getByRole('button', { name: 'Security' }).click();
  await panel.getByRole('button', { name: 'Add identity provider' }).click();
  const dialog = page.getByRole('dialog', { name: 'New identity provider' });
  await dialog.getByText('OIDC').click();
  await dialog.getByLabel('Identity provider name').fill('Northwind ID');
  await dialog.getByLabel('Client ID').fill('halvio');
  await dialog.getByLabel('Client Secret').fill('secret');
  await dialog.getByLabel('Authority').fill('https://id.northwind.example');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await expect(panel.getByRole('list', { name: 'Identity providers' })).toContainText('Callback URL');
  await panel.getByText('Allow Custom SSO').click();
  await expect(page.getByText('Updated security policy')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(panel).toBeHidden();

  await logOut(page);
  await page.goto(`${service.url}/login`);
  await enterByCode(page, service, 'ann@northwind.example');
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await page.getByRole('link', { name: 'Continue with Northwind ID' }).click();
  await page.getByLabel('Password').fill(service.demoAccounts[0]?.password ?? '');
  await page.getByRole('button', { name: 'Log in' }).click();
  await expect(page.getByRole('navigation', { name: 'Spaces' })).toBeVisible();
});
