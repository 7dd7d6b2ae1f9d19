import { signInForTest } from '../../service/testing';
import { chatNamed, composer, row } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';

test('who writes to somebody who has snoozed decides whether to disturb, or keeps the text', async ({
  openAs,
  service,
}) => {
  const ben = await signInForTest(service, 'ben@northwind.example');
  const snooze = 'api/v1/orgs/[org]/user/internalchats/globalNotificationSettings/snooze';
  expect((await ben.send('POST', snooze, { snoozeTimeInMinutes: 30 })).ok).toBe(true);

  const page = await openAs(undefined, `/${chatNamed(service, 'autumn-release').id}`);
  const text = composer(page);
  const dialog = page.getByRole('dialog', { name: 'Notifications snoozed' });
  const write = async (words: string) => {
    await text.click();
    await text.pressSequentially(`${words} @ben sat`);
    await expect(page.getByRole('option').first()).toContainText('Ben Sato');
    await text.press('Enter');
    await text.press('Enter');
  };

  await write('Lunch?');
  await expect(dialog).toContainText('Ben Sato');
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
  await expect(text).toBeFocused();
  await expect(text).toContainText('Lunch? @Ben Sato');
  await expect(row(page, 'Lunch?')).toHaveCount(0);

  const sent = page.waitForRequest(
    (request) => request.method() === 'POST' && /messages$/.test(request.url()),
  );
  await text.press('Enter');
  await dialog.getByRole('button', { name: 'Notify anyway' }).click();
  expect((await sent).postDataJSON()).toMatchObject({ forceNotification: true });
  await expect(row(page, 'Lunch?')).toHaveCount(1);
  await expect(text).toHaveText('');

  // The decision holds for the same people.
  await write('Pizza');
  await expect(row(page, 'Pizza')).toHaveCount(1);
  await expect(dialog).toHaveCount(0);
});
