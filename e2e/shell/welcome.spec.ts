import { expect, test } from '../support/fixtures';

test('a visitor sees the welcome card at both of the client addresses', async ({ page, service }) => {
  for (const path of ['/welcome', '/s/welcome']) {
    await page.goto(service.url + path);
    await expect(page.getByRole('heading', { name: 'Welcome to Halvio' })).toBeVisible();
  }
  await page.getByRole('link', { name: 'Go To Halvio' }).click();
  await expect(page).toHaveURL(/\/s\/login\?next_route=%2F$/);
});
