import { Page } from '@playwright/test';

import { row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { chatLink } from '../support/left-bar';
import { startChannel } from '../support/start-channel';

const space = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Spaces' }).getByRole('button', { name });

test('who leaves a private channel finds nothing of it, and everything once they are back', async ({
  openAs,
  service,
}) => {
  const { id, name, messages, ann: anns, ben: bens } = await startChannel(service);
  const [ann, ben] = [await openAs(undefined, `/${id}`), await openAs('ben@northwind.example', `/${id}`)];
  await write(ann, 'Written early');
  await expect(row(ben, 'Written early')).toBeVisible();

  await space(ben, 'Product').click();
  await chatLink(ben, 'engineering').click();
  await space(ben, name).click();
  await chatLink(ben, name).click({ button: 'right' });
  await ben.getByRole('menuitem', { name: 'Leave Channel' }).click();
  await ben.getByRole('button', { name: 'Leave', exact: true }).click();
  await expect(chatLink(ben, name)).toBeHidden();
  await write(ann, 'Written meanwhile');
  await ben.goBack();
  await expect(ben).not.toHaveURL(new RegExp(id));
  await expect(row(ben, 'Written early')).toBeHidden();

  const memberships = messages.replace(/messages$/, 'memberships');
  await anns.send('POST', memberships, { userIdsToAdd: [bens.userId] });
  await space(ben, name).click();
  await chatLink(ben, name).click();
  await expect(row(ben, 'Written early')).toBeVisible();
  await expect(row(ben, 'Written meanwhile')).toBeVisible();
});
