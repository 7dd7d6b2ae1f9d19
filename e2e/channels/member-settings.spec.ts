import { Page } from '@playwright/test';

import { signInForTest } from '../../service/testing';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

// Both browsers take a while on a busy machine.
test.slow();

const ben = 'ben@northwind.example';
const lars = 'lars@northwind.example';

const sheet = (page: Page, name: string) => page.getByRole('dialog', { name });
const rowOf = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name });

async function openMembers(page: Page, name: string) {
  await page.getByRole('main').getByRole('button', { name, exact: true }).click();
  await page.getByRole('tab', { name: 'Members', exact: true }).click();
}

async function openMembersOfSpace(page: Page, name: string) {
  await page.getByRole('button', { name: `Settings of ${name}` }).click();
  await page.getByRole('tab', { name: 'Members', exact: true }).click();
}

/** Chooses the only one whom the text finds, and leaves the dialog open. */
async function chooseNewMember(page: Page, place: 'channel' | 'space', text: string) {
  await page.getByRole('button', { name: 'Add Members' }).click();
  const dialog = sheet(page, `Add members or groups to this ${place}`);
  await expect(dialog.getByRole('combobox')).toBeFocused();
  await page.keyboard.type(text);
  await expect(page.getByRole('option')).toHaveCount(1);
  await page.keyboard.press('Enter');
  return dialog;
}

async function choose(page: Page, name: string, action: string) {
  await rowOf(page, name).getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
}

test('a member asks for a role, and it is theirs on both screens once it is allowed', async ({
  openAs,
  service,
}) => {
  const colleague = await signInForTest(service, lars);
  const { id, name } = await startChannel(service, [colleague.userId]);
  const [owner, member] = [await openAs(undefined, `/${id}`), await openAs(lars, `/${id}`)];
  await openMembers(owner, name);
  await openMembers(member, name);
  await choose(member, 'Lars Winther', 'Request to make Channel Moderator');
  await expect(rowOf(member, 'Lars Winther')).toContainText('Pending request');
  await expect(rowOf(owner, 'Lars Winther')).toContainText('Pending request');
  // The mark outlasts a reload.
  await member.reload();
  await openMembers(member, name);
  await expect(rowOf(member, 'Lars Winther')).toContainText('Pending request');

  await owner.keyboard.press('Escape');
  const requests = owner.getByRole('button', { name: /^Requests/ });
  await expect(requests).toContainText('1');
  await requests.click();
  await owner.getByRole('button', { name: 'Allow' }).click();
  await expect(sheet(owner, 'Requests')).toContainText('No requests');
  await expect(rowOf(member, 'Lars Winther').getByLabel('Channel Moderator')).toBeVisible();
  await expect(rowOf(member, 'Lars Winther')).not.toContainText('Pending request');
});

test('whoever is removed and added again has the same role, on both screens', async ({ openAs, service }) => {
  const colleague = await signInForTest(service, lars);
  const { id, name } = await startChannel(service, [colleague.userId]);
  const [owner, admin] = [await openAs(undefined, `/${id}`), await openAs(ben, `/${id}`)];
  await openMembers(owner, name);
  await openMembers(admin, name);
  await choose(owner, 'Lars Winther', 'Make Channel Moderator');
  await expect(rowOf(admin, 'Lars Winther').getByLabel('Channel Moderator')).toBeVisible();

  // The key that closes the menu leaves the sheet open.
  await rowOf(owner, 'Lars Winther').getByRole('button', { name: 'Actions' }).click();
  await owner.keyboard.press('Escape');
  await choose(owner, 'Lars Winther', 'Remove from Channel');
  await sheet(owner, 'Remove member').getByRole('button', { name: 'Remove' }).click();
  await expect(rowOf(owner, 'Lars Winther')).toHaveCount(0);
  await expect(rowOf(admin, 'Lars Winther')).toHaveCount(0);

  const dialog = await chooseNewMember(owner, 'channel', 'lars');
  // Enter where nothing is being searched for saves.
  await owner.keyboard.press('Enter');
  await expect(dialog).toBeHidden();
  for (const page of [owner, admin]) {
    await expect(rowOf(page, 'Lars Winther').getByLabel('Channel Moderator')).toBeVisible();
  }
});

test('people are added to the channel whose settings are open, not to the one on screen', async ({
  openAs,
  service,
}) => {
  const colleague = await signInForTest(service, lars);
  const shown = await startChannel(service, [colleague.userId]);
  const channels = `api/v1/orgs/[org]/spaces/${shown.spaceId}/channels`;
  await shown.ann.send('POST', channels, { type: 'Private', name: 'the other one', memberUserIds: [] });
  const page = await openAs(undefined, `/${shown.id}`);
  await page.getByRole('link', { name: 'the other one' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Open Channel Details' }).click();
  await page.getByRole('tab', { name: 'Members', exact: true }).click();
  const dialog = await chooseNewMember(page, 'channel', 'lars');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await expect(dialog).toBeHidden();
  await expect(rowOf(page, 'Lars Winther')).toBeVisible();
  const other = await openAs(lars, `/${shown.id}`);
  await expect(other.getByRole('link', { name: 'the other one' })).toBeVisible();
});

test('somebody who is removed from a space sees its settings close and the space go', async ({
  openAs,
  service,
}) => {
  const colleague = await signInForTest(service, lars);
  const { id, name } = await startChannel(service, [colleague.userId]);
  const [owner, member] = [await openAs(undefined, `/${id}`), await openAs(lars, `/${id}`)];
  for (const page of [owner, member]) {
    await openMembersOfSpace(page, name);
  }
  await expect(rowOf(member, 'Lars Winther')).toBeVisible();
  await choose(owner, 'Lars Winther', 'Remove from Space');
  await sheet(owner, 'Remove member').getByRole('button', { name: 'Remove' }).click();
  await expect(sheet(member, name)).toBeHidden();
  await expect(member.getByRole('heading', { name, level: 2 })).toHaveCount(0);
  await expect(rowOf(owner, 'Lars Winther')).toHaveCount(0);
});

test('a group brings its people into a space, and a role that it has there is theirs', async ({
  openAs,
  service,
}) => {
  const { id, name } = await startChannel(service);
  const [owner, member] = [await openAs(undefined, `/${id}`), await openAs(ben, `/${id}`)];
  for (const page of [owner, member]) {
    await openMembersOfSpace(page, name);
    await expect(page.getByRole('heading', { name: '2 Members' })).toBeVisible();
  }
  const dialog = await chooseNewMember(owner, 'space', 'engineering');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await expect(dialog).toBeHidden();

  await owner.getByRole('tab', { name: '1 Group' }).click();
  await owner.getByRole('button', { name: 'Actions for Engineering' }).click();
  await owner.getByRole('menuitem', { name: 'Make Space Admin' }).click();
  const question = sheet(owner, 'Make Space Admin?');
  await expect(question).toContainText(
    'All members of "Engineering" will be granted Space Admin in this space.',
  );
  await question.getByRole('button', { name: 'Make Space Admin' }).click();
  await expect(rowOf(member, 'Mara Okafor').getByLabel('Space Admin')).toBeVisible();
  await expect(rowOf(member, 'Ben Sato').getByLabel('Space Admin')).toBeVisible();

  await owner.getByRole('button', { name: '4 members' }).click();
  const card = owner.getByRole('region', { name: 'Engineering' });
  await expect(card.getByRole('listitem')).toHaveCount(4);
  await card.click({ button: 'right' });
  await owner.getByRole('menuitem', { name: 'Remove from Space' }).click();
  await sheet(owner, 'Remove group?').getByRole('button', { name: 'Remove' }).click();
  // Ben had been there before.
  for (const page of [owner, member]) {
    await expect(page.getByRole('heading', { name: '2 Members' })).toBeVisible();
    await expect(rowOf(page, 'Ben Sato').getByLabel('Space Admin')).toHaveCount(0);
  }
});
