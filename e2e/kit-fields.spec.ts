import AxeBuilder from '@axe-core/playwright';

import { expect, test } from './fixtures';

for (const path of ['fields', 'lists']) {
  for (const theme of ['sunshine', 'moonshine']) {
    test(`${path} in ${theme} pass the accessibility check`, async ({ page, gallery }) => {
      await page.goto(`${gallery.url}/${path}?theme=${theme}`);
      await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
      const { violations } = await new AxeBuilder({ page }).analyze();
      expect(
        violations.map(({ id, nodes }) => `${id}: ${nodes.map((node) => node.html).join('\n')}`),
      ).toEqual([]);
    });
  }
}

test.describe('fields', () => {
  test.beforeEach(({ page, gallery }) => page.goto(`${gallery.url}/fields`));

  test('a required field complains only once it was emptied and left', async ({ page }) => {
    const name = page.getByLabel('Name', { exact: true });
    const error = page.getByText('This field is required.');
    await name.focus();
    await name.blur();
    await expect(error).toBeHidden();

    await name.fill('Ann');
    await name.fill('');
    await name.blur();
    await expect(error).toBeVisible();
    await expect(name).toHaveAccessibleDescription('This field is required.');
    await name.fill('Ann');
    await expect(error).toBeHidden();
  });

  test('the clear button shows with the text, empties the field and keeps the focus there', async ({
    page,
  }) => {
    for (const name of ['Search people', 'Filter channels']) {
      const field = page.getByRole('searchbox', { name });
      const clear = field.locator('..').getByRole('button', { name: 'Clear' });
      await field.fill('release');
      await field.blur();
      await expect(clear).toHaveCSS('opacity', '1');
      await clear.click();
      await expect(field).toHaveValue('');
      await expect(field).toBeFocused();
      await field.blur();
      await expect(clear).toHaveCSS('opacity', '0');
    }
  });

  test('a password shows and hides', async ({ page }) => {
    const field = page.getByRole('textbox', { name: 'Password' });
    await field.focus();
    await page.getByRole('button', { name: 'Show password' }).click();
    await expect(field).toHaveAttribute('type', 'text');
    await expect(field).toBeFocused();
    await page.getByRole('button', { name: 'Hide password' }).click();
    await expect(field).toHaveAttribute('type', 'password');
  });
});

test.describe('lists', () => {
  test.beforeEach(({ page, gallery }) => page.goto(`${gallery.url}/lists`));

  test('a clipped name has a tooltip', async ({ page }) => {
    await page.getByRole('link', { name: 'people-who-look-after' }).hover();
    await expect(page.locator('.mat-mdc-tooltip')).toContainText('and-the-announcements');
  });

  test('a switch shows what its owner says, and hiding a row does not follow its link', async ({ page }) => {
    const mute = page.getByRole('checkbox', { name: 'Mute channel' });
    await mute.click();
    await expect(mute).toBeChecked();
    await page.getByText('Mute channel').click();
    await expect(mute).not.toBeChecked();

    await page.getByText('Hide me').hover();
    await page.getByRole('button', { name: 'Hide' }).click();
    await expect(page.getByText('Hide me')).toBeHidden();
    await expect(page).toHaveURL(/lists/);
  });

  test('a conversation follows new messages until one scrolls up by more than 30 px', async ({ page }) => {
    const log = page.getByRole('log');
    const distance = () => log.evaluate((e) => Math.round(e.scrollHeight - e.scrollTop - e.clientHeight));
    const add = page.getByRole('button', { name: 'Add a message' });
    await add.click();
    await expect.poll(distance).toBe(0);

    await log.evaluate((element) => element.scrollBy(0, -30));
    await add.click();
    await expect.poll(distance).toBe(0);

    await log.evaluate((element) => element.scrollBy(0, -31));
    await expect.poll(distance).toBe(31);
    await add.click();
    await expect(log).toContainText('Message 15');
    expect(await distance()).toBeGreaterThan(31);
  });
});
