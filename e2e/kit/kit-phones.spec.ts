import type { Locator, Page } from '@playwright/test';

import { findingsInBothThemes } from '../support/accessibility-findings';
import { expect, test } from '../support/parts';

test.use({ permissions: ['clipboard-read', 'clipboard-write'] });

async function paste(field: Locator, text: string): Promise<void> {
  await field.page().evaluate((copied) => navigator.clipboard.writeText(copied), text);
  await field.focus();
  await field.page().keyboard.press('ControlOrMeta+v');
}

/** Only the file with the number rules contains this text. */
async function blockNumberRules(page: Page): Promise<void> {
  await page.route(/\.js(\?|$)/, async (route) => {
    const response = await route.fetch();
    const isRules = (await response.text()).includes('Phone number too short after IDD');
    await (isRules ? route.abort() : route.fulfill({ response }));
  });
  // An earlier test may have left a page here that has the rules already.
  await page.goto('about:blank');
}

for (const rules of ['with', 'without'] as const) {
  test(`a pasted number brings its country along, ${rules} the number rules`, async ({ page, show }) => {
    if (rules === 'without') {
      await blockNumberRules(page);
    }
    const failure = page.waitForEvent('console', {
      predicate: (message) => message.text().includes('number rules are missing'),
    });
    failure.catch(() => undefined);
    await show('phones');
    const field = page.getByLabel('Mobile', { exact: true });
    const number = page.getByLabel('Mobile number');
    await expect(page.getByRole('button', { name: /United States/ }).first()).toBeVisible();
    if (rules === 'without') {
      await failure;
    }

    await paste(field, '+44 20 7946 0958');
    await expect(page.getByRole('button', { name: /United Kingdom/ })).toBeVisible();
    await expect(field).toHaveValue('+44 20 7946 0958');
    await expect(number).toHaveText(rules === 'with' ? '+442079460958' : '+44 20 7946 0958');
    await expect(page.getByRole('button', { name: 'Save' })).toBeEnabled();

    await field.fill('+٤٤ ٢٠ ٧٩٤٦ ٠٩٥٨');
    await expect(number).toHaveText(rules === 'with' ? '+442079460958' : '+44 20 7946 0958');

    await field.fill('020 7946 0958');
    await expect(number).toHaveText(rules === 'with' ? '+442079460958' : '+44 20 7946 0958');
    await expect(page.getByRole('button', { name: 'Save' })).toBeEnabled();
  });
}

test('a wrong number is told once the field was left, and judged anew with its country', async ({
  page,
  show,
}) => {
  await show('phones');
  const field = page.getByLabel('Mobile', { exact: true });
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  await field.focus();
  await expect(page.getByText('Invalid number')).toHaveCount(0);
  await field.blur();
  await expect(field).toHaveAccessibleDescription('Invalid number');
  await field.fill('612345');
  await expect(field).toHaveAccessibleDescription('Too short');
  await field.fill('6123456');
  await expect(field).toHaveAccessibleDescription('Invalid number');

  await page
    .getByRole('button', { name: /United States/ })
    .first()
    .click();
  await page.getByRole('combobox').fill('icel');
  await expect(page.getByRole('option')).toHaveCount(1);
  await page.keyboard.press('Enter');
  await expect(field).toBeFocused();
  await expect(field).toHaveAccessibleDescription('');
  await expect(page.getByLabel('Mobile number')).toHaveText('+3546123456');

  await expect(page.getByRole('button', { name: /France/ })).toBeVisible();
  await expect(page.getByLabel('Office number')).toHaveText('+33142685300');
});

test('in a dialog the countries lie above it, and Escape closes them alone', async ({ page, show }) => {
  await show('phones');
  await page.getByRole('button', { name: 'Add a phone number' }).click();
  const dialog = page.getByRole('dialog', { name: 'Add a phone number' });
  const search = page.getByRole('combobox');
  const country = dialog.getByRole('button', { name: /United States/ });
  await country.press('Enter');
  await expect(search).toBeFocused();
  // Hovering fails if something lies above the list.
  await page.getByRole('option', { name: /United States/ }).hover();
  await page.keyboard.press('Escape');
  await expect(search).toHaveCount(0);
  await expect(country).toBeFocused();
  await expect(dialog).toBeVisible();

  await country.click();
  await expect(search).toBeFocused();
  await page.mouse.click(4, 4);
  await expect(search).toHaveCount(0);
  await expect(dialog).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
});

test('phone fields pass the accessibility check', async ({ page, show }) => {
  test.slow();
  await show('phones');
  const country = page.getByRole('button', { name: /United States/ }).first();
  await expect(country).toBeVisible();
  expect(await findingsInBothThemes(page)).toEqual([]);
  await country.click();
  await expect(page.getByRole('combobox')).toBeFocused();
  expect(await findingsInBothThemes(page, '.phone-countries')).toEqual([]);
});
