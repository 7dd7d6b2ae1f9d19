import { Locator, Page } from '@playwright/test';

import { signInForTest } from '../../service/testing';
import { findingsInBothThemes } from '../support/accessibility-findings';
import { expect, test } from '../support/parts';
import { signIn } from '../support/signed-in';

const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/140.0.0.0 Safari/537.36';

const panel = (page: Page) => page.getByRole('dialog', { name: 'Emoji' });
const picked = (page: Page) => page.getByRole('status');

test('draws text, and on Windows cells of the sheet, which no other system loads', async ({
  browser,
  page: usualPage,
  parts,
}) => {
  for (const userAgent of [WINDOWS, undefined]) {
    const page = userAgent ? await browser.newPage({ userAgent }) : usualPage;
    const sheets: string[] = [];
    page.on('request', (request) => {
      expect(new URL(request.url()).host, 'nothing comes from elsewhere').toBe(new URL(parts.url).host);
      if (request.url().endsWith('.png')) {
        sheets.push(request.url());
      }
    });
    await page.goto(`${parts.url}/emoji`);
    const emoji = (name: string) => page.locator(`[data-pw="emoji-${name}"]`);
    const [plain, toned, unknown] = [emoji('+1'), emoji('thumbsup::skin-tone-3'), emoji('no_such_emoji')];
    await expect(unknown).toHaveText(':no_such_emoji:');
    if (userAgent) {
      const position = (drawn: Locator) => drawn.evaluate((one) => getComputedStyle(one).backgroundPosition);
      await expect(plain).toHaveClass(/qv-ql-emoji-sprite sx-\d+ sy-\d+/);
      expect(await position(plain)).not.toBe(await position(toned));
      await expect.poll(() => sheets).toHaveLength(1);
      await page.close();
    } else {
      await expect(plain).toHaveText('👍');
      await expect(toned).toHaveText('👍🏼');
      await page.waitForLoadState('networkidle');
      expect(sheets).toEqual([]);
    }
  }
});

test('is led by keys: search, pick, and back to where one came from', async ({ page, show }) => {
  await show('emoji');
  const trigger = page.getByRole('button', { name: 'Emoji middle' });
  await trigger.press('Enter');
  await expect(page.getByRole('combobox', { name: 'Search emoji' })).toBeFocused();
  await page.keyboard.type('fire');
  await expect(page.getByRole('option', { selected: true })).toHaveAccessibleName('Fire');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(picked(page)).toHaveText(':fireworks:');
  await expect(panel(page)).toBeHidden();
  await expect(trigger).toBeFocused();

  // What was picked is among the frequent ones; the search is empty again.
  await trigger.press('Enter');
  const frequent = panel(page).getByRole('group', { name: 'Frequently used' });
  await expect(frequent.getByRole('option', { name: 'Fireworks' })).toBeVisible();
  await page.getByRole('button', { name: 'Flags' }).press('Enter');
  await expect(page.getByRole('option', { selected: true })).toBeInViewport();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(picked(page)).toHaveText(/^:flag-/);
});

test('lies above a dialog, which takes keys and clicks again once it is closed', async ({ page, show }) => {
  await show('emoji');
  await page.getByRole('button', { name: 'From a dialog' }).click();
  const dialog = page.getByRole('dialog', { name: 'Set a status' });
  const trigger = dialog.getByRole('button', { name: 'Choose emoji' });

  await trigger.click();
  await panel(page).getByRole('option', { name: 'Fire', exact: true }).first().click();
  await expect(dialog.getByText('🔥')).toBeVisible();

  await trigger.click();
  await expect(panel(page)).toBeVisible();
  await page.mouse.click(4, 4);
  await expect(panel(page)).toBeHidden();

  await trigger.click();
  await expect(panel(page)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(panel(page)).toBeHidden();
  await expect(trigger).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(dialog).toBeHidden();
});

test('moves to the next trigger, and closes with a click elsewhere', async ({ page, show }) => {
  await show('emoji');
  await page.getByRole('button', { name: 'Emoji top-left' }).click();
  await expect(panel(page)).toBeVisible();
  const left = (await panel(page).boundingBox())?.x ?? 0;
  await page.getByRole('button', { name: 'Emoji top-right' }).click();
  await expect.poll(async () => (await panel(page).boundingBox())?.x).toBeGreaterThan(left + 200);
  await page.getByRole('heading', { level: 1 }).click();
  await expect(panel(page)).toBeHidden();
});

test('stays whole in a small window', async ({ page, show }) => {
  await page.setViewportSize({ width: 420, height: 440 });
  await show('emoji');
  for (const corner of ['top-left', 'bottom-right']) {
    await page.getByRole('button', { name: `Emoji ${corner}` }).click();
    await expect(panel(page)).toHaveCSS('opacity', '1');
    await expect(panel(page)).toBeInViewport({ ratio: 1 });
    await page.keyboard.press('Escape');
  }
});

test('keeps the skin tone and forgets deleted emoji of the org', async ({ page, show }) => {
  await show('emoji');
  const trigger = page.getByRole('button', { name: 'Emoji middle' });
  await trigger.click();
  await page.getByRole('button', { name: /^Choose skin tone/ }).click();
  await page.getByRole('button', { name: 'Medium', exact: true }).click();
  await page.getByRole('combobox').fill('wave');
  await page.keyboard.press('Enter');
  await expect(picked(page)).toHaveText(':wave::skin-tone-4:');

  await trigger.click();
  await page.getByRole('combobox').fill('happy');
  await page.getByRole('option', { name: 'green-grin' }).click();
  await expect(picked(page)).toHaveText(':green-grin:');

  await page.reload();
  await trigger.click();
  const option = (name: string) => panel(page).getByRole('option', { name, exact: true }).first();
  await expect(option('Thumbs Up')).toHaveText('👍🏽');
  await page.getByRole('combobox').fill('green-grin');
  await expect(option('green-grin')).toBeVisible();
  await page.getByRole('button', { name: 'Delete a custom emoji' }).click();
  await expect(panel(page).getByText('No emoji found')).toBeVisible();
  await page.getByRole('button', { name: 'Clear' }).click();
  await expect(option('Thumbs Up')).toBeVisible();
  await expect(option('green-grin')).toHaveCount(0);
});

test('follows the emoji that others give to the org', async ({ takePage, gallery }) => {
  const page = await takePage();
  await signIn(page, gallery, 'ben@northwind.example');
  await page.goto(`${gallery.url}/shell/emoji`);
  const emojis = page.getByRole('list', { name: 'Emoji' }).getByRole('listitem');
  // The session needs a moment to start.
  await expect(emojis).toHaveCount(3);

  const ann = await signInForTest(gallery, 'ann@northwind.example');
  const created = await ann.send('POST', 'adminapi/v1/orgs/[org]/emojis/custom', {
    name: 'ship-it',
    imageData: 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7',
  });
  expect(created.status).toBe(204);
  // Messages draw it by its class alone.
  const drawn = page.locator('.qv-ql-emoji-custom-ship-it');
  await expect(drawn).toHaveCSS('background-image', /^url\("data:image\/gif;base64,R0lG/);
  await expect(drawn).toHaveCSS('width', '22px');

  const path = `adminapi/v1/orgs/[org]/emojis/custom/${created.headers.get('Location')?.split('/').at(-1)}`;
  await ann.send('PATCH', path, { name: 'shipped' });
  await expect(emojis.filter({ hasText: ':shipped:' })).toHaveCount(1);
  await expect(page.locator('.qv-ql-emoji-custom-shipped')).toHaveCSS('width', '22px');
  await ann.send('DELETE', path);
  await expect(emojis).toHaveCount(3);
});

test('has no accessibility finding', async ({ page, show }) => {
  test.slow();
  await show('emoji');
  await page.getByRole('button', { name: 'Emoji middle' }).click();
  await expect(panel(page).getByRole('option').first()).toBeVisible();
  await expect(panel(page)).toHaveCSS('opacity', '1');
  expect(await findingsInBothThemes(page)).toEqual([]);
});
