import { Page } from '@playwright/test';

import { PIXEL, signInForTest } from '../../service/testing';
import { chatNamed } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { startFileChannel } from './share-files';

const fileRow = (page: Page, name: string) => page.locator('halvio-channel-file-row', { hasText: name });
const namesOf = (page: Page) => page.locator('halvio-channel-file-row .name');

async function openFiles(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Files', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Files', exact: true })).toBeFocused();
}

test('two people see the same files of a conversation, whatever one of them does', async ({
  openAs,
  service,
}) => {
  // It opens two pages one after the other.
  test.slow();
  const mara = await signInForTest(service, 'mara@northwind.example');
  const { id, name, ann, ben, share } = await startFileChannel(service, [mara.userId]);
  await share(ben, 'The plan', { 'plan.png': PIXEL });
  const annPage = await openAs('ann@northwind.example', `/${id}/files`);
  await expect(namesOf(annPage)).toHaveText(['plan.png']);
  const maraPage = await openAs('mara@northwind.example', `/${id}/files`);
  await expect(namesOf(maraPage)).toHaveText(['plan.png']);
  await share(ann, 'The budget', { 'budget.csv': PIXEL });
  for (const page of [annPage, maraPage]) {
    await expect(namesOf(page)).toHaveText(['budget.csv', 'plan.png']);
  }

  // Only what the typed text finds, and Escape brings the rest back.
  const filter = annPage.getByRole('searchbox', { name: `Filter ${name} files` });
  await filter.fill('PLAN');
  await expect(annPage.getByText(`1 result in #${name}`)).toBeVisible();
  await expect(namesOf(annPage)).toHaveText(['plan.png']);
  await filter.press('Escape');
  await expect(namesOf(annPage)).toHaveText(['budget.csv', 'plan.png']);

  await fileRow(maraPage, 'budget.csv').click({ button: 'right' });
  await expect(maraPage.getByRole('menuitem')).toHaveText([
    'View info',
    'Download',
    'Go to message',
    'Pin to channel',
  ]);
  await maraPage.getByRole('menuitem', { name: 'Pin to channel' }).click();
  await expect(annPage.getByRole('button', { name: /budget\.csv, .* pinned$/ })).toBeVisible();

  const download = maraPage.waitForEvent('download');
  await fileRow(maraPage, 'budget.csv').click({ button: 'right' });
  await maraPage.getByRole('menuitem', { name: 'Download' }).click();
  expect((await download).suggestedFilename()).toBe('budget.csv');

  // Ann owns the org, so she may delete what Ben has sent. Mara's menu has no such entry.
  await fileRow(annPage, 'plan.png').hover();
  await annPage.getByRole('button', { name: 'More actions for plan.png' }).click();
  await annPage.getByRole('menuitem', { name: 'Delete' }).click();
  await expect(annPage.getByRole('dialog')).toContainText(`message in #${name} for everyone`);
  await annPage.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click();
  for (const page of [annPage, maraPage]) {
    await expect(namesOf(page)).toHaveText(['budget.csv']);
  }
});

test('the keyboard reaches everything in the files panel, and gets back where it was', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'offsite-porto');
  const page = await openAs('ann@northwind.example', `/${id}`);
  await openFiles(page);
  await expect(page.getByRole('link', { name: 'Files', exact: true })).toHaveAttribute(
    'aria-current',
    'true',
  );
  const row = page.getByRole('button', { name: /^house-guide\.pdf, sent by/ });
  await row.focus();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog')).toContainText('house-guide.pdf');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(row).toBeFocused();

  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'More actions for house-guide.pdf' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('menuitem', { name: 'View info' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog', { name: 'house-guide.pdf' })).toContainText('PDF file');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'More actions for house-guide.pdf' })).toBeFocused();

  // The next file takes the place of a deleted one.
  await page.keyboard.press('Enter');
  await page.getByRole('menuitem', { name: 'Delete' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).press('Enter');
  await expect(page.getByRole('button', { name: /^harbour-bell\.mp3, sent by/ })).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.getByRole('menuitem', { name: 'Go to message' }).press('Enter');
  await expect(page.getByText('For the light sleepers')).toBeInViewport();
});

test('without its flag there is no files panel', async ({ openAs, service }) => {
  service.context.flags.set('enable-file-library', false);
  const { id } = chatNamed(service, 'offsite-porto');
  const page = await openAs('ann@northwind.example', `/${id}/files`);
  await expect(page.getByRole('textbox', { name: 'Message #autumn-release' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Files', exact: true })).toHaveCount(0);
});
