import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';

test.slow();

/** Opens the list of groups in the organization's panel. */
async function openGroups(page: Page) {
  await page.getByRole('button', { name: 'Northwind Labs' }).first().click();
  const panel = page.getByRole('dialog', { name: 'Organization' });
  await panel.getByRole('button', { name: 'Teammates', exact: true }).click();
  await panel.getByRole('tab', { name: /Groups/ }).click();
  return panel;
}

test('two admins shape one group at the same time', async ({ openAs }) => {
  const ann = await openAs();
  const ben = await openAs('ben@northwind.example');
  const [atAnn, atBen] = [await openGroups(ann), await openGroups(ben)];

  await atAnn.getByRole('button', { name: 'Create Group' }).click();
  const dialog = ann.getByRole('dialog', { name: 'Create Group' });
  await dialog.getByLabel('Group name').fill('Engineering');
  await dialog.getByLabel('Group name').blur();
  await expect(dialog.getByText('A group with this name already exists.')).toBeVisible();
  await dialog.getByLabel('Group name').fill('Night shift');
  await dialog.getByRole('button', { name: 'Create' }).click();

  // Both have the settings open when one changes the name and the other one the colour.
  await atBen.getByRole('button', { name: /^Night shift/ }).click();
  await expect(atBen.getByLabel('Group Name')).toHaveValue('Night shift');
  await atAnn.getByLabel('Group Name').fill('Night watch');
  await atBen.getByRole('radio', { name: 'Purple', exact: true }).click();
  for (const panel of [atAnn, atBen]) {
    await expect(panel.getByRole('heading', { name: 'Night watch' })).toBeVisible();
    await expect(panel.getByRole('radio', { name: 'Purple', exact: true })).toBeChecked();
  }

  await atAnn.getByRole('button', { name: 'Members', exact: true }).click();
  await atAnn.getByRole('button', { name: 'Add members' }).click();
  const adding = ann.getByRole('dialog', { name: 'Add members to this group' });
  await adding.getByRole('combobox').pressSequentially('Mara');
  await ann.getByRole('option', { name: /Mara Okafor/ }).click();
  await adding.getByRole('button', { name: 'OK' }).click();
  await expect(atAnn.getByRole('row', { name: /Mara Okafor/ })).toBeVisible();
  await expect(atBen.getByText('1 member', { exact: true })).toBeVisible();

  // Deleting the group leads everybody back who has its page open.
  await atBen.getByRole('button', { name: 'Delete' }).click();
  await ben.getByRole('dialog', { name: 'Delete Group' }).getByRole('button', { name: 'Delete' }).click();
  for (const panel of [atAnn, atBen]) {
    await expect(panel.getByRole('button', { name: /^Launch crew/ })).toBeVisible();
    await expect(panel.getByRole('button', { name: /^Night watch/ })).toHaveCount(0);
  }
});
