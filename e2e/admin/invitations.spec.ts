import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

test.slow();

const rows = Array.from({ length: 69 }, (_, index) => `pia${index}@new.example,Pia,Holm,Sales`);
const FILE = {
  name: 'team.csv',
  mimeType: 'text/csv',
  buffer: Buffer.from(['Email,First Name,Last Name,Department', ...rows, 'bo,Bo,Lind,Sales'].join('\r\n')),
};

test('a file of people is put right and imported, even if the connection fails halfway', async ({
  openAs,
}) => {
  const page = await openAs();
  await page.getByRole('button', { name: 'Northwind Labs' }).first().click();
  const panel = page.getByRole('dialog', { name: 'Organization' });
  await panel.getByRole('button', { name: 'Teammates', exact: true }).click();
  await panel.getByRole('button', { name: 'Add teammates' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'browse' }).click();
  await (await chooser).setFiles(FILE);

  const mapper = page.getByRole('dialog', { name: 'Map CSV Columns' });
  await expect(mapper.getByRole('button', { name: 'Department Skip' })).toBeVisible();
  await mapper.getByRole('button', { name: 'Confirm' }).click();
  const errors = page.getByRole('dialog', { name: '1 error' });
  await errors.getByRole('gridcell', { name: 'bo', exact: true }).dblclick();
  await page.keyboard.type('bo@new.example');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog', { name: '0 errors' }).getByRole('button', { name: 'Continue' }).click();

  let requests = 0;
  await page.route(/users\/bulk$/, (route) => (++requests === 2 ? route.abort() : route.continue()));
  const dialog = page.getByRole('dialog', { name: 'Invite 70 teammates' });
  const send = dialog.getByRole('button', { name: 'Import 70 users' });
  await send.click();
  await seeToast(page, 'There was an error importing users.');
  await send.click();
  await expect(dialog).toBeHidden();
  await expect(panel.getByRole('tab', { name: '84 Teammates' })).toBeVisible();
});
