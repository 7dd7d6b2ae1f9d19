import { Page } from '@playwright/test';

import { chatNamed, row } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

async function openApps(page: Page) {
  await page.getByRole('button', { name: 'Northwind Labs' }).first().click();
  await page.getByRole('button', { name: 'Apps', exact: true }).click();
  await expect(page.getByRole('list', { name: 'Apps' })).toContainText('Deploy Bot');
}

const dialog = (page: Page, name: string) => page.getByRole('dialog', { name });

test('a build server posts into a channel with the token that an admin has made, until there is a new one', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'known-issues');
  // The channel stays on the page, behind the panel.
  const ann = await openAs('ann@northwind.example', `/${id}`);
  await openApps(ann);
  await ann.getByRole('button', { name: 'Create Application' }).click();
  await expect(ann.getByLabel('Name', { exact: true })).toBeFocused();
  await ann.keyboard.type('Build server');
  await ann.keyboard.press('Enter');
  const credentials = dialog(ann, 'Integration Enabled');
  const token = await credentials.locator('vyn-copy-box code').innerText();
  // Only its own button closes it, because nobody can see the token again.
  await ann.keyboard.press('Escape');
  await ann.mouse.click(2, 300);
  await credentials.getByRole('button', { name: 'Close' }).click();

  await ann.getByRole('button', { name: 'Webhooks' }).click();
  await ann.getByRole('button', { name: 'Add Webhook' }).click();
  const webhook = dialog(ann, 'Add Webhook');
  await webhook.getByLabel('Name', { exact: true }).fill('Builds');
  await webhook.getByRole('button', { name: 'Space' }).click();
  await ann.getByRole('option', { name: 'Customers' }).click();
  await webhook.getByRole('button', { name: 'Channel' }).click();
  await ann.getByRole('option', { name: 'known-issues' }).click();
  await webhook.getByRole('button', { name: 'Create' }).click();
  const address = await ann.locator('vyn-copy-box code').innerText();
  await ann.getByRole('button', { name: 'Done' }).click();
  await expect(ann.getByRole('grid', { name: 'Webhooks' })).toContainText('known-issues');

  const post = async (text: string) =>
    (
      await fetch(address, {
        method: 'POST',
        headers: { Authorization: `Bearer ${token}` },
        body: JSON.stringify({ text }),
      })
    ).status;
  expect(await post('Build 7 has **passed**')).toBe(204);
  await expect(row(ann, 'Build 7 has passed')).toContainText('Build server');

  await ann.getByRole('button', { name: 'Details' }).click();
  await ann.getByRole('button', { name: 'Regenerate' }).click();
  await dialog(ann, 'Regenerate Token').getByRole('button', { name: 'Regenerate' }).click();
  await expect(dialog(ann, 'Token Regenerated')).toBeVisible();
  expect(await post('Too late')).toBe(401);
  await dialog(ann, 'Token Regenerated').getByRole('button', { name: 'Close' }).click();
  await ann.getByRole('button', { name: 'Remove', exact: true }).click();
  await dialog(ann, 'Remove App').getByRole('button', { name: 'Remove' }).click();
  await expect(row(ann, 'Build 7 has passed')).toContainText('Deleted User');
});

test('an admin puts a bot right and installs an app again', async ({ openAs }) => {
  const page = await openAs('ann@northwind.example');

  await test.step('a bot gets its commands from an admin, and keeps a name that was typed just before the panel closes', async () => {
    await openApps(page);
    await page.getByRole('button', { name: 'Create Application' }).click();
    await page.getByRole('radio', { name: 'Bot' }).check();
    await page.getByLabel('Name', { exact: true }).fill('Greeter');
    await page.getByLabel('Endpoint URL').fill('bots.example');
    await page.keyboard.press('Tab');
    await expect(page.getByText('Enter an absolute URL')).toBeVisible();
    await page.getByLabel('Endpoint URL').fill('https://bots.example/');
    await page.keyboard.press('Enter');
    await expect(dialog(page, 'Bot Created')).toContainText('Signing Secret');
    await dialog(page, 'Bot Created').getByRole('button', { name: 'Close' }).click();

    await expect(page.getByRole('button', { name: 'Back to apps' })).toBeFocused();
    await page.getByLabel('Endpoint URL').fill('https://bots.example/new');
    const save = page.getByRole('button', { name: 'Save' });
    await save.click();
    await expect(save).toBeDisabled();
    await expect(page.getByLabel('Endpoint URL')).toHaveValue('https://bots.example/new');

    await page.getByRole('button', { name: 'Add Command' }).click();
    const command = dialog(page, 'Add Command');
    await command.getByLabel('Command').fill('deploy');
    await command.getByLabel('Description').fill('Say hello');
    await page.keyboard.press('Enter');
    await expect(command).toContainText('"/deploy" is already in use by Deploy Bot.');
    await command.getByLabel('Command').fill('hello');
    await page.keyboard.press('Enter');
    await expect(page.getByRole('list', { name: 'Slash commands' })).toHaveText(/\/hello\s*Say hello/);

    await page.getByLabel('Bot name').fill('Host');
    await page.keyboard.press('Escape');
    await seeToast(page, 'Updated bot user');
    await openApps(page);
    await page.getByRole('button', { name: 'Greeter' }).click();
    await expect(page.getByLabel('Bot name')).toHaveValue('Host');
  });

  await test.step('an app waits for its installation until its own page has allowed that', async () => {
    await page.getByRole('button', { name: 'Back to apps' }).click();
    await page.getByRole('button', { name: 'Timesheets' }).click();
    await page.getByRole('button', { name: 'Reinstall' }).click();
    const install = async (start: () => Promise<void>, answer: string) => {
      const opened = page.waitForEvent('popup');
      await start();
      const popup = await opened;
      await popup.getByRole('button', { name: answer }).click();
      return popup;
    };
    const denied = await install(
      () => dialog(page, 'Reinstall App').getByRole('button', { name: 'Reinstall' }).click(),
      'Deny',
    );
    await expect(denied.getByRole('heading')).toHaveText('App installation failed');
    const retry = page.getByRole('button', { name: 'Retry Installation' });
    const allowed = await install(() => retry.click(), 'Allow');
    await expect(allowed.getByRole('heading')).toHaveText('App installation has been completed');
    await expect(page.getByRole('button', { name: 'Reinstall' })).toBeVisible();
  });
});
