import { findingsInBothThemes } from '../support/accessibility-findings';
import { composer } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { accountButton, enterByCode, enterPassword, logOut, signIn } from '../support/signed-in';

// On a busy machine a whole sign-in takes a while.
test.slow();

const ANN = 'ann@northwind.example';
/** Mara has only one account. For people with several, the device remembers all of them. */
const MARA = 'mara@northwind.example';

test('a person signs in, is remembered by the device, and is forgotten when they want', async ({
  page,
  service,
}) => {
  const password = service.demoAccounts[0]?.password ?? '';
  await page.goto(`${service.url}/login`);
  await page.getByLabel('Email address').fill(MARA);
  await page.keyboard.press('Enter');
  await page.getByLabel('Verification code').fill('wrong');
  await page.keyboard.press('Enter');
  await expect(page.getByText('There was an error verifying your code. Please try again.')).toBeVisible();
  await page.getByRole('link', { name: 'Return to login' }).click();
  await page.getByLabel('Email address').fill('mara@nothwind.example');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Try a different email' }).click();

  await enterByCode(page, service, MARA);
  await page.getByRole('button', { name: 'Northwind Labs' }).press('Enter');
  await enterPassword(page, 'wrong');
  await expect(page.getByText('Invalid Password')).toBeVisible();
  await enterPassword(page, password);
  await expect(accountButton(page)).toBeVisible();
  await page.reload();
  await logOut(page);

  const card = page.getByRole('button', { name: `Northwind Labs Mara Okafor ${MARA}` });
  await card.click();
  await enterPassword(page, password);
  await logOut(page);

  await card.focus();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(card).toHaveCount(0);
  await page.reload();
  await expect(page.getByLabel('Email address')).toBeVisible();
});

test('whoever was on the way to an address gets there', async ({ page, service }) => {
  await page.goto(`${service.url}/?message=1&note=a%26b%20c`);
  await enterByCode(page, service, ANN);
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  const typed = Promise.withResolvers<void>();
  await page.route('**/passwords/authenticate', async (route) => {
    await typed.promise;
    await route.continue();
  });
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  await page.keyboard.type('and on');
  typed.resolve();
  await expect(composer(page)).toBeFocused();
  await expect(page).toHaveURL(/\?message=1&note=a%26b%20c$/);
});

test('too many wrong passwords lock the account, and the page says so', async ({ page, service }) => {
  await page.goto(`${service.url}/login`);
  await enterByCode(page, service, 'lars@northwind.example');
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  const lockedOut = page.getByText('Your account has been locked due to too many failed attempts.');
  await expect(async () => {
    await enterPassword(page, 'wrong');
    await expect(lockedOut).toBeVisible({ timeout: 500 });
  }).toPass();
});

test('a page that was opened without a network shows as soon as there is one', async ({ page, service }) => {
  await signIn(page, service);
  // The page gets the client's files even offline, as the desktop app does.
  await page.route(`${service.url}/**`, async (route) => {
    const request = route.request();
    if (!['document', 'script', 'stylesheet'].includes(request.resourceType())) {
      return route.continue();
    }
    const file = await fetch(request.url());
    const body = Buffer.from(await file.arrayBuffer());
    return route.fulfill({ body, contentType: file.headers.get('Content-Type') ?? '' });
  });
  await page.context().setOffline(true);
  await page.goto(`${service.url}/?message=1`, { waitUntil: 'commit' });
  // In some Chromium versions a new page is online again, so this is set anew.
  await page.context().setOffline(false);
  await page.context().setOffline(true);
  await expect(page.getByRole('heading', { name: 'Offline' })).toBeVisible();
  await page.context().setOffline(false);
  await expect(accountButton(page)).toBeVisible();
  await expect(page).toHaveURL(/\?message=1$/);
});

test('the sign-in pages have no accessibility finding', async ({ page, service }) => {
  const expectNoFinding = async () => expect(await findingsInBothThemes(page)).toEqual([]);
  for (const path of ['welcome', 'not-allowed', 'auth-error', 'login']) {
    await page.goto(`${service.url}/${path}`);
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    await expectNoFinding();
  }
  await enterByCode(page, service, ANN);
  await expectNoFinding();
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await enterPassword(page, 'wrong');
  await expect(page.getByText('Invalid Password')).toBeVisible();
  await expectNoFinding();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  await logOut(page);
  await expect(page.getByRole('heading', { name: 'Welcome back!' })).toBeVisible();
  await expectNoFinding();
});
