import { Page } from '@playwright/test';

import type { RunningService } from '../../service/service';
import { accessibilityFindings } from '../support/accessibility-findings';
import { expect, test } from '../support/fixtures';
import { accountButton, enterByCode, enterPassword, mailedLink, signedInEmail } from '../support/signed-in';

test.slow();

const MARA = 'mara@northwind.example';
const STRONG = 'harbour-Lantern-78';

/** The newest link that was mailed to somebody. */

async function askForReset(page: Page, service: RunningService): Promise<void> {
  await page.goto(`${service.url}/login`);
  await enterByCode(page, service, MARA);
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await page.getByRole('link', { name: 'Click here' }).click();
  await expect(page.getByLabel('Email address')).toHaveValue(MARA);
  await page.getByRole('button', { name: 'Reset Password' }).click();
  await expect(page.getByRole('heading', { name: 'Email is on the way!' })).toBeVisible();
}

async function choose(page: Page, password: string, confirmation = password): Promise<void> {
  await page.getByRole('textbox', { name: 'New password', exact: true }).fill(password);
  await page.getByRole('textbox', { name: 'Confirm new password' }).fill(confirmation);
}

test('whoever forgot a password gets in with a new one, by a link that works once', async ({
  page,
  service,
}) => {
  await askForReset(page, service);
  const link = mailedLink(service, MARA);
  await page.goto(link);
  await expect(page).not.toHaveURL(/token=\w/);
  const submit = page.getByRole('button', { name: 'Reset Password' });

  await choose(page, 'password1');
  await expect(page.getByText('This is a commonly used password')).toBeVisible();
  await choose(page, STRONG, 'something else');
  await expect(page.getByText('Passwords do not match')).toBeVisible();
  await expect(submit).toHaveAttribute('aria-disabled', 'true');
  expect(await accessibilityFindings(page)).toEqual([]);
  await choose(page, STRONG);
  // An outage costs neither the link nor what was typed.
  await page.route('**/passwords/email/reset', (route) => route.abort(), { times: 1 });
  await page.keyboard.press('Enter');
  await expect(page.getByText('An error occurred while trying to authenticate.')).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(accountButton(page)).toBeVisible();
  expect(await signedInEmail(page)).toBe(MARA);

  await page.goto(link);
  await page.getByRole('button', { name: 'Continue' }).click();
  await choose(page, 'another-Lantern-79');
  await expect(submit).not.toHaveAttribute('aria-disabled');
  await page.keyboard.press('Enter');
  await expect(page.getByText('This link has already been used.')).toBeVisible();
  await page.getByRole('link', { name: 'Return to login' }).click();
  await expect(page).toHaveURL(/\/login$/);
});

test('a reset link names whoever is signed in and asks before it replaces them', async ({
  openAs,
  page,
  service,
}) => {
  await askForReset(page, service);
  const ann = await openAs('ann@northwind.example');
  await expect(accountButton(ann)).toBeVisible();
  await ann.goto(mailedLink(service, MARA));
  await expect(ann.getByText('This browser is logged in as ann@northwind.example')).toBeVisible();
  expect(await accessibilityFindings(ann)).toEqual([]);
  await ann.getByRole('button', { name: 'Not now' }).click();
  await expect(accountButton(ann)).toBeVisible();
  expect(await signedInEmail(ann)).toBe('ann@northwind.example');
});

test('the mailed link opens a locked account, and the next right password works', async ({
  page,
  service,
}) => {
  await page.goto(`${service.url}/login`);
  await enterByCode(page, service, MARA);
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  const lockedOut = page.getByText('Your account has been locked due to too many failed attempts.');
  await expect(async () => {
    await enterPassword(page, 'wrong');
    await expect(lockedOut).toBeVisible({ timeout: 500 });
  }).toPass();

  await page.goto(mailedLink(service, MARA));
  await expect(page.getByRole('heading', { name: 'Account unlocked' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Account unlocked' })).toBeVisible();
  expect(await accessibilityFindings(page)).toEqual([]);
  await page.getByRole('link', { name: 'Log in' }).click();
  await enterByCode(page, service, MARA);
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  await expect(accountButton(page)).toBeVisible();
});
