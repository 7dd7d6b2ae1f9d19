import { expect, test } from '../support/fixtures';
import { signIn } from '../support/signed-in';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';

test('a wish for a role reaches those who may grant it, and is answered once', async ({ page, service }) => {
  const { id, spaceId, name, ben } = await startChannel(service);
  const button = page.getByRole('button', { name: /^Requests/ });
  const dialog = page.getByRole('dialog', { name: 'Requests' });

  // A list that couldn't be read is asked for again: by the page once it is idle, by the dialog, and by hand.
  const list = /\/halvioRequests/;
  await page.route(list, (route) => route.fulfill({ status: 403 }));
  await signIn(page, service);
  await Promise.all([page.waitForResponse(list), page.goto(`${service.url}/${id}`)]);
  await Promise.all([page.waitForResponse(list), button.click()]);
  await expect(dialog.getByRole('alert')).toContainText("The requests couldn't be loaded.");
  await page.unroute(list);
  await dialog.getByRole('button', { name: 'Try again' }).click();
  await expect(dialog).toContainText('No requests');
  await page.keyboard.press('Escape');

  const ask = (request: object) =>
    ben.send('POST', `api/v1/orgs/[org]/spaces/${spaceId}/channels/${id}/requests`, {
      targetUserId: ben.userId,
      ...request,
    });
  await ask({ type: 'SetRoleRequest', requestedRole: 'Moderator' });
  await ask({ type: 'RemoveRoleRequest' });

  await expect(button).toContainText('2');
  await button.click();
  const wish = dialog.getByRole('listitem').filter({ hasText: 'Role Promotion Request' });
  await expect(wish).toContainText(
    'Ben Sato is requesting the promotion of Ben Sato for the Channel Moderator role',
  );

  // A request whose answer has failed can be answered again. Several clicks send only one answer.
  await page.route(/\/approve$/, (route) => route.fulfill({ status: 500 }), { times: 1 });
  const allow = wish.getByRole('button', { name: 'Allow' });
  await allow.click();
  await seeToast(page, 'There was an error approving the channel request.');
  await allow.dblclick();
  await seeToast(page, 'Space request approved successfully.');
  await expect(wish).toHaveCount(0);
  // Ben keeps his mark until nothing about him is open any more.
  await page.keyboard.press('Escape');
  await page.getByRole('main').getByRole('button', { name, exact: true }).click();
  await page.getByRole('tab', { name: 'Members', exact: true }).click();
  const row = page.getByRole('row').filter({ hasText: 'Ben Sato' });
  await expect(row.getByLabel('Channel Moderator')).toBeVisible();
  await expect(row).toContainText('Pending request');
  await page.keyboard.press('Escape');
  await button.click();
  await dialog.getByRole('button', { name: 'Decline' }).click();
  await expect(dialog).toContainText('No requests');
  await page.keyboard.press('Escape');
  await page.getByRole('link', { name: '2 members' }).click();
  const member = page.locator('halvio-channel-members').getByRole('listitem').filter({ hasText: 'Ben Sato' });
  await expect(member.getByLabel('Channel Moderator')).toBeVisible();
});
