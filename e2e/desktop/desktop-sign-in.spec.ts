import { readFileSync } from 'node:fs';

import type { DesktopApp } from '../support/desktop-app';
import { expect, portOf, test } from '../support/desktop-fixtures';
import { leftBar } from '../support/left-bar';
import {
  accountButton,
  enterByCode,
  enterPassword,
  expectLive,
  signedInEmail,
  signIn,
  storedSession,
} from '../support/signed-in';

// On a busy machine each step takes a while.
test.slow();

const ANN = 'ann@northwind.example';

/** Lantern Studio requires a login of its own, so the switch continues in the browser. */
async function beginSwitch({ page }: DesktopApp): Promise<void> {
  await page.route('**/sessions/exchange', (route) => route.fulfill({ status: 400, json: {} }));
  await page.getByRole('button', { name: 'Switch to Lantern Studio' }).click();
  await page.getByRole('button', { name: 'Open Browser to Log In' }).click();
  await page.unrouteAll();
}

const signInLink = (session: Record<string, string | undefined>) =>
  `halvio://authenticate?${new URLSearchParams({
    stytch_token: session['stytch_token'] ?? '',
    refresh_token: session['stytch_refresh_token'] ?? '',
    trusted_logins: 'logins',
  })}`;

test('an org that wants a login of its own is entered through the browser, once a login is worth anything', async ({
  appOf,
  page,
  service,
}) => {
  const app = await appOf();
  await beginSwitch(app);
  await app.startAgain(
    portOf(service),
    signInLink({ stytch_token: 'worthless', stytch_refresh_token: 'worthless' }),
  );
  await expect(app.page.getByRole('alert')).toHaveText(/\w/);
  await app.page.getByRole('button', { name: 'Cancel' }).click();
  await expectLive(app.page);
  await expect(leftBar(app.page)).toContainText('Northwind Labs');

  await beginSwitch(app);
  await expect.poll(async () => (await app.desktop()).openedOutside).toHaveLength(2);
  const address = await app.addressOpenedOutside();

  await page.goto(address);
  await page.getByRole('button', { name: 'Log in' }).click();
  await enterByCode(page, service, ANN);
  await page.getByRole('button', { name: 'Lantern Studio' }).click();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  const link = await page.getByRole('link', { name: 'Open Desktop App' }).getAttribute('href');

  await app.startAgain(portOf(service), link ?? '');
  await expectLive(app.page);
  await expect(leftBar(app.page)).toContainText('Lantern Studio');
});

test('signs in through the browser, lets people work, and takes no other login without a click', async ({
  app,
  page,
  service,
}) => {
  await app.page.getByRole('button', { name: 'Log in' }).click();
  const address = await app.addressOpenedOutside();

  await page.goto(address);
  await enterByCode(page, service, 'ann@northwind.example');
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  const link = await page.getByRole('link', { name: 'Open Desktop App' }).getAttribute('href');

  await app.startAgain(portOf(service), link ?? '');
  await expect(app.page.getByRole('button', { name: 'Account settings' })).toBeVisible();
  await expect.poll(async () => (await app.desktop()).badge).toBeGreaterThan(0);

  const composer = app.page.getByRole('textbox', { name: /^Message/ });
  await composer.click();
  await app.page.keyboard.type('Lunch at noon');
  // Changes within half a second are one step of the editor's history: Undo would take the typing back too.
  await app.page.waitForTimeout(600);
  await app.page.getByRole('menuitem', { name: 'Edit' }).click();
  await app.page.getByRole('menuitem', { name: 'Select All' }).click();
  await app.page.getByRole('menuitem', { name: 'Edit' }).click();
  await app.page.getByRole('menuitem', { name: 'Cut' }).click();
  await expect(composer).toHaveText('');
  await app.page.getByRole('menuitem', { name: 'Edit' }).click();
  await app.page.getByRole('menuitem', { name: 'Undo' }).click();
  await expect(composer).toHaveText('Lunch at noon');

  await app.page.keyboard.press('Control+n');
  await expect(app.page.getByRole('dialog')).toBeVisible();

  await app.page.keyboard.press('Escape');
  await app.page.evaluate(() => window.DesktopBridge.setLogLevel('debug'));
  const bensLink = signInLink(await storedSession(service, 'ben@northwind.example'));
  await app.startAgain(portOf(service), bensLink);
  await accountButton(app.page).click();
  await app.page.getByRole('menuitem', { name: 'Logout' }).click();
  await expect(app.page.getByRole('button', { name: 'Log in' })).toBeVisible();
  await expect.poll(app.desktop).toMatchObject({ badge: 0 });

  await app.startAgain(portOf(service), bensLink);
  await expect(app.page.getByRole('heading', { name: 'Continue this login?' })).toBeVisible();
  expect(await signedInEmail(app.page)).toBeUndefined();
  await app.page.getByRole('button', { name: 'Continue' }).click();
  await expectLive(app.page);
  expect(await signedInEmail(app.page)).toBe('ben@northwind.example');
  const log = readFileSync(app.logFile, 'utf8');
  expect(log).toContain('Sending auth token to main window');
  // All tokens begin with these letters.
  expect(log).not.toContain('eyJ');

  await app.page.getByRole('menuitem', { name: 'Help' }).click();
  await app.page.getByRole('menuitem', { name: 'Clear App Data' }).click();
  await app.page.getByRole('button', { name: 'Clear & Restart' }).click();
  await expect(app.page.getByRole('button', { name: 'Log in' })).toBeVisible();
});

test('a session in a link takes the place of nobody’s before they agree', async ({ page, service }) => {
  await signIn(page, service);
  await page.goto(service.url);
  await expectLive(page);
  // The tab may have been in other tests before.
  const start = await page.evaluate(() => navigation.currentEntry?.index ?? 0);
  const { stytch_token, stytch_refresh_token } = await storedSession(service, 'ben@northwind.example');
  const query = new URLSearchParams({
    is_electron: 'true',
    org_name: 'Northwind Labs',
    email: 'ann@northwind.example',
    session_token: stytch_token ?? '',
    refresh_token: stytch_refresh_token ?? '',
    primary_auth_transferred: 'true',
  });
  const link = `${service.url}/electron-exchange-session?${query}`;
  await page.goto(link);
  await expect(page.getByText('as ben@northwind.example')).toBeVisible();
  expect(await signedInEmail(page)).toBe('ann@northwind.example');
  await page.getByRole('button', { name: 'Not now' }).click();
  await expectLive(page);
  expect(await signedInEmail(page)).toBe('ann@northwind.example');

  // Somebody has signed in with this browser before.
  await page.evaluate(() => localStorage.setItem('halvio-ui-trusted-logins', 'logins'));
  await page.goto(link);
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.getByRole('heading', { name: 'Head over to the Halvio desktop app.' })).toBeVisible();
  expect(await signedInEmail(page)).toBe('ben@northwind.example');
  const addresses = await page.evaluate(() => navigation.entries().map(({ url }) => url));
  expect(addresses.slice(start).filter((address) => address?.includes('token'))).toEqual([]);
});

test('a worthless session from the desktop app leaves the way to log in for it', async ({
  page,
  service,
}) => {
  const query = 'session_token=a&refresh_token=b&primary_auth_transferred=true&electron_protocol=halviobeta';
  await page.goto(`${service.url}/electron-exchange-session?${query}`);
  await expect(page.getByText('Failed to exchange session token')).toBeVisible();
  await page.getByRole('link', { name: 'Return to login' }).click();
  await expect(page.getByLabel('Email address')).toBeVisible();
  await expect(page).toHaveURL(/is_electron=true&electron_protocol=halviobeta/);
});
