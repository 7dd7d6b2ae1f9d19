import { Page } from '@playwright/test';

import { chatNamed, composer, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

const tiles = (page: Page) => page.getByRole('listbox', { name: 'GIFs' }).getByRole('option');

async function openPicker(page: Page): Promise<void> {
  await composer(page).click();
  await composer(page).pressSequentially('/gip');
  await expect(page.getByRole('option')).toContainText(['/giphy']);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('combobox', { name: 'Search Giphy' })).toBeFocused();
}

test('a GIF waits in its chat, leaves with the text, and plays for everybody', async ({
  openAs,
  service,
}) => {
  const [release, random] = ['autumn-release', 'random'].map((name) => `/${chatNamed(service, name).id}`);
  const [ann, ben] = [await openAs(undefined, release), await openAs('ben@northwind.example', random)];
  const enclosed = ann.getByRole('list', { name: 'Attached' }).getByRole('listitem');

  await openPicker(ann);
  await expect(tiles(ann)).toHaveCount(9);
  // Enter comes while the popular GIFs still show.
  await ann.getByRole('combobox', { name: 'Search Giphy' }).evaluate((field: HTMLInputElement) => {
    field.value = 'dancing';
    field.dispatchEvent(new Event('input'));
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  });
  await expect(tiles(ann)).toHaveCount(1);
  await ann.keyboard.press('Enter');
  await expect(enclosed).toHaveCount(1);
  await expect(composer(ann)).toBeFocused();

  await ann.locator(`a[href="${random}"]`).click();
  await expect(enclosed).toHaveCount(0);
  await write(ann, 'Only words');
  await expect(row(ben, 'Only words')).toHaveCount(1);
  await expect(row(ben, 'Only words').locator('video')).toHaveCount(0);

  await ben.locator(`a[href="${release}"]`).click();
  await ann.locator(`a[href="${release}"]`).click();
  await expect(enclosed).toHaveCount(1);

  // What can't be sent comes back, and the GIF with it.
  await ann.route('**/messages', (route) =>
    route.request().method() === 'POST' ? route.fulfill({ status: 500, body: '{}' }) : route.fallback(),
  );
  await write(ann, 'Friday!');
  await seeToast(ann, 'There was an error sending this message.');
  await expect(composer(ann)).toHaveText('Friday!');
  await expect(enclosed).toHaveCount(1);
  await ann.unroute('**/messages');
  await composer(ann).press('Enter');

  for (const page of [ann, ben]) {
    const film = row(page, 'Friday!').locator('video');
    await expect(film).toHaveAccessibleName('Dancing Cat');
    await expect
      .poll(() => film.evaluate((video: HTMLVideoElement) => !video.paused && video.currentTime > 0))
      .toBe(true);
  }
  await expect(enclosed).toHaveCount(0);
});

test('the search shows what was typed last, says what went wrong, and tries again', async ({
  openAs,
  service,
}) => {
  const page = await openAs(undefined, `/${chatNamed(service, 'autumn-release').id}`);
  const slow = Promise.withResolvers<void>();
  await page.route(/search\?.*q=ca&/, (route) => slow.promise.then(() => route.fallback()));
  await openPicker(page);
  await expect(tiles(page)).toHaveCount(9);
  const asked = page.waitForRequest(/q=ca&/);
  await page.keyboard.type('ca');
  await asked;
  await page.keyboard.type('t');
  await expect(tiles(page)).toHaveCount(5);
  slow.resolve();
  await page.waitForResponse(/q=ca&/);
  await expect(tiles(page)).toHaveCount(5);
  await expect(page.getByRole('img', { name: /\bcat\b/i })).toHaveCount(5);

  await page.route(/search\?/, (route) => route.fulfill({ status: 400 }));
  await page.keyboard.type('s');
  await expect(page.getByText("The GIFs couldn't be loaded.")).toBeVisible();
  await expect(page.getByText('No GIFs found')).toHaveCount(0);
  await page.unroute(/search\?/);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText('No GIFs found')).toBeVisible();
});
