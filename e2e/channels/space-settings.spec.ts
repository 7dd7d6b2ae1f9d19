import { Page } from '@playwright/test';

import { expect as expectSoon, test } from '../support/fixtures';
import { leftBar } from '../support/left-bar';
import { startChannel } from '../support/start-channel';

// Two browsers take a while on a busy machine.
test.slow();
const expect = expectSoon.configure({ timeout: 30_000 });

const ben = 'ben@northwind.example';

async function openSettings(page: Page, space: string) {
  await leftBar(page)
    .getByRole('button', { name: `Settings of ${space}` })
    .click();
  return page.getByRole('dialog');
}

/** Keeps the notifications of the system, so that a test can click on the newest. */
const keepNotifications = (page: Page) =>
  page.addInitScript(() => {
    const shown: unknown[] = [];
    class Recorded {
      static readonly permission = 'granted';
      constructor() {
        shown.push(this);
      }
      close() {
        // Nothing is on screen.
      }
    }
    Object.assign(window, { Notification: Recorded, shownNotifications: shown });
  });

test('the sheet stays with its space when a notification leads into another one', async ({
  openAs,
  service,
}) => {
  const first = await startChannel(service);
  const second = await startChannel(service);
  const page = await openAs(undefined, '/not-allowed');
  await keepNotifications(page);
  await page.goto(`${service.url}/${first.id}`);
  const sheet = await openSettings(page, first.name);
  await sheet.getByRole('tab', { name: 'Settings' }).click();
  await second.say(second.ben, 'Over here!');
  const newest = () =>
    page.evaluate(() => {
      const { shownNotifications } = window as unknown as { shownNotifications: { onclick(): void }[] };
      shownNotifications.at(-1)?.onclick();
      return shownNotifications.length;
    });
  await expect.poll(newest).toBe(1);
  await expect(page).toHaveURL(`${service.url}/${second.id}`);
  await expect(sheet.getByRole('heading', { name: first.name })).toBeVisible();

  const change = page.waitForRequest((request) => request.method() === 'PATCH');
  await sheet
    .getByRole('radiogroup', { name: 'Choose who can create channels' })
    .getByLabel('Just Owners and Admins')
    .check();
  const request = await change;
  expect(request.postDataJSON()).toMatchObject({ groupsThatCanCreateChannels: 'Admins' });
  expect(first.messages).toContain(request.url().split('/').at(-1));
});

test('whoever is removed from a space loses it with its settings', async ({ openAs, service }) => {
  const { id, name, ann, ben: colleague, messages } = await startChannel(service);
  const page = await openAs(ben, `/${id}`);
  const sheet = await openSettings(page, name);
  await expect(sheet.getByLabel('Space Name')).toHaveValue(name);
  const spacePath = messages.replace(/\/channels.*/, '');
  await ann.send('DELETE', `${spacePath}/memberships/${colleague.userId}`);
  await expect(sheet).toBeHidden();
  await expect(leftBar(page).getByRole('heading', { name })).toBeHidden();
});

test('a space changes its picture and its drawn icon for everybody', async ({ openAs, service }) => {
  const { id, name } = await startChannel(service);
  const [page, colleague] = [await openAs(undefined, `/${id}`), await openAs(ben, `/${id}`)];
  const sheet = await openSettings(page, name);
  const heading = leftBar(colleague).locator('halvio-space-icon').first();
  await sheet.getByRole('tab', { name: 'Upload' }).click();
  const chooser = page.waitForEvent('filechooser');
  await sheet.getByRole('button', { name: 'Upload' }).click();
  const picture =
    '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20" fill="red"/></svg>';
  await (
    await chooser
  ).setFiles({ name: 'icon.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(picture) });
  await expect(heading.locator('img')).toBeVisible();

  // The icon that was there before the picture can come back.
  await sheet.getByRole('tab', { name: 'Icon' }).click();
  await sheet.getByRole('radio', { name: 'home' }).click();
  await expect(heading.locator('vyn-icon')).toBeVisible();
  await sheet.getByRole('tab', { name: 'Upload' }).click();
  await expect(sheet.getByRole('button', { name: 'Upload' })).toBeVisible();
});

test('the last owner has to name another one before leaving', async ({ openAs, service }) => {
  const { id, name, ann, ben: colleague, messages } = await startChannel(service);
  const page = await openAs(undefined, `/${id}`);
  const sheet = await openSettings(page, name);
  await sheet.getByRole('button', { name: 'Leave space' }).click();
  const refusal = page.getByRole('dialog', { name: 'Assign another owner' });
  await refusal.getByRole('button', { name: 'Okay' }).click();

  const spacePath = messages.replace(/\/channels.*/, '');
  await ann.send('PUT', `${spacePath}/memberships/${colleague.userId}/role`, { role: 'Owner' });
  const question = page.getByRole('dialog', { name: `Leave ${name}` });
  // Until the new role has arrived, the first answer comes again.
  await expect(async () => {
    await sheet.getByRole('button', { name: 'Leave space' }).click();
    await expect(question.or(refusal)).toBeVisible();
    if (await refusal.isVisible()) {
      await refusal.getByRole('button', { name: 'Okay' }).click();
    }
    expect(await question.isVisible()).toBe(true);
  }).toPass();
  await question.getByRole('button', { name: 'Leave' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(leftBar(page).getByRole('heading', { name })).toBeHidden();
});
