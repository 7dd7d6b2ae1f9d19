import { expect, test } from '../support/fixtures';
import { signIn } from '../support/signed-in';
import { seeToast } from '../support/toast';

const PIXEL = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');

test('gives the org emoji and packs, which others have at once', async ({ takePage, gallery }) => {
  const open = async (email: string, path: string) => {
    const page = await takePage();
    await signIn(page, gallery, email);
    await page.goto(gallery.url + path);
    return page;
  };
  const ann = await open('ann@northwind.example', '/shell/emoji-administration');
  const ben = await open('ben@northwind.example', '/shell/emoji');
  const ofBen = ben.getByRole('list', { name: 'Emoji' }).getByRole('listitem');
  await expect(ofBen).toHaveCount(3);

  await ann.getByRole('button', { name: 'Upload Emoji' }).click();
  const dialog = ann.getByRole('dialog');
  const [name, upload] = [
    dialog.getByRole('textbox', { name: 'Name' }),
    dialog.getByRole('button', { name: 'Upload' }).last(),
  ];
  const choose = (file: { name: string; mimeType: string; buffer: Buffer }) =>
    dialog.locator('input[type=file]').setInputFiles(file);
  await choose({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.alloc(256 * 1024 + 1) });
  await expect(dialog.getByText('File must be smaller than 256KB')).toBeVisible();
  await choose({ name: 'a.gif', mimeType: 'image/gif', buffer: PIXEL });
  await expect(dialog.getByAltText('Preview')).toBeVisible();
  for (const [taken, reason] of [
    ['tada', 'Everybody has an emoji of this name'],
    ['northwind', 'Your organization has an emoji of this name'],
  ] as const) {
    await name.fill(taken);
    await name.blur();
    await expect(dialog.getByText(reason)).toBeVisible();
    await expect(upload).toBeDisabled();
  }
  await name.fill('ship-it');
  await ann.route('**/emojis/custom', (route) => route.fulfill({ status: 409, body: '{}' }));
  await upload.click();
  await expect(dialog.getByText('Failed to upload emoji. Please try again.')).toBeVisible();
  await expect(name).toHaveValue('ship-it');
  await ann.unroute('**/emojis/custom');
  await upload.click();
  await expect(dialog).toHaveCount(0);
  await expect(ann.getByText('Added by Ann Keller')).toBeVisible();
  await expect(ofBen).toHaveCount(4);

  await ann.getByRole('tab', { name: 'Packs' }).click();
  const pack = ann.getByRole('checkbox', { name: 'Office plants' });
  await pack.click();
  await expect(ofBen.filter({ hasText: ':sprout:' })).toBeVisible();
  await expect(pack).not.toHaveAttribute('aria-busy');
  await expect(pack).toBeFocused();
  await pack.click();
  await expect(ofBen).toHaveCount(4);

  let saves = 0;
  ann.on('request', (request) => (saves += Number(request.method() === 'PUT')));
  await ann.getByRole('tab', { name: 'Settings' }).click();
  await expect(ann.getByRole('radio', { name: 'Org Owners and Admins only' })).toBeVisible();
  await ann.getByText('Everyone', { exact: true }).click();
  await seeToast(ann, 'Updated emoji upload settings');
  expect(saves).toBe(1);
});
