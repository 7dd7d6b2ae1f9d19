import { signInForTest } from '../../service/testing';
import { accessibilityFindings } from '../support/accessibility-findings';
import { expect, test } from '../support/fixtures';
import { expectLive } from '../support/signed-in';

const LIST = 'adminapi/v1/orgs/[org]/externalConnections';

// Two people do everything that their organizations agree on.
test.slow();

test('two organizations connect and change their terms, and both see each step', async ({
  openAs,
  service,
}) => {
  const caller = await signInForTest(service, 'ann@northwind.example');
  const [{ id = '' } = {}] = await caller.get<{ id?: string }[]>(LIST);
  await caller.send('DELETE', `${LIST}/${id}`);
  const [ann, kaya] = [await openAs('ann@northwind.example'), await openAs('kaya@lantern.example')];
  await Promise.all([expectLive(ann), expectLive(kaya)]);

  const openForm = async () => {
    await ann.getByRole('button', { name: 'Northwind Labs' }).click();
    await ann.getByRole('button', { name: 'Connections' }).click();
    await ann.getByRole('button', { name: 'New Connection' }).click();
  };
  await openForm();
  await expect(ann.getByLabel("Recipient's email")).toBeFocused();
  await ann.getByLabel("Recipient's email").fill('Kaya');
  await ann.getByLabel('Organization name').fill('Lantern');
  await expect(ann.getByText('Please enter a valid email')).toBeVisible();
  // Much can close the panel: a call that is joined, for instance.
  await ann.keyboard.press('Escape');
  await openForm();
  await expect(ann.getByLabel('Organization name')).toHaveValue('Lantern');
  await expect(ann.getByRole('button', { name: 'Send invitation' })).toBeDisabled();
  await ann.getByLabel("Recipient's email").fill('Kaya@Lantern.example');
  await ann.getByLabel('Allow file uploads').check();
  expect(await accessibilityFindings(ann)).toEqual([]);
  await ann.getByRole('button', { name: 'Send invitation' }).click();
  await ann.getByRole('button', { name: 'Go to Connections' }).click();
  await expect(ann.getByRole('tab', { name: 'Pending (1)' })).toBeVisible();
  // Her page of the connection stays open while the two agree.
  await ann.getByText('Kaya@Lantern.example').click();
  await expect(ann.getByText('Initiated by Ann Keller')).toBeVisible();

  // By keyboard alone, from the card to the answer.
  await kaya.getByRole('button', { name: 'View Request' }).press('Enter');
  await kaya.getByRole('button', { name: 'View Invite' }).press('Enter');
  await expect(kaya.getByRole('heading', { name: 'Choose Your Organization' })).toBeFocused();
  await expect(kaya.getByRole('radio')).toHaveCount(1);
  await kaya.keyboard.press('Tab');
  await kaya.keyboard.press('Space');
  await expect(kaya.getByRole('button', { name: 'Continue' })).toBeEnabled();
  await kaya.keyboard.press('Tab');
  await kaya.keyboard.press('Enter');
  await expect(kaya.getByRole('heading', { name: 'Review Connection Settings' })).toBeFocused();
  await expect(kaya.getByLabel('Allow direct messaging')).toBeDisabled();
  expect(await accessibilityFindings(kaya)).toEqual([]);
  await kaya.getByLabel('Allow file uploads').press('Space');
  await kaya.getByRole('button', { name: 'Accept Invite' }).press('Enter');
  await kaya.getByRole('button', { name: 'Back to Halvio' }).press('Enter');

  await ann.getByRole('button', { name: 'Review & Accept' }).click();
  await expect(ann.getByText('Members from Lantern Studio are not allowed to upload files')).toBeVisible();
  await ann.getByRole('button', { name: 'Accept Connection' }).click();
  await ann.getByRole('button', { name: 'Go to Connection' }).click();
  await kaya.getByRole('button', { name: 'View connection' }).click();

  for (const page of [ann, kaya]) {
    await expect(page.getByText('Members from Lantern Studio cannot upload files')).toBeVisible();
  }
  await ann.getByRole('button', { name: 'Edit Allow file uploads' }).click();
  await ann.getByRole('checkbox', { name: 'Allow file uploads' }).check();
  await ann.getByRole('button', { name: 'Save Allow file uploads' }).click();
  await kaya.getByRole('button', { name: 'Amendments' }).click();
  await expect(kaya.getByText('Allow file uploads from Lantern Studio')).toBeVisible();
  await expect(ann.getByText('Members from Lantern Studio cannot upload files')).toBeVisible();
  await kaya.getByRole('button', { name: 'Approve' }).click();
  await expect(ann.getByText('Members from Lantern Studio can upload files')).toBeVisible();

  await ann.getByRole('button', { name: 'External Members' }).click();
  await ann.getByRole('button', { name: 'Add members' }).click();
  await ann.getByText('yusuf@lantern.example').click();
  await ann.getByRole('row', { name: 'Hana' }).getByRole('checkbox').click();
  await ann.getByRole('button', { name: 'Add 2 members' }).click();
  await expect(ann.getByText('Pending amendment')).toBeVisible();
  // The proposal before may still be on its way out.
  await expect(kaya.getByText('2 users requested')).toBeVisible();
  await expect(kaya.getByRole('button', { name: 'Approve' })).toHaveCount(1);
  await kaya.getByRole('button', { name: 'Approve' }).press('Enter');
  await expect(kaya.getByRole('region', { name: 'Amendments' })).toBeFocused();
  await expect(ann.getByRole('row', { name: 'Yusuf Demir' })).toBeVisible();
  await ann.getByRole('button', { name: 'Activity' }).click();
  await expect(ann.getByText('2 members added')).toBeVisible();
  expect(await accessibilityFindings(ann)).toEqual([]);
});
