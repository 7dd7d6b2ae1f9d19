import { expect, test } from '../support/fixtures';
import { enterByCode, enterPassword, expectLive } from '../support/signed-in';

// On a busy machine a whole sign-in takes a while.
test.slow();

test('a preview build is signed in to on the main address, and gets the person back', async ({
  page,
  service,
}) => {
  await page.goto(`${service.url}/pr/12`);
  await expect(page.locator('body')).toHaveClass('sunshine');
  await page.getByRole('link', { name: 'Go to web' }).click();
  await expect(page).toHaveURL(/\/s\/login\?pr_number=12/);
  await enterByCode(page, service, 'ann@northwind.example');
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  await expectLive(page);
  await expect(page).toHaveURL(/\/pr\/12\/app\//);
});

test('the page before a preview build follows the older setting for dark colours', async ({
  page,
  service,
}) => {
  await page.addInitScript(() => localStorage.setItem('halvio-ui-theme', 'moonshine'));
  await page.goto(`${service.url}/pr/12/`);
  await expect(page.locator('body')).toHaveClass('moonshine');
});
