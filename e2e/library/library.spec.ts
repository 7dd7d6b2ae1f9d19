import { Page } from '@playwright/test';

import { LIBRARY, addFolder, addLibraryFile, listing } from '../../service/library/testing';
import { PIXEL, signInForTest } from '../../service/testing';
import { composer, row } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';
import { startFileChannel } from '../files/share-files';

const panelOf = (page: Page) => page.locator('halvio-org-library-panel');
const fileIn = (page: Page, name: string) =>
  panelOf(page).getByRole('button', { name: `Open ${name}`, exact: true });
const folderIn = (page: Page, name: string) =>
  panelOf(page).getByRole('button', { name: `Open folder ${name}` });

async function openLibrary(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Org Library', exact: true }).click();
  await expect(folderIn(page, 'Guides')).toBeVisible();
}

async function upload(page: Page, ...names: readonly string[]): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await panelOf(page).getByRole('button', { name: 'Upload files' }).first().click();
  const files = names.map((name) => ({ name, mimeType: 'image/png', buffer: Buffer.from(PIXEL) }));
  await (await chooser).setFiles(files);
}

async function choose(page: Page, item: string, command: string): Promise<void> {
  await panelOf(page)
    .getByRole('button', { name: `More actions for ${item}` })
    .press('Enter');
  await page.getByRole('menuitem', { name: command }).press('Enter');
}

test('people see what others put into the library, as long as they may', async ({ openAs, service }) => {
  test.slow();
  const lars = await signInForTest(service, 'lars@northwind.example');
  const { id } = await startFileChannel(service, [lars.userId]);
  const annPage = await openAs('ann@northwind.example', `/${id}`);
  await openLibrary(annPage);

  // The next visit begins in the same folder.
  await folderIn(annPage, 'Guides').focus();
  for (const name of ['Guides', 'Pictures', 'Outdoors']) {
    await expect(folderIn(annPage, name)).toBeFocused();
    await annPage.keyboard.press('Enter');
  }
  await expect(fileIn(annPage, 'river-at-six.jpg')).toBeFocused();
  await annPage.reload();
  await expect(fileIn(annPage, 'river-at-six.jpg')).toBeVisible();
  await panelOf(annPage).getByRole('button', { name: 'Org Library', exact: true }).click();

  // The second time, the folder shows at once, and the second click must not open what is under the pointer then.
  for (const click of ['click', 'dblclick'] as const) {
    await folderIn(annPage, 'Prices')[click]({ delay: 20 });
    await expect(fileIn(annPage, 'price-list-draft-3.csv')).toBeFocused();
    await panelOf(annPage).getByRole('button', { name: 'Org Library', exact: true }).click();
  }

  await panelOf(annPage).getByRole('button', { name: 'New folder' }).click();
  // This is all that a field hears while somebody looks at another window.
  await annPage.getByLabel('New folder name').dispatchEvent('blur');
  await annPage.getByLabel('New folder name').fill('guides');
  await annPage.keyboard.press('Enter');
  await expect(panelOf(annPage).getByRole('alert')).toContainText('already exists here');
  await annPage.getByLabel('New folder name').fill('Plans');
  await annPage.keyboard.press('Enter');
  await expect(panelOf(annPage).getByRole('button', { name: 'New folder' })).toBeFocused();
  await folderIn(annPage, 'Plans').click();
  await upload(annPage, 'roof.png', 'walls.png');

  const larsPage = await openAs('lars@northwind.example', `/${id}`);
  await openLibrary(larsPage);
  await folderIn(larsPage, 'Plans').click();
  await expect(fileIn(larsPage, 'walls.png')).toBeVisible();
  await expect(panelOf(larsPage).getByRole('button', { name: 'Upload files' })).toHaveCount(0);

  // Only the file whose name is taken waits for an answer.
  await upload(annPage, 'walls.png', 'floor.png');
  await expect(annPage.getByRole('dialog')).toContainText('"walls.png" already exists');
  await expect(fileIn(larsPage, 'floor.png')).toBeVisible();
  await annPage.getByRole('radio', { name: /^Keep both/ }).check();
  await annPage.getByRole('button', { name: 'Keep both' }).click();
  await expect(fileIn(larsPage, 'walls (2).png')).toBeVisible();

  await panelOf(annPage).getByRole('button', { name: 'Org Library', exact: true }).click();
  await choose(annPage, 'Plans', 'Manage access…');
  await annPage.getByRole('radio', { name: /^Specific groups and people/ }).check();
  await annPage.getByRole('dialog').locator('.ProseMirror').pressSequentially('Ann Kel');
  await annPage.getByRole('option', { name: /Ann Keller/ }).click();
  await annPage.getByRole('button', { name: 'Save' }).click();
  await seeToast(larsPage, 'You no longer have access to "Plans"');
  await expect(folderIn(larsPage, 'Plans')).toHaveCount(0);
});

test('the name of a new folder goes nowhere once the folder around it is deleted', async ({
  openAs,
  service,
}) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const page = await openAs();
  await openLibrary(page);
  const newFolder = panelOf(page).getByRole('button', { name: 'New folder' });
  const name = panelOf(page).getByLabel('New folder name');
  for (const begun of ['Maps of', '']) {
    const folderId = await addFolder(ann, 'Plans');
    await folderIn(page, 'Plans').click();
    await newFolder.click();
    await expect(name).toBeFocused();
    await page.keyboard.type(begun);
    await ann.send('DELETE', `${LIBRARY}/folders/${folderId}`);
    await expect(folderIn(page, 'Guides')).toBeVisible();
    await page.keyboard.type(' the old town');
    await page.keyboard.press('Enter');
    await expect(name).toHaveCount(0);
  }
  await newFolder.click();
  await expect(name).toHaveValue('Untitled folder');
  expect((await listing(ann)).folders.map((folder) => folder.name)).toEqual(['Guides', 'Prices']);
});

test('in a long folder a menu belongs to its file, and goes with it', async ({ openAs, service }) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const folderId = await addFolder(ann, 'Receipts');
  for (let number = 10; number < 50; number++) {
    await addLibraryFile(ann, service.url, `${number}.txt`, Buffer.from('1'), { folderId });
  }
  const page = await openAs('ann@northwind.example');
  await openLibrary(page);
  await folderIn(page, 'Receipts').click();
  await panelOf(page).getByRole('button', { name: 'More actions for 10.txt' }).click();
  const menu = page.getByRole('menu', { name: '10.txt' });
  await expect(menu).toBeVisible();
  await panelOf(page)
    .locator('cdk-virtual-scroll-viewport')
    .evaluate((list) => list.scrollTo({ top: 1200, behavior: 'instant' }));
  await expect(fileIn(page, '40.txt')).toBeVisible();
  await expect(page.getByRole('menu')).toHaveCount(0);
});

test('a long folder follows a file that the person renames, and stays in its place when others do', async ({
  openAs,
  service,
}) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const folderId = await addFolder(ann, 'Receipts');
  const ids: string[] = [];
  for (let number = 10; number < 70; number++) {
    ids.push(await addLibraryFile(ann, service.url, `${number}.txt`, Buffer.from('1'), { folderId }));
  }
  const page = await openAs('ann@northwind.example');
  await openLibrary(page);
  await folderIn(page, 'Receipts').click();
  await choose(page, '11.txt', 'Rename');
  await page.getByLabel('Name', { exact: true }).fill('65 paid');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(panelOf(page).getByRole('button', { name: 'More actions for 65 paid.txt' })).toBeFocused();
  await expect(fileIn(page, '65 paid.txt')).toBeInViewport({ ratio: 1 });

  // Elsewhere, first another file is renamed and then the one with the focus.
  const rename = (index: number, fileName: string) =>
    ann.send('PATCH', `${LIBRARY}/files/${ids[index]}`, { fileName });
  await fileIn(page, '64.txt').focus();
  await rename(55, '10 old.txt');
  await expect(fileIn(page, '65.txt')).toHaveCount(0);
  await expect(fileIn(page, '64.txt')).toBeFocused();
  await rename(54, '10 older.txt');
  await expect(fileIn(page, '64.txt')).toHaveCount(0);
  await expect(panelOf(page).locator('halvio-library-row :focus')).toBeInViewport();
  await expect(fileIn(page, '65 paid.txt')).toBeInViewport();
});

test('a file moves from a message into the library, and others go out with a message', async ({
  openAs,
  service,
}) => {
  test.slow();
  const { id, ann, share } = await startFileChannel(service);
  await share(ann, 'Our new logo', { 'logo.png': PIXEL });
  const page = await openAs('ann@northwind.example', `/${id}/files`);
  await page.getByRole('button', { name: 'More actions for logo.png' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Save to library…' }).press('Enter');
  const tree = page.getByRole('tree', { name: 'Destination folder' });
  await tree.getByRole('treeitem', { name: 'Guides' }).click();
  await page.getByRole('button', { name: 'Save to library' }).click();
  await seeToast(page, 'Saved logo.png to Org Library / Guides');

  await openLibrary(page);
  await folderIn(page, 'Guides').click();
  await expect(fileIn(page, 'logo.png')).toBeVisible();

  await page
    .getByRole('button', { name: /^Attach/ })
    .first()
    .click();
  await page.getByRole('menuitem', { name: 'Attach from Org Library' }).click();
  const picker = page.getByRole('dialog');
  await picker.getByRole('button', { name: 'Open folder Guides' }).click();
  await picker.getByRole('checkbox', { name: /^logo\.png/ }).check();
  await picker.getByLabel('Search library').fill('river');
  await picker.getByRole('checkbox', { name: /^river-at-six\.jpg/ }).check();
  await picker.getByRole('button', { name: 'Attach 2 files' }).click();
  await fileIn(page, 'house-guide.pdf').dragTo(composer(page));
  await expect(page.getByText('Linked copy')).toHaveCount(3);
  await expect(composer(page)).toHaveText('');
  await composer(page).pressSequentially('All of them');
  await composer(page).press('Enter');
  await expect(row(page, 'All of them')).toContainText('3');

  await choose(page, 'logo.png', 'Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).press('Enter');
  await expect(panelOf(page).locator('halvio-library-row :focus')).toHaveCount(1);
  await expect(row(page, 'All of them')).toContainText('deleted');
});
