import { Page } from '@playwright/test';
import { TOTP } from 'otpauth';

import { RunningService } from '../../service/service';
import { findingsInBothThemes } from '../support/accessibility-findings';
import { expect, test } from '../support/fixtures';
import { accountButton, enterByCode, enterPassword, logOut } from '../support/signed-in';
import { seeToast } from '../support/toast';

// On a busy machine a whole sign-in takes a while.
test.slow();

/** In the demo's org that requires a second factor. Nobody there has one at the beginning. */
const MILO = 'milo@harbour.example';

const heading = (page: Page, name: string) => page.getByRole('heading', { name });

async function signInAsMilo(page: Page, service: RunningService) {
  await page.goto(`${service.url}/login`);
  await enterByCode(page, service, MILO);
  await page.getByRole('button', { name: 'Harbour Trust' }).click();
  await page.getByRole('button', { name: 'Continue with password' }).click();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
}

async function signInAgain(page: Page, service: RunningService) {
  await logOut(page);
  await page.getByRole('button', { name: `Harbour Trust Milo Abreu ${MILO}` }).click();
  await page.getByRole('button', { name: 'Continue with password' }).click();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
}

const smsCode = ({ context }: RunningService) =>
  context.outbox.list().find(({ to }) => to.startsWith('+'))?.code ?? '';

test('an authenticator app is set up once, and asked for at each later sign-in', async ({
  page,
  service,
}) => {
  await signInAsMilo(page, service);
  await expect(heading(page, 'Set up preferred MFA method')).toBeVisible();
  // Nothing gets lost when the page is loaded again.
  await page.reload();
  await page.route('**/v1/stytch/totp', (route) => route.abort());
  await page.getByRole('button', { name: 'Use authenticator app' }).click();
  const again = page.getByRole('button', { name: 'Try again' });
  await expect(again).toBeVisible();
  await page.unroute('**/v1/stytch/totp');
  await again.click();
  await expect(page.getByAltText('totp qr code')).toBeVisible();
  const secret = (await page.locator('code').textContent()) ?? '';
  await page.getByRole('button', { name: 'Next' }).click();

  const field = page.getByLabel('Enter code');
  await expect(field).toBeFocused();
  await page.keyboard.type('123');
  await page.keyboard.press('Enter');
  await seeToast(page, 'There was an error verifying the authenticator code');
  await expect(field).toHaveValue('123');
  await field.fill(new TOTP({ secret }).generate());
  await page.keyboard.press('Enter');
  await expect(heading(page, 'MFA is setup')).toBeVisible();
  await expect(accountButton(page)).toBeVisible();

  await signInAgain(page, service);
  await expect(heading(page, 'Enter the code')).toBeVisible();
  // The password alone leads nowhere else either.
  await page.goto(service.url);
  await expect(heading(page, 'Welcome back!')).toBeVisible();
  await page.goto(`${service.url}/mfa-auth`);
  // The next code: each works only once.
  await field.fill(new TOTP({ secret }).generate({ timestamp: Date.now() + 30_000 }));
  await page.keyboard.press('Enter');
  await expect(accountButton(page)).toBeVisible();
});

test('a security key is set up and used', async ({ page, service }) => {
  const browser = await page.context().newCDPSession(page);
  await browser.send('WebAuthn.enable');
  const options = { protocol: 'ctap2', transport: 'usb', automaticPresenceSimulation: true } as const;
  const { authenticatorId } = await browser.send('WebAuthn.addVirtualAuthenticator', { options });
  await signInAsMilo(page, service);
  await page.getByRole('button', { name: 'Use security key' }).click();
  await page.getByLabel('Security key name').fill('Blue key');
  await page.keyboard.press('Enter');
  await expect(heading(page, 'MFA is setup')).toBeVisible();
  await expect(accountButton(page)).toBeVisible();

  const { credentials } = await browser.send('WebAuthn.getCredentials', { authenticatorId });
  await browser.send('WebAuthn.clearCredentials', { authenticatorId });
  const refused: string[] = [];
  page.on('response', (response) => response.status() === 403 && refused.push(response.url()));
  await Promise.all([seeToast(page, 'Failed to authenticate security key'), signInAgain(page, service)]);
  // The client asks for nothing yet that needs the key: a toast about that would take the place of the one above.
  expect(refused).toEqual([]);
  for (const credential of credentials) {
    await browser.send('WebAuthn.addCredential', { authenticatorId, credential });
  }
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(accountButton(page)).toBeVisible();
});

test('a phone is set up, and gets a code at the next sign-in', async ({ page, service }) => {
  await signInAsMilo(page, service);
  await page.getByRole('button', { name: 'Send code via SMS' }).click();
  await page.getByRole('textbox', { name: 'Phone number' }).fill('+41 44 668 18 00');
  await page.keyboard.press('Enter');
  await expect(page.getByText('A code has been sent to (***) ***-1800')).toBeVisible();
  await page.getByLabel('Enter verification code').fill(smsCode(service));
  await page.keyboard.press('Enter');
  await expect(accountButton(page)).toBeVisible();

  await signInAgain(page, service);
  await expect(page.getByText('Text code to (***) ***-1800')).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Enter verification code')).toBeFocused();
  await page.keyboard.type(smsCode(service));
  await page.keyboard.press('Enter');
  await expect(accountButton(page)).toBeVisible();
});

test('setting up a second factor has no accessibility finding', async ({ page, service }) => {
  await signInAsMilo(page, service);
  await expect(heading(page, 'Set up preferred MFA method')).toBeVisible();
  expect(await findingsInBothThemes(page)).toEqual([]);
  for (const [tile, view] of [
    ['Send code via SMS', 'Enter your phone number'],
    ['Use authenticator app', 'Scan the QR code'],
    ['Use security key', 'Enter name'],
  ] as const) {
    await page.getByRole('button', { name: tile }).click();
    await expect(heading(page, view)).toBeVisible();
    expect(await findingsInBothThemes(page)).toEqual([]);
    await page.getByRole('button', { name: 'Different verification method?' }).click();
  }
});
