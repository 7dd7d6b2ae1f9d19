import { createLink } from '../../service/accounts/mailed-links';
import { accessibilityFindings } from '../support/accessibility-findings';
import { expect, test } from '../support/fixtures';
import { enterPassword, expectLive, signedInEmail } from '../support/signed-in';

// On a busy machine a whole sign-in takes a while.
test.slow();

test('the invitation to a connection offers the other orgs of the person, and signs in to one', async ({
  page,
  service,
}) => {
  const { context, url } = service;
  // Ann belongs to two orgs. One of them invites her.
  const { id, orgId } = context.db.get<{ id: string; orgId: string }>(
    `UPDATE external_connections SET org_id = (SELECT id FROM orgs WHERE record ->> 'name' = 'Lantern Studio'),
       record = json_set(record, '$.recipientEmail', 'ann@northwind.example')
     WHERE external_org_id IS NULL RETURNING id, org_id AS orgId`,
  ) ?? { id: '', orgId: '' };
  const query = new URLSearchParams({
    orgId,
    orgName: 'Lantern Studio',
    recipientOrgName: 'Northwind',
    externalConnectionId: id,
  });
  const invitation = () =>
    createLink(
      context,
      { purpose: 'connection-invitation', subject: id },
      `${url}/external-connection-authenticate?${query}`,
    );
  const link = invitation();
  await page.goto(link);
  await expect(page.getByText('a connection between Lantern Studio and Northwind')).toBeVisible();
  expect(await accessibilityFindings(page)).toEqual([]);
  await expect(page.getByRole('radio')).toHaveCount(1);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  await expect(page.getByRole('button', { name: 'Continue' })).toBeEnabled();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await enterPassword(page, service.demoAccounts[0]?.password ?? '');
  await page
    .getByRole('dialog', { name: 'Invitation to connect' })
    .getByRole('button', { name: 'Close' })
    .click();
  await expectLive(page);
  expect(await signedInEmail(page)).toBe('ann@northwind.example');

  // It is her own, so nothing warns of another account.
  await page.goto(link);
  await expect(page.getByText('This link has already been used.')).toBeVisible();

  context.db.run(
    `UPDATE external_connections SET record = json_set(record, '$.recipientEmail', 'new@comer.example') WHERE id = ?`,
    id,
  );
  await page.goto(invitation());
  await expect(page.getByText('This browser is logged in as ann@northwind.example')).toBeVisible();
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.getByText('new@comer.example belongs to no organization yet')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Sign up' })).toBeVisible();

  // The link is used up by now.
  await page.reload();
  await expect(page).toHaveURL(`${url}/login?external_connection_id=${id}`);
});
