import type { Locator, Page } from '@playwright/test';

import { findingsInBothThemes } from '../support/accessibility-findings';
import { expect, test } from '../support/parts';

/** A Thursday. */
test.use({ today: new Date(2026, 2, 12, 15, 30) });

test.beforeEach(({ show }) => show('dates'));

function trigger(page: Page, group: string): Locator {
  return page.getByRole('group', { name: group, exact: true }).getByRole('button');
}

function day(page: Page, name: string): Locator {
  return page.getByRole('dialog').getByRole('button', { name, exact: true });
}

test('calendars and times pass the accessibility check', async ({ page }) => {
  test.slow();
  await expect(page.getByRole('heading', { name: 'Calendar' })).toBeVisible();
  expect(await findingsInBothThemes(page)).toEqual([]);
  for (const group of ['Audited', 'Alarm']) {
    await trigger(page, group).click();
    await expect(page.getByRole('dialog')).toBeVisible();
    expect(await findingsInBothThemes(page, '.cdk-overlay-container')).toEqual([]);
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toHaveCount(0);
  }
});

test('a range is picked by keyboard, and stands when a change of it is cancelled', async ({ page }) => {
  const range = page.getByLabel('Audited range');
  await trigger(page, 'Audited').press('Enter');
  await expect(day(page, 'March 3, 2026')).toBeFocused();
  // The calendar moves the focus when it is drawn: keys that come faster than that go to the day before.
  const press = async (key: string, date: number) => {
    await page.keyboard.press(key);
    await expect(day(page, `March ${date}, 2026`)).toBeFocused();
  };
  await press('ArrowDown', 10);
  await page.keyboard.press('Enter');
  await expect(day(page, 'March 10, 2026')).toHaveAttribute('aria-pressed', 'true');
  await press('ArrowLeft', 9);
  await press('ArrowRight', 10);
  await press('ArrowRight', 11);
  await page.keyboard.press('Enter');
  await expect(day(page, 'March 11, 2026')).toHaveAttribute('aria-pressed', 'true');
  await expect(range).toHaveText('Mar 3, 2026 to Mar 12, 2026');
  await page.getByRole('button', { name: 'OK' }).press('Enter');
  await expect(range).toHaveText('Mar 10, 2026 to Mar 11, 2026');
  await expect(trigger(page, 'Audited')).toBeFocused();
  await expect(trigger(page, 'Audited')).toHaveText('Mar 10 - Mar 11');

  await page.keyboard.press('Enter');
  await expect(day(page, 'March 10, 2026')).toBeFocused();
  await press('ArrowUp', 3);
  await page.keyboard.press('Enter');
  await expect(day(page, 'March 3, 2026')).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('button', { name: 'Cancel' }).press('Enter');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(range).toHaveText('Mar 10, 2026 to Mar 11, 2026');

  await trigger(page, 'Audited').click();
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await expect(trigger(page, 'Audited')).toHaveText('Choose a date range');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a range ends today at the latest, and may have a start alone', async ({ page }) => {
  const sent = trigger(page, 'Sent');
  await sent.click();
  await expect(day(page, 'March 13, 2026')).toBeDisabled();
  await page.keyboard.press('Escape');
  await expect(sent).toHaveText('Choose a date range');

  await sent.click();
  await day(page, 'March 10, 2026').click();
  await page.keyboard.press('Escape');
  await expect(sent).toHaveText('Mar 10 - Mar 12');
  await expect(page.getByLabel('Sent range')).toHaveText('Mar 10, 2026 to');
});

test.describe('on a day of 23 hours', () => {
  test.use({ timezoneId: 'Europe/Berlin', today: new Date('2026-03-29T15:30:00+02:00') });

  test('tomorrow is no part of today', async ({ page }) => {
    for (const group of ['Sent', 'Born']) {
      await trigger(page, group).click();
      await expect(day(page, 'March 29, 2026')).toBeEnabled();
      await expect(day(page, 'March 30, 2026')).toBeDisabled();
      await page.keyboard.press('Escape');
      await expect(page.getByRole('dialog')).toHaveCount(0);
    }
  });
});

test('the header leads to months and years', async ({ page }) => {
  const calendar = page.locator('vyn-calendar').first();
  // The list of years also contains the year in the header, so the last match is pressed.
  const press = (name: string) => calendar.getByRole('button', { name, exact: true }).last().click();
  await press('Previous month');
  await press('Next year');
  await expect(calendar.getByRole('button', { name: 'Feb', exact: true })).toBeVisible();
  await press('2027');
  await press('Next year');
  await expect(calendar.getByRole('button', { name: '2051', exact: true, expanded: true })).toBeVisible();
  await press('2051');
  await press('April 2051');
  await press('April 9, 2051');
  await expect(page.getByLabel('Day', { exact: true })).toHaveText('Apr 9, 2051');
});

test('in a dialog, the time menu closes before the dialog, by Escape and by a click beside it', async ({
  page,
}) => {
  await page.getByRole('button', { name: 'Clear status' }).click();
  const dialog = page.getByRole('dialog', { name: 'Clear status' });
  const menu = page.getByRole('dialog', { name: 'Time' });
  await dialog.getByRole('button', { name: 'Pick a time' }).click();
  await expect(menu.getByLabel('Hour')).toBeFocused();
  await page.mouse.click(4, 4);
  await expect(menu).toHaveCount(0);
  await expect(dialog).toBeVisible();

  await dialog.getByRole('button', { name: 'Pick a time' }).press('Enter');
  await expect(menu.getByLabel('Hour')).toBeFocused();
  await page.keyboard.type('4');
  await page.keyboard.press('Tab');
  await page.keyboard.type('99');
  await expect(menu.getByLabel('Minute')).toHaveValue('59');
  await menu.getByRole('tab', { name: 'PM' }).click();
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);
  await expect(dialog.getByRole('button', { name: '4:59 PM' })).toBeFocused();

  await expect(dialog.getByRole('button', { name: 'Save' })).toBeDisabled();
  await dialog.getByRole('button', { name: 'Choose a date' }).click();
  await expect(day(page, 'March 11, 2026')).toBeDisabled();
  await day(page, 'March 13, 2026').click();
  await expect(dialog.getByRole('button', { name: 'Save' })).toBeEnabled();

  await dialog.getByRole('button', { name: '4:59 PM' }).click();
  await expect(menu.getByLabel('Hour')).toHaveValue('4');
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
});

test('a time is shown as typed, the first hour of the day included', async ({ page }) => {
  const entry = page.locator('vyn-time-input').first();
  const [hour, minute] = [entry.getByLabel('Hour'), entry.getByLabel('Minute')];
  const time = page.getByLabel('Entered time');
  await expect(hour).toHaveValue('12');
  await entry.getByRole('tab', { name: 'AM' }).click();
  await expect(time).toContainText('"hours": 0, "minutes": 30');
  await minute.fill('7');
  await expect(minute).toHaveValue('7');
  await minute.blur();
  await expect(minute).toHaveValue('07');
  await hour.fill('13');
  await expect(hour).toHaveValue('12');
  await expect(time).toContainText('"hours": 0, "minutes": 7');
  await expect(page.getByLabel('Seats')).toHaveValue('07');

  // An hour that is left out is 12, not the one of the placeholder, and the next digit replaces it.
  const alarm = trigger(page, 'Alarm');
  const menu = page.getByRole('dialog', { name: 'Time' });
  await alarm.click();
  await menu.getByRole('tab', { name: 'PM' }).click();
  await expect(menu.getByLabel('Hour')).toHaveValue('12');
  await expect(alarm).toHaveText('12:00 PM');
  await menu.getByLabel('Hour').click();
  await page.keyboard.type('4');
  await expect(alarm).toHaveText('4:00 PM');
  await page.keyboard.press('Escape');
  await alarm.click();
  await expect(menu.getByLabel('Hour')).toBeFocused();
  await page.keyboard.type('5');
  await expect(alarm).toHaveText('5:00 PM');
});

test('in a menu, the card is used by keyboard, and its switches take the date and the time away', async ({
  page,
}) => {
  await page.getByRole('button', { name: 'Remind me' }).press('Enter');
  const menu = page.getByRole('menu');
  const next = menu.getByRole('button', { name: 'March 13, 2026' });
  await expect(menu.getByRole('button', { name: 'March 12, 2026' })).toBeFocused();
  await page.keyboard.press('ArrowRight');
  await expect(next).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(next).toHaveAttribute('aria-pressed', 'true');
  await page.keyboard.press('Tab');
  await expect(menu.getByRole('checkbox', { name: 'Time' })).toBeFocused();
  await page.keyboard.press('Space');
  await expect(menu.getByLabel('Hour')).toBeVisible();
  await menu.getByRole('tab', { name: 'AM' }).focus();
  await page.keyboard.press('Tab');
  await expect(menu.getByRole('checkbox', { name: 'Date' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);

  const due = page.getByLabel('Due at');
  await expect(due).toContainText('Mar 12, 2026');
  await page.getByRole('checkbox', { name: 'Due date' }).click();
  await expect(due).toHaveText('null');
  await page.getByRole('checkbox', { name: 'Due date' }).click();
  await expect(due).toHaveText('Mar 12, 2026 null');
  await expect(page.getByRole('checkbox', { name: 'Due time' })).not.toBeChecked();
});
