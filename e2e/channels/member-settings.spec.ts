import { Page } from '@playwright/test';

import { signInForTest } from '../../service/testing';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

// Both browsers take a while on a busy machine.
test.slow();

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
  await expect(page.getByRole('option')).toHaveText([new RegExp(text, 'i')]);
  await page.keyboard.press('Enter');
  return dialog;
}

async function choose(page: Page, name: string, action: string) {
  await rowOf(page, name).getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
}

test('members come and go, with their roles, on both screens', async ({ openAs, service }) => {
  const { userId } = await signInForTest(service, lars);
  const { id, spaceId, name, ann } = await startChannel(service, [userId]);
  const channels = `api/v1/orgs/[org]/spaces/${spaceId}/channels`;
  await ann.send('POST', channels, { type: 'Private', name: 'the other one', memberUserIds: [] });
  const [owner, member] = [await openAs(undefined, `/${id}`), await openAs(lars, `/${id}`)];

  await test.step('a member asks for a role, and it is theirs once it is allowed', async () => {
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
    await owner.keyboard.press('Escape');
  });

  await test.step('whoever is removed and added again has the same role', async () => {
    await openMembers(owner, name);
    await choose(owner, 'Ben Sato', 'Make Channel Moderator');
    await expect(rowOf(member, 'Ben Sato').getByLabel('Channel Moderator')).toBeVisible();

    // The key that closes the menu leaves the sheet open.
    await rowOf(owner, 'Ben Sato').getByRole('button', { name: 'Actions' }).click();
    await owner.keyboard.press('Escape');
    await choose(owner, 'Ben Sato', 'Remove from Channel');
    await sheet(owner, 'Remove member').getByRole('button', { name: 'Remove' }).click();
    await expect(rowOf(owner, 'Ben Sato')).toHaveCount(0);
    await expect(rowOf(member, 'Ben Sato')).toHaveCount(0);

    const dialog = await chooseNewMember(owner, 'channel', 'ben sato');
    // Enter where nothing is being searched for saves.
    await owner.keyboard.press('Enter');
    await expect(dialog).toBeHidden();
    for (const page of [owner, member]) {
      await expect(rowOf(page, 'Ben Sato').getByLabel('Channel Moderator')).toBeVisible();
      await page.keyboard.press('Escape');
    }
  });

  await test.step('people are added to the channel whose settings are open, not to the one on screen', async () => {
    await owner.getByRole('link', { name: 'the other one' }).click({ button: 'right' });
    await owner.getByRole('menuitem', { name: 'Open Channel Details' }).click();
    await owner.getByRole('tab', { name: 'Members', exact: true }).click();
    const dialog = await chooseNewMember(owner, 'channel', 'lars');
    await dialog.getByRole('button', { name: 'OK' }).click();
    await expect(dialog).toBeHidden();
    await expect(rowOf(owner, 'Lars Winther')).toBeVisible();
    await expect(member.getByRole('link', { name: 'the other one' })).toBeVisible();
  });

  await test.step('a group brings its people into the space, and a role that it has there is theirs', async () => {
    await owner.keyboard.press('Escape');
    for (const page of [owner, member]) {
      await openMembersOfSpace(page, name);
      await expect(page.getByRole('heading', { name: '3 Members' })).toBeVisible();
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
      await expect(page.getByRole('heading', { name: '3 Members' })).toBeVisible();
      await expect(rowOf(page, 'Ben Sato').getByLabel('Space Admin')).toHaveCount(0);
    }
  });

  await test.step('somebody who is removed from the space sees its settings close and the space go', async () => {
    await choose(owner, 'Lars Winther', 'Remove from Space');
    await sheet(owner, 'Remove member').getByRole('button', { name: 'Remove' }).click();
    await expect(sheet(member, name)).toBeHidden();
    await expect(member.getByRole('heading', { name, level: 2 })).toHaveCount(0);
    await expect(rowOf(owner, 'Lars Winther')).toHaveCount(0);
  });
});
