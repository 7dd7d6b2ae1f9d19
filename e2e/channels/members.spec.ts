import { Page } from '@playwright/test';

import { signInForTest } from '../../service/testing';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';

const panel = (page: Page) => page.getByRole('complementary', { name: 'Beside the conversation' });

/** The members listed in the panel, also while a dialog covers it. */
const listed = (page: Page) => page.locator('halvio-channel-members .member');

test('the count in the header opens the members, who change while somebody looks', async ({
  openAs,
  service,
}) => {
  const { id, spaceId, ann } = await startChannel(service);
  const page = await openAs(undefined, `/${id}`);
  await page.getByRole('link', { name: '2 members' }).click();
  await expect(panel(page).getByRole('heading', { name: '2 Members' })).toBeFocused();
  await expect(page).toHaveTitle(/\| Members/);
  await expect(listed(page)).toHaveText([/Ann Keller/, /Ben Sato/]);
  await expect(listed(page).first().getByLabel('Channel Owner')).toBeVisible();

  // The search covers names and job titles, but not addresses.
  const search = panel(page).getByRole('searchbox');
  await search.fill('engineer');
  await expect(listed(page)).toHaveText([/Ben Sato/]);
  await search.fill('@northwind');
  await expect(listed(page)).toHaveCount(0);
  await search.fill('');

  const kaya = await signInForTest(service, 'kaya@lantern.example', 'Northwind Labs');
  const memberships = `api/v1/orgs/[org]/spaces/${spaceId}/memberships`;
  await ann.send('POST', memberships, { userIdsToAdd: [kaya.userId] });
  const ofChannel = `api/v1/orgs/[org]/spaces/${spaceId}/channels/${id}/memberships`;
  await ann.send('POST', ofChannel, { userIdsToAdd: [kaya.userId] });
  await panel(page).getByRole('tab', { name: '1 Connected user' }).click();
  await expect(listed(page)).toHaveText([/Kaya Moreau/]);
  // The tab disappears with the last connected user.
  await ann.send('DELETE', `${ofChannel}/${kaya.userId}`);
  await expect(listed(page)).toHaveText([/Ann Keller/, /Ben Sato/]);

  await listed(page).nth(1).hover();
  await listed(page).nth(1).getByRole('button', { name: 'Send Message' }).click();
  await expect(page.getByRole('heading', { name: 'Ben Sato', level: 1 })).toBeVisible();
});

test('people are added where the dialog was opened, also at the second try', async ({ openAs, service }) => {
  const lars = await signInForTest(service, 'lars@northwind.example');
  const { id, spaceId, name, ann } = await startChannel(service, [lars.userId]);
  const channel = `api/v1/orgs/[org]/spaces/${spaceId}/channels/${id}`;
  await ann.send('PUT', `${channel}/memberships/${lars.userId}/role`, { role: 'Moderator' });
  await ann.send('DELETE', `${channel}/memberships/${lars.userId}`);
  const group = service.context.db.get<{ id: string }>(
    `SELECT id FROM user_groups WHERE name = 'Launch crew'`,
  );
  await ann.send('POST', `api/v1/orgs/[org]/spaces/${spaceId}/userGroups`, { userGroupIds: [group?.id] });

  const page = await openAs(undefined, `/${id}/members`);
  await expect(listed(page)).toHaveCount(2);
  await panel(page).getByRole('button', { name: 'Add Members' }).click();
  const dialog = page.getByRole('dialog', { name: 'Add members or groups to this channel' });
  await expect(dialog.getByRole('combobox')).toBeFocused();
  await page.keyboard.type('lars');
  await expect(page.getByRole('option')).toHaveText([/Lars Winther/]);
  await page.keyboard.press('Enter');
  await page.keyboard.type('launch');
  await expect(page.getByRole('option')).toHaveText([/Launch crew/]);
  await page.keyboard.press('Enter');

  const groups = /\/channels\/[^/]+\/userGroups$/;
  await page.route(groups, (route) => route.abort());
  await dialog.getByRole('button', { name: 'OK' }).click();
  // The group contains a guest, so the dialog asks first.
  const question = page.getByRole('dialog', { name: 'Add group with external users?' });
  await question.getByRole('button', { name: 'Add' }).click();
  await seeToast(page, 'There was an error adding groups to the channel.');
  // A person who is added again gets their former role back.
  const member = listed(page).filter({ hasText: 'Lars Winther' });
  await expect(member.locator('[aria-label="Channel Moderator"]')).toBeVisible();
  await expect(dialog).toContainText('Lars Winther');

  await page.unroute(groups);
  await dialog.getByRole('button', { name: 'OK' }).click();
  await question.getByRole('button', { name: 'Add' }).click();
  await expect(dialog).toBeHidden();
  await expect(listed(page).filter({ hasText: 'Oskar Lind' })).toBeVisible();
  await expect(page.getByRole('heading', { name, level: 1 })).toBeVisible();
});
