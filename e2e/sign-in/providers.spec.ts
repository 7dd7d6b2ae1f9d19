import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { enterByCode, expectLive, signedInEmail } from '../support/signed-in';

// On a busy machine a whole sign-in takes a while.
test.slow();

const ANN = 'ann@northwind.example';
/** Her org takes only sign-ins with its own provider. */
const IRIS = 'iris@juniper.example';

async function logInAtProvider(page: Page, password = '') {
  await page.getByLabel('Password').fill(password);
  await page.keyboard.press('Enter');
}

test("people come in through their org's own provider, and get where they were going", async ({
  page,
  service,
}) => {
  await page.goto(`${service.url}/?message=1`);
  await enterByCode(page, service, IRIS);
  await page.getByRole('button', { name: 'Juniper Press' }).click();
  await page.getByRole('link', { name: 'Continue with Juniper ID' }).click();
  await page.getByLabel('Email address').fill(IRIS);
  await logInAtProvider(page, 'wrong');
  await expect(page.getByText('The e-mail address or the password is wrong.')).toBeVisible();
  await logInAtProvider(page, service.demoAccounts[0]?.password);
  await expectLive(page);
  await expect(page).toHaveURL(/\?message=1$/);
});

test('a second factor is asked for after another provider, too', async ({ page, service }) => {
  await page.goto(`${service.url}/login`);
  await enterByCode(page, service, 'vera@harbour.example');
  await page.getByRole('button', { name: 'Harbour Trust' }).click();
  await page.getByRole('link', { name: 'Continue with Google' }).click();
  await logInAtProvider(page, service.demoAccounts[0]?.password);
  await expect(page.getByRole('heading', { name: 'Set up preferred MFA method' })).toBeVisible();
});

test("somebody else's sign-in asks before it replaces one's own", async ({ openAs, service }) => {
  const page = await openAs(ANN);
  await expectLive(page);
  const { id } = service.context.db.get<{ id: string }>('SELECT id FROM identity_providers') ?? { id: '' };
  const query = new URLSearchParams({
    connection_id: id,
    login_redirect_url: `${service.url}/sso-authenticate`,
  });
  const follow = async () => {
    const answer = await fetch(`${service.url}/v1/public/sso/start?${query}`, {
      method: 'POST',
      body: new URLSearchParams({ email: IRIS, password: service.demoAccounts[0]?.password ?? '' }),
      redirect: 'manual',
    });
    await page.goto(answer.headers.get('Location') ?? '');
    await expect(page.getByText(`This browser is logged in as ${ANN}`)).toBeVisible();
    expect(page.url()).not.toContain('token=');
  };
  await follow();
  await page.getByRole('button', { name: 'Not now' }).click();
  await expectLive(page);
  expect(await signedInEmail(page)).toBe(ANN);

  await follow();
  await page.getByRole('button', { name: 'Continue' }).click();
  await expectLive(page);
  expect(await signedInEmail(page)).toBe(IRIS);
});
