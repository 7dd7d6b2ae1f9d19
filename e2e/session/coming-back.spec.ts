import { Page } from '@playwright/test';

import { row } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { chatLink } from '../support/left-bar';
import { startChannel } from '../support/start-channel';

const space = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Spaces' }).getByRole('button', { name });

test('who leaves a private channel finds nothing of it, and everything once they are back', async ({
  openAs,
  service,
}) => {
  const { id, name, messages, ann, ben: caller, say } = await startChannel(service);
  await say(ann, 'Written early');
  const ben = await openAs('ben@northwind.example', `/${id}`);
  await expect(row(ben, 'Written early')).toBeVisible();

  await space(ben, 'Product').click();
  await chatLink(ben, 'engineering').click();
  await space(ben, name).click();
  await chatLink(ben, name).click({ button: 'right' });
  await ben.getByRole('menuitem', { name: 'Leave Channel' }).click();
  await ben.getByRole('button', { name: 'Leave', exact: true }).click();
  await expect(chatLink(ben, name)).toBeHidden();
  await say(ann, 'Written meanwhile');
  await ben.goBack();
  await expect(ben).not.toHaveURL(new RegExp(id));
  await expect(row(ben, 'Written early')).toBeHidden();

  const memberships = messages.replace(/messages$/, 'memberships');
  await ann.send('POST', memberships, { userIdsToAdd: [caller.userId] });
  await space(ben, name).click();
  await chatLink(ben, name).click();
  await expect(row(ben, 'Written early')).toBeVisible();
  await expect(row(ben, 'Written meanwhile')).toBeVisible();
});
