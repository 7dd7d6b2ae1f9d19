import { expect, test } from './fixtures';

test('a visitor sees the welcome card, whatever address led to the client', async ({ page, service }) => {
  for (const path of ['/welcome', '/s/welcome', '/no/such/page']) {
    await page.goto(service.url + path);
    await expect(page.getByRole('heading', { name: 'Welcome to Halvio' })).toBeVisible();
  }
});
