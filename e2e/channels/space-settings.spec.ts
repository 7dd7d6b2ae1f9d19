import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { leftBar } from '../support/left-bar';
import { expectLive } from '../support/signed-in';
import { startChannel } from '../support/start-channel';

// Two browsers take a while on a busy machine.
test.slow();

const ben = 'ben@northwind.example';

async function openSettings(page: Page, space: string) {
  await leftBar(page)
    .getByRole('button', { name: `Settings of ${space}` })
    .click();
  return page.getByRole('dialog');
}

/** Keeps the notifications of the system, so that a test can click on the newest. */
const keepNotifications = (page: Page) =>
  page.evaluate(() => {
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

test('the sheet makes room for a notification, and what was changed there is saved for its space', async ({
  openAs,
  service,
}) => {
  const first = await startChannel(service);
  const second = await startChannel(service);
  const page = await openAs(undefined, `/${first.id}`);
  await expectLive(page);
  await keepNotifications(page);
  const sheet = await openSettings(page, first.name);
  await sheet.getByRole('tab', { name: 'Settings' }).click();
  await second.say(second.ben, 'Over here!');
  const notifications = () =>
    page.evaluate(() => (window as unknown as { shownNotifications: unknown[] }).shownNotifications.length);
  await expect.poll(notifications).toBe(1);

  const change = page.waitForRequest((request) => request.method() === 'PATCH');
  await sheet
    .getByRole('radiogroup', { name: 'Choose who can create channels' })
    .getByLabel('Just Owners and Admins')
    .check();
  await page.evaluate(() => {
    const { shownNotifications } = window as unknown as { shownNotifications: { onclick(): void }[] };
    shownNotifications[0]?.onclick();
  });
  await expect(page).toHaveURL(`${service.url}/${second.id}`);
  await expect(sheet).toBeHidden();
  const request = await change;
  expect(request.postDataJSON()).toMatchObject({ groupsThatCanCreateChannels: 'Admins' });
  expect(first.messages).toContain(request.url().split('/').at(-1));
});

test('a space is shaped, joined and left', async ({ openAs, service }) => {
  const { id, name, ann, ben: member, messages } = await startChannel(service);
  const spacePath = messages.replace(/\/channels.*/, '');
  const [page, colleague] = [await openAs(undefined, `/${id}`), await openAs(ben, `/${id}`)];
  const sheet = await openSettings(page, name);

  await test.step('its picture and its drawn icon change for everybody', async () => {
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

  await test.step('whoever is removed loses it with its settings', async () => {
    const sheet = await openSettings(colleague, name);
    await expect(sheet.getByLabel('Space Name')).toHaveValue(name);
    await ann.send('DELETE', `${spacePath}/memberships/${member.userId}`);
    await expect(sheet).toBeHidden();
    await expect(leftBar(colleague).getByRole('heading', { name })).toBeHidden();
  });

  await test.step('the last owner has to name another one before leaving', async () => {
    await ann.send('POST', `${spacePath}/memberships`, { userIdsToAdd: [member.userId] });
    await sheet.getByRole('button', { name: 'Leave space' }).click();
    const refusal = page.getByRole('dialog', { name: 'Assign another owner' });
    await refusal.getByRole('button', { name: 'Okay' }).click();

    await ann.send('PUT', `${spacePath}/memberships/${member.userId}/role`, { role: 'Owner' });
    await sheet.getByRole('tab', { name: 'Members' }).click();
    const row = sheet.getByRole('row').filter({ hasText: 'Ben Sato' });
    await expect(row.getByLabel('Space Owner')).toBeVisible();
    await sheet.getByRole('tab', { name: 'Details' }).click();
    await sheet.getByRole('button', { name: 'Leave space' }).click();
    const question = page.getByRole('dialog', { name: `Leave ${name}` });
    await question.getByRole('button', { name: 'Leave' }).click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(leftBar(page).getByRole('heading', { name })).toBeHidden();
  });
});
