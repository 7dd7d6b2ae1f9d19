import { Page } from '@playwright/test';

import { composer } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { leftBar } from '../support/left-bar';
import { write } from '../support/written';

const split = (page: Page) => page.locator('halvio-split-channel-sidebar');
const main = (page: Page) => page.getByRole('main');

async function openBeside(page: Page, channel: string): Promise<void> {
  await page.getByRole('link', { name: channel }).first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Open in Split View' }).click();
  await expect(split(page).getByRole('heading', { name: channel, exact: true })).toBeVisible();
}

test('shows a second chat beside the first, each with a text and a thread of its own', async ({
  openAs,
  service,
}) => {
  const ann = await openAs();
  await ann.getByRole('link', { name: 'engineering' }).first().click();
  await expect(main(ann).getByRole('heading', { name: 'engineering', exact: true })).toBeVisible();
  await openBeside(ann, 'random');

  const beside = split(ann).locator('.input-area .ProseMirror');
  await composer(ann).click();
  await composer(ann).pressSequentially('for the first');
  await beside.click();
  await beside.pressSequentially('for the second');
  await expect(composer(ann)).toHaveText('for the first');

  for (const [channel, place] of [
    ['engineering', main(ann)],
    ['random', split(ann)],
  ] as const) {
    await write(service, 'ben', channel, `Hello ${channel}`);
    await expect(place.locator('halvio-message', { hasText: `Hello ${channel}` })).toBeVisible();
  }

  const address = ann.url();
  await beside.press('Enter');
  const sent = split(ann).locator('halvio-message', { hasText: 'for the second' });
  // Letters act in the main view only, since both may show the same message.
  await sent.locator('.message').focus();
  await ann.keyboard.press('e');
  await expect(sent.locator('.ProseMirror')).toHaveCount(0);
  await sent.click({ button: 'right' });
  await ann.getByRole('menuitem', { name: 'Start Thread' }).click();
  await expect(split(ann).getByRole('heading', { name: 'Create Thread' })).toBeVisible();
  await split(ann).getByRole('button', { name: 'Close' }).click();
  await expect(split(ann).getByRole('heading', { name: 'random', exact: true })).toBeVisible();
  expect(ann.url()).toBe(address);

  await ann.reload();
  await expect(split(ann).locator('halvio-message', { hasText: 'for the second' })).toBeVisible();
  await expect(main(ann).getByRole('heading', { name: 'engineering', exact: true })).toBeVisible();
  await split(ann).getByRole('button', { name: 'Close' }).click();
  await expect(split(ann)).toHaveCount(0);
});

test('shows one chat twice with one draft, and nothing of it in another org', async ({ openAs }) => {
  const page = await openAs();
  await openBeside(page, 'engineering');
  await page.getByRole('link', { name: 'engineering' }).first().click();
  await expect(main(page).getByRole('heading', { name: 'engineering', exact: true })).toBeVisible();
  await composer(page).click();
  await composer(page).pressSequentially('said once');
  await composer(page).press('Enter');
  for (const place of [main(page), split(page)]) {
    await expect(place.locator('halvio-message', { hasText: 'said once' })).toHaveCount(1);
  }

  await page.getByRole('button', { name: 'Switch to Lantern Studio' }).click();
  await expect(leftBar(page)).toContainText('Lantern Studio');
  await expect(split(page)).toHaveCount(0);
});
