import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { accountButton } from '../support/signed-in';

const settings = (page: Page) => page.getByRole('dialog', { name: 'Account Settings' });
const field = (page: Page, name: string) => settings(page).getByRole('textbox', { name });
const press = (page: Page, name: string) => settings(page).getByRole('button', { name, exact: true }).click();

async function open(page: Page, name?: string): Promise<void> {
  await accountButton(page).click();
  await page.getByRole('menuitem', { name: 'Account settings' }).click();
  if (name) {
    await press(page, name);
  }
}

test('two windows change one profile without undoing each other, and a new password ends both', async ({
  openAs,
  service,
}) => {
  const [one, other] = await Promise.all([openAs(), openAs()]);
  await Promise.all([open(one), open(other)]);
  await field(one, 'Nickname').fill('Annie');
  await field(other, 'Location').fill('Basel');
  await press(other, 'Update details');
  await expect(field(one, 'Location')).toHaveValue('Basel');
  await press(one, 'Update details');
  await expect(field(other, 'Nickname')).toHaveValue('Annie');
  await expect(field(other, 'Location')).toHaveValue('Basel');

  await press(one, 'Change Password');
  await field(one, 'Current password').fill('wrong');
  await field(one, 'New password').fill('harbour-Lantern-78');
  await field(one, 'Re-enter password').fill('harbour-Lantern-78');
  await press(one, 'Update password');
  await expect(one.getByText('The current password is wrong.')).toBeVisible();
  await field(one, 'Current password').fill(service.demoAccounts[0]?.password ?? '');
  await press(one, 'Update password');
  for (const page of [one, other]) {
    await expect(page.getByRole('textbox', { name: 'Email address' })).toBeVisible();
  }
});

test('a phone becomes the second factor, and has to be proved before another one is added elsewhere', async ({
  openAs,
  service,
}) => {
  const { db, outbox } = service.context;
  const codes = () => outbox.list().flatMap(({ code }) => code ?? []);
  db.run(`UPDATE orgs SET security_policy = json_patch(security_policy, '{"mfaMethods":["SmsOtp","Totp"]}')`);
  const [page, former] = await Promise.all([openAs(), openAs()]);
  await open(page, 'Security');
  await press(page, 'Add phone number');
  await field(page, 'Phone number').fill('+41441234567');
  await press(page, 'Send verification code');
  await field(page, 'Verification code').fill('wrong');
  await press(page, 'Done');
  await expect(page.getByText('There was an error verifying the phone number.')).toBeVisible();
  await field(page, 'Verification code').fill(codes()[0] ?? '');
  await press(page, 'Done');
  await expect(settings(page).getByText('Configured')).toBeVisible();

  await open(former, 'Security');
  await press(former, 'Add authenticator app');
  const question = former.getByRole('dialog', { name: 'Confirm SMS' });
  await expect(question).toContainText('+41441234567');
  await expect.poll(() => codes().length).toBe(2);
  await question.getByRole('textbox', { name: 'Code' }).fill(codes()[0] ?? '');
  await question.getByRole('button', { name: 'OK' }).click();
  await expect(former.getByRole('img', { name: 'totp qr code' })).toBeVisible();
});

test('a background for calls that cannot be shown is taken back', async ({ openAs }) => {
  const page = await openAs();
  await page.route('**/selfie-segmentation/**', (route) => route.abort());
  await open(page, 'Calls');
  await expect(settings(page).locator('video')).toBeVisible();
  await settings(page).getByRole('radio', { name: 'High blur' }).check({ force: true });
  await expect(page.getByText("This background can't be shown.")).toBeVisible();
  await expect(settings(page).getByRole('radio', { name: 'None' })).toBeChecked();
});

test('somebody connects an app on its own page, and sees that without a reload', async ({ openAs }) => {
  const page = await openAs();
  await open(page, 'Connected apps');
  const opened = page.waitForEvent('popup');
  await press(page, 'Connect');
  const app = await opened;
  await app.getByLabel('Account name').fill('ann.k');
  await app.getByRole('button', { name: 'Allow' }).click();
  await expect(settings(page).getByText('Connected as ann.k')).toBeVisible();
  await press(page, 'Disconnect');
  await page
    .getByRole('dialog', { name: 'Disconnect App' })
    .getByRole('button', { name: 'Disconnect' })
    .click();
  await expect(settings(page).getByRole('button', { name: 'Connect', exact: true })).toBeVisible();
});
