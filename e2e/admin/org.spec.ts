import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { enterByCode, logOut } from '../support/signed-in';
import { seeToast } from '../support/toast';

const openPanel = async (page: Page, orgName = 'Northwind Labs') => {
  await page.getByRole('button', { name: orgName }).first().click();
  const panel = page.getByRole('dialog', { name: 'Organization' });
  await expect(panel).toBeVisible();
  return panel;
};

test('an admin gives the org another name and a provider for its sign-ins', async ({ openAs, service }) => {
  // On a busy machine a whole sign-in takes a while.
  test.slow();
  const [ann, mara] = await Promise.all([openAs(), openAs('mara@northwind.example')]);

  await test.step('the name is saved although the panel closes at once, and everybody sees it', async () => {
    await expect(mara.getByRole('button', { name: 'Northwind Labs' })).toBeVisible();
    const panel = await openPanel(ann);
    await panel.locator('halvio-org-logo-upload input').setInputFiles('service/seed/chat/files/cow.png');
    const cropper = ann.getByRole('dialog', { name: 'Crop your picture' });
    await expect(cropper).toBeVisible();
    await ann.keyboard.press('Escape');
    await expect(cropper).toBeHidden();
    await panel.getByLabel('Organization name').fill('Northwind Institute');
    await ann.keyboard.press('Escape');
    await expect(panel).toBeHidden();
    await expect(mara.getByRole('button', { name: 'Northwind Institute' })).toBeVisible();

    // Whoever may not change the org starts with its people.
    const members = await openPanel(mara, 'Northwind Institute');
    await expect(members.getByRole('grid', { name: 'Teammates' })).toBeVisible();
    await expect(members.getByRole('button', { name: 'General' })).toBeHidden();
  });

  await test.step('the panel makes way for what keys open on the page', async () => {
    const panel = await openPanel(ann, 'Northwind Institute');
    await ann.keyboard.press('Control+Alt+o');
    await expect(panel).toBeHidden();
    await expect(ann.getByRole('heading', { name: 'Organizations' })).toBeVisible();

    await openPanel(ann, 'Northwind Institute');
    await ann.keyboard.press('Control+Alt+t');
    await expect(panel).toBeHidden();
    await expect(ann.getByRole('heading', { name: 'To Dos' })).toBeVisible();
  });

  await test.step('people sign in with the new identity provider', async () => {
    const panel = await openPanel(ann, 'Northwind Institute');
    await panel.getByRole('button', { name: 'Security' }).click();
    await panel.getByRole('button', { name: 'Add identity provider' }).click();
    const dialog = ann.getByRole('dialog', { name: 'New identity provider' });
    await dialog.getByText('OIDC').click();
    await dialog.getByLabel('Identity provider name').fill('Northwind ID');
    await dialog.getByLabel('Client ID').fill('halvio');
    await dialog.getByLabel('Client Secret').fill('secret');
    await dialog.getByLabel('Authority').fill('https://id.northwind.example');
    await dialog.getByRole('button', { name: 'OK' }).click();
    await expect(panel.getByRole('list', { name: 'Identity providers' })).toContainText('Callback URL');
    await panel.getByText('Allow Custom SSO').click();
    await seeToast(ann, 'Updated security policy');
    await ann.keyboard.press('Escape');
    await expect(panel).toBeHidden();

    await logOut(ann);
    await ann.goto(`${service.url}/login`);
    await enterByCode(ann, service, 'ann@northwind.example');
    await ann.getByRole('button', { name: 'Northwind Institute' }).click();
    await ann.getByRole('link', { name: 'Continue with Northwind ID' }).click();
    await ann.getByLabel('Password').fill(service.demoAccounts[0]?.password ?? '');
    await ann.getByRole('button', { name: 'Log in' }).click();
    await expect(ann.getByRole('navigation', { name: 'Spaces' })).toBeVisible();
  });
});
