import { expect, test } from '../support/fixtures';

test('a call shows everybody, and every control works by key', async ({ page, gallery }) => {
  // A grid of 1280 × 600 pixels, without the frame around it.
  await page.setViewportSize({ width: 1400, height: 900 });
  await page.goto(`${gallery.url}/call?people=7&width=1306&height=714`);
  const call = page.getByRole('region', { name: 'Call' });
  const tiles = call.getByRole('group');
  await expect(tiles).toHaveCount(7);
  const placesAlong = (side: 'x' | 'y') =>
    tiles.evaluateAll((all, side) => new Set(all.map((one) => one.getBoundingClientRect()[side])).size, side);
  await expect.poll(() => placesAlong('y')).toBe(2);
  const width = async () => Math.round((await tiles.first().boundingBox())?.width ?? 0);
  await expect.poll(width).toBe(311);

  await call.getByRole('button', { name: 'Participants' }).press('Enter');
  const people = page.getByRole('dialog', { name: 'Participants' });
  await expect(people.getByRole('searchbox')).toBeFocused();
  await page.keyboard.type('kofi');
  await expect(people.getByRole('listitem')).toHaveCount(1);
  await people.getByRole('button', { name: 'Pin Kofi Mensah' }).press('Enter');
  await people.getByRole('button', { name: 'Mute Kofi Mensah' }).press('Enter');
  await expect(people.getByRole('button', { name: 'Muted: Kofi Mensah' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(people).toBeHidden();
  await expect(call.getByRole('button', { name: 'Participants' })).toBeFocused();
  await expect(tiles.first()).toHaveAccessibleName('Kofi Mensah');
  await expect(tiles.first().getByText('Microphone off')).toBeAttached();

  await call.getByRole('button', { name: 'Change layout' }).press('Enter');
  await page.getByRole('menuitemradio', { name: 'Spotlight' }).press('Enter');
  await expect(tiles).toHaveCount(2);

  await call.getByRole('button', { name: 'Send Reaction' }).press('Enter');
  await page.getByRole('dialog', { name: 'Emoji' }).getByRole('combobox').fill('tada');
  await page.keyboard.press('Enter');
  await expect(call.locator('halvio-call-reaction')).toContainText('Ann Keller');

  // Where a grid would hold only oneself and a number, somebody else shows.
  await page.goto(`${gallery.url}/call?people=3&width=350&height=300`);
  await expect(tiles).toHaveCount(1);
  await expect(tiles).not.toHaveAccessibleName('Ann Keller');
});
