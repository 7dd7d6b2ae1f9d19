import { Page } from '@playwright/test';

import { PIXEL } from '../../service/testing';
import { accessibilityFindings } from '../support/accessibility-findings';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

// Two people, and on a busy machine each step takes a while.
test.slow();

async function openAnnouncements(page: Page) {
  await page.getByRole('button', { name: 'Northwind Labs' }).first().click();
  await page.getByRole('button', { name: 'Announcements', exact: true }).click();
}

test('an announcement goes out as it is on the screen, and says so when it is deleted', async ({
  openAs,
}) => {
  const [ann, mara] = await Promise.all([openAs('ann@northwind.example'), openAs('mara@northwind.example')]);
  await openAnnouncements(ann);
  await ann.getByRole('button', { name: 'New Announcement' }).click();
  await expect(ann.getByLabel('Name', { exact: true })).toBeFocused();
  await ann.keyboard.type('Summer party');
  const text = ann.locator('halvio-announcement-details [contenteditable="true"]');
  await text.click();
  await ann.keyboard.type('See you on Friday');
  const chooser = ann.waitForEvent('filechooser');
  await ann.getByRole('button', { name: 'Upload File' }).click();
  await (await chooser).setFiles({ name: 'tent.png', mimeType: 'image/png', buffer: PIXEL });

  await expect(ann.getByRole('button', { name: 'Remove tent.png' })).toBeAttached();
  expect(await accessibilityFindings(ann)).toEqual([]);

  // Fails once: everything is still there for another try.
  await ann.route('**/api/v1/announcements', (route) => route.fulfill({ status: 400 }), { times: 1 });
  const save = ann.getByRole('button', { name: 'Save as Draft' });
  await save.click();
  await seeToast(ann, 'There was an error creating the announcement.');
  await expect(save).toBeFocused();
  await ann.keyboard.press('Enter');
  await expect(ann.getByRole('heading', { name: 'Summer party' })).toBeVisible();
  await expect(ann.getByRole('button', { name: 'Save Changes' })).toBeDisabled();
  const back = ann.getByRole('button', { name: 'Back to announcements' });
  await expect(back).toBeFocused();

  await text.click();
  await ann.keyboard.press('Control+End');
  await ann.keyboard.type(' at five');
  await ann.getByRole('button', { name: 'Publish' }).click();
  const question = ann.getByRole('dialog', { name: 'Publish Announcement' });
  await question.getByRole('button', { name: 'Publish' }).click();
  await expect(question).toBeHidden();
  await expect(ann.getByRole('button', { name: 'Publish' })).toBeHidden();
  await expect(back).toBeFocused();

  await mara.getByRole('button', { name: /^Messages/ }).click();
  await mara.getByRole('link', { name: 'Zib' }).click();
  const message = mara.locator('halvio-announcement-message');
  await expect(message).toContainText('See you on Friday at five');
  await expect(message).toContainText('tent.png');

  await back.click();
  await ann.getByRole('grid', { name: 'Announcements' }).getByText('Summer party').click({ button: 'right' });
  await ann.getByRole('menuitem', { name: 'Delete Announcement' }).click();
  await ann.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click();
  await expect(message).toHaveText('Original message has been deleted');
  await mara.getByRole('link', { name: 'Ann Keller' }).click();
  await mara.getByRole('link', { name: 'Zib' }).click();
  await expect(mara.getByText('This is the beginning of your updates from Zib')).toBeVisible();
  await expect(message).toBeHidden();
});
