import { Page } from '@playwright/test';

import { expect, test } from '../support/parts';

/** How far each card ends above the window's lower edge, the newest first, in whole pixels. */
async function offsets(page: Page): Promise<number[]> {
  return page
    .locator('.vyn-alert-notification')
    .evaluateAll((panes) =>
      panes
        .map((pane) => Math.round(window.innerHeight - pane.getBoundingClientRect().bottom))
        .sort((a, b) => b - a),
    );
}

test('corner alerts stand above each other and make room for the line that counts the others', async ({
  page,
  show,
}) => {
  await show('alerts');
  const another = page.getByRole('button', { name: 'Show an alert' });
  await another.click();
  await another.click();
  const first = page.getByRole('alert').filter({ hasText: 'Alert 1' });
  await expect(first).toBeVisible();
  const height = Math.round((await first.boundingBox())?.height ?? 0);
  await expect.poll(() => offsets(page)).toEqual([20 + height + 12, 20]);

  await another.click();
  await expect(page.getByText('1 more')).toBeVisible();
  await expect.poll(() => offsets(page)).toEqual([62 + height + 12, 62, 20]);

  await first.getByRole('button', { name: 'Close' }).click();
  await expect(page.getByText('Alert 3')).toBeVisible();
  await expect(page.getByText('1 more')).toBeHidden();
  await expect.poll(() => offsets(page)).toEqual([20 + height + 12, 20]);
});

test('the Tab key leads from a dialog to a card that came meanwhile, and back', async ({ page, show }) => {
  await show('alerts');
  await page.getByRole('button', { name: 'Ask something meanwhile' }).click();
  const dialog = page.getByRole('dialog');
  const answer = page.getByRole('alert').getByRole('button', { name: 'Close' });
  await expect(answer).toBeVisible();
  const last = dialog.getByRole('button').last();
  await last.focus();
  await page.keyboard.press('Tab');
  await expect(answer).toBeFocused();
  await page.keyboard.press('Shift+Tab');
  await expect(last).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await expect(dialog.getByRole('button').first()).toBeFocused();
  await last.focus();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(answer).toBeHidden();
  const hasFocus = () => dialog.evaluate((element) => element.contains(document.activeElement));
  await expect.poll(hasFocus).toBe(true);
});
