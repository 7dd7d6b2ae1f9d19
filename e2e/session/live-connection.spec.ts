import { expect, test } from '../support/fixtures';
import { expectLive, logOut, signIn } from '../support/signed-in';

test('a signed-in person stays connected through a reload and a lost network, until they log out', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await page.goto(service.url);
  await expectLive(page);
  await page.reload();
  await expectLive(page);

  await page.context().setOffline(true);
  await expect(page.getByText('Having trouble connecting')).toBeVisible();
  await page.context().setOffline(false);
  await expectLive(page);

  await logOut(page);
  await expect(page).toHaveURL(/\/login$/);
  await page.goto(service.url);
  await expect(page).toHaveURL(/\/login\?next_route=%2F$/);
});
