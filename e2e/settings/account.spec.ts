import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { accountButton } from '../support/signed-in';
import { seeToast } from '../support/toast';

// On a busy machine each step takes a while.
test.slow();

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

test('settings hold in all windows of a person', async ({ openAs, service }) => {
  const [one, other] = await Promise.all([openAs(), openAs()]);
  await Promise.all([open(one), open(other)]);

  await test.step('an app is connected on its own page, which shows without a reload', async () => {
    await press(one, 'Connected apps');
    const opened = one.waitForEvent('popup');
    await press(one, 'Connect');
    const app = await opened;
    await app.getByLabel('Account name').fill('ann.k');
    await app.getByRole('button', { name: 'Allow' }).click();
    await expect(settings(one).getByText('Connected as ann.k')).toBeVisible();
    await press(one, 'Disconnect');
    await one
      .getByRole('dialog', { name: 'Disconnect App' })
      .getByRole('button', { name: 'Disconnect' })
      .click();
    await expect(settings(one).getByRole('button', { name: 'Connect', exact: true })).toBeVisible();
  });

  await test.step('a background for calls that cannot be shown is taken back', async () => {
    await one.route('**/selfie-segmentation/**', (route) => route.abort());
    await press(one, 'Calls');
    await expect(settings(one).locator('video')).toBeVisible();
    await settings(one).getByRole('radio', { name: 'High blur' }).check({ force: true });
    await seeToast(one, "This background can't be shown.");
    await expect(settings(one).getByRole('radio', { name: 'None' })).toBeChecked();
  });

  await test.step('two windows change one profile without undoing each other, and a new password ends both', async () => {
    await press(one, 'Details');
    await field(one, 'Nickname').fill('Annie');
    await field(other, 'Location').fill('Basel');
    await press(other, 'Update details');
    await expect(field(one, 'Location')).toHaveValue('Basel');
    await press(one, 'Update details');
    await expect(field(other, 'Nickname')).toHaveValue('Annie');
    await expect(field(other, 'Location')).toHaveValue('Basel');

    await press(one, 'Change Password');
    await expect(field(one, 'Current password')).toBeFocused();
    await field(one, 'Current password').fill('wrong');
    await field(one, 'New password').fill('harbour-Lantern-78');
    await field(one, 'Re-enter password').fill('harbour-Lantern-78');
    await press(one, 'Update password');
    await expect(one.getByText('The current password is wrong.')).toBeVisible();
    // Until the form has finished, it takes no further press.
    await expect(settings(one).getByRole('button', { name: 'Update password' })).not.toHaveAttribute(
      'aria-busy',
    );
    await field(one, 'Current password').fill(service.demoAccounts[0]?.password ?? '');
    // The button waits for the password to be judged again, the key doesn't.
    await field(one, 'Current password').press('Enter');
    for (const page of [one, other]) {
      await expect(page.getByRole('textbox', { name: 'Email address' })).toBeVisible();
    }
  });
});

test('a phone becomes the second factor, and has to be proved before another one is added elsewhere', async ({
  openAs,
  service,
}) => {
  const { db, outbox } = service.context;
  const codes = () => outbox.list().flatMap(({ code }) => code ?? []);
  db.run(`UPDATE orgs SET security_policy = json_patch(security_policy, '{"mfaMethods":["SmsOtp","Totp"]}')`);
  const [page, former] = await Promise.all([openAs(), openAs()]);
  // Its page shows no factor yet, and learns of the new one only when it matters.
  await open(former, 'Security');
  await open(page, 'Security');
  await press(page, 'Add phone number');
  await field(page, 'Phone number').fill('+41441234567');
  await press(page, 'Send verification code');
  await field(page, 'Verification code').fill('wrong');
  await press(page, 'Done');
  await seeToast(page, 'There was an error verifying the phone number.');
  await field(page, 'Verification code').fill(codes()[0] ?? '');
  await press(page, 'Done');
  await expect(settings(page).getByText('Configured')).toBeVisible();

  await press(former, 'Add authenticator app');
  const question = former.getByRole('dialog', { name: 'Confirm SMS' });
  await expect(question).toContainText('+41441234567');
  await expect.poll(() => codes().length).toBe(2);
  await question.getByRole('textbox', { name: 'Code' }).fill(codes()[0] ?? '');
  await question.getByRole('button', { name: 'OK' }).click();
  await expect(former.getByRole('img', { name: 'totp qr code' })).toBeVisible();
});
