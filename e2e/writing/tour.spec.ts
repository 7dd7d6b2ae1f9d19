import { call } from '../support/call-page';
import { header } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

test('shows newcomers around by keyboard, until they have closed it', async ({ openAs, service }) => {
  service.context.db.run('DELETE FROM dismissed_app_alerts');
  const page = await openAs();
  const tour = page.locator('halvio-app-alert');
  await expect(tour.getByRole('heading', { name: 'Welcome to Halvio' })).toBeVisible();
  await expect(tour.getByRole('button', { name: 'Previous' })).toBeDisabled();
  await page.getByRole('button', { name: 'Northwind Labs' }).click();
  await expect(page.getByRole('dialog', { name: 'Organization' })).toBeVisible();
  await expect(tour).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(tour).toBeVisible();
  await header(page).getByRole('button', { name: 'Call', exact: true }).click();
  const leave = call(page).getByRole('button', { name: 'Leave' });
  await expect(leave).toBeVisible();
  await expect(tour).toBeHidden();
  await leave.click();
  const next = tour.getByRole('button', { name: 'Next' });
  await next.focus();
  for (const heading of [
    'Make Halvio your own',
    'Connect with other organizations',
    'Channels, Replies, & Threads',
    'Keep the conversation moving',
  ]) {
    await page.keyboard.press('Enter');
    await expect(tour.getByRole('heading')).toHaveText([heading]);
  }
  await expect(next).toBeDisabled();

  await page.route('**/appAlerts/desktop/dismiss', (route) => route.fulfill({ status: 500, body: '{}' }));
  const close = tour.getByRole('button', { name: 'Close' });
  await close.click();
  await seeToast(page, 'Failed to dismiss alert');
  await expect(tour.getByRole('heading')).toBeVisible();
  await page.unroute('**/appAlerts/desktop/dismiss');
  await close.click();
  await expect(tour).toHaveCount(0);

  const asked = page.waitForResponse('**/appAlerts/desktop');
  await page.reload();
  expect((await asked).status()).toBe(204);
  await expect(tour).toHaveCount(0);
});
