import { expect, test } from './fixtures';
import { signIn } from './signed-in';

test('a signed-in person stays connected through a reload and a lost network', async ({ page, service }) => {
  await signIn(page, service);
  await page.goto(service.url);
  const connection = page.getByRole('status');
  await expect(page.getByText('ann@northwind.example')).toBeVisible();
  await expect(connection).toHaveText('Live');

  await page.reload();
  await expect(connection).toHaveText('Live');

  await page.context().setOffline(true);
  await expect(connection).toHaveText('Connecting …');
  await page.context().setOffline(false);
  await expect(connection).toHaveText('Live');
});

test('a log-out ends on the sign-in page', async ({ page, service }) => {
  await signIn(page, service);
  await page.goto(service.url);
  await page.getByRole('button', { name: 'Logout' }).click();
  await expect(page).toHaveURL(/\/login$/);
  await page.goto(service.url);
  await expect(page).toHaveURL(/\/login\?next_route=%2F$/);
});
