import { Page } from '@playwright/test';

import { accessibilityFindings } from '../support/accessibility-findings';
import { expect, test } from '../support/fixtures';
import { accountButton, enterPassword, mailedLink, signedInEmail } from '../support/signed-in';
import { write } from '../support/conversation-page';
import { seeToast } from '../support/toast';

test.slow();

const PASSWORD = 'harbour-Lantern-78';
const NILS = 'nils@meadow.example';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function choosePassword(page: Page): Promise<void> {
  await page.getByRole('textbox', { name: 'Password' }).fill(PASSWORD);
  await expect(page.getByRole('button', { name: 'Continue' })).not.toHaveAttribute('aria-disabled');
}

test('somebody founds an org from an e-mail address and writes its first message', async ({
  page,
  service,
}) => {
  const email = 'uma@willow.example';
  await page.goto(`${service.url}/signup`);
  await expect(page.getByRole('heading', { name: 'Getting started with Halvio' })).toBeVisible();
  expect(await accessibilityFindings(page)).toEqual([]);
  await press(page, 'Create Organization');
  await page.getByLabel('Email').fill(email);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Email is on the way!' })).toBeVisible();

  await page.goto(mailedLink(service, email));
  await press(page, 'Get Started');
  await page.getByRole('button', { name: 'Dark' }).click();
  await expect(page.locator('html')).toHaveCSS('color-scheme', 'dark');
  // Pressed twice, it still doesn't skip the name of the org.
  await page.getByRole('button', { name: 'Continue' }).dblclick();
  await expect(page.getByRole('img', { name: 'Step 3 of 5' })).toBeVisible();
  await page.getByLabel('Organization name').fill('Willow Practice');
  await press(page, 'Continue');

  await expect(page.getByLabel('First name')).toBeFocused();
  // The whole step fits a laptop's window.
  await page.setViewportSize({ width: 1440, height: 900 });
  await expect(page.getByRole('button', { name: 'Continue' })).toBeInViewport({ ratio: 1 });
  expect(await accessibilityFindings(page)).toEqual([]);
  const files = page.locator('input[type=file]');
  await files.setInputFiles({ name: 'notes.png', mimeType: 'image/png', buffer: Buffer.from('no picture') });
  await expect(page.getByText("This file can't be shown as a picture.")).toBeVisible();
  await files.setInputFiles('service/seed/chat/files/cow.png');
  await expect(page.getByRole('dialog', { name: 'Crop your picture' }).locator('img').first()).toBeVisible();
  await page.route('**/photo', (route) => route.abort(), { times: 1 });
  await press(page, 'Done');
  await seeToast(page, 'There was an error uploading the avatar.');
  await press(page, 'Done');
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.getByLabel('First name').fill('Uma');
  await page.getByLabel('Last name').fill('Willow');
  await choosePassword(page);
  await page.route('**/registration/complete', (route) => route.abort(), { times: 1 });
  await press(page, 'Continue');
  await seeToast(page, 'There was an error completing the user registration.');
  await expect(page.getByLabel('First name')).toHaveValue('Uma');
  await press(page, 'Continue');
  await expect(page.getByRole('heading', { name: 'Nicely done!' })).toBeVisible();
  expect(await signedInEmail(page)).toBeUndefined();
  await press(page, 'Log into Halvio');
  await enterPassword(page, PASSWORD);

  await page.getByRole('link', { name: /general/ }).click();
  await write(page, 'Hello from the first one');
  await expect(page.locator('halvio-message', { hasText: 'Hello from the first one' })).toBeVisible();
  await expect(page.locator('html')).toHaveCSS('color-scheme', 'dark');
});

test('an invited person who reloads goes on with an e-mail code, and others stay signed in', async ({
  openAs,
  service,
}) => {
  const page = await openAs('ann@northwind.example');
  await expect(accountButton(page)).toBeVisible();
  const link = mailedLink(service, NILS);
  await page.goto(link);
  await press(page, 'Continue');
  await press(page, 'Get Started');
  await expect(page.getByRole('img', { name: 'Step 2 of 4' })).toBeVisible();
  expect(await signedInEmail(page)).toBe('ann@northwind.example');

  await page.reload();
  await expect(page.getByText('Please log in with your email address to go on')).toBeVisible();
  await page.goto(link);
  await press(page, 'Continue');
  await expect(page.getByText('This link has already been used.')).toBeVisible();
  await page.getByRole('link', { name: 'Return to login' }).click();
  await page.getByLabel('Email address').fill(NILS);
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Verification code')).toBeFocused();
  await page.keyboard.type(service.context.outbox.list()[0]?.code ?? '');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Meadow Clinic' }).click();
  await press(page, 'Get Started');
  await press(page, 'Continue');
  await expect(page.getByLabel('First name')).toHaveValue('Nils');
  // Without waiting for the verdict on the password.
  await page.getByRole('textbox', { name: 'Password' }).fill(PASSWORD);
  await page.keyboard.press('Enter');
  await press(page, 'Log into Halvio');
  await enterPassword(page, PASSWORD);
  const general = page.getByRole('link', { name: /general/ });
  await expect(general).toBeVisible();
  expect(await signedInEmail(page)).toBe(NILS);
  // The way back doesn't lead into the registration again.
  await page.goBack();
  await expect(page).toHaveTitle(/general/);
  await expect(general).toBeVisible();
});
