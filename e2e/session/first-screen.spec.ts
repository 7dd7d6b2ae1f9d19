import { scriptsUntil, visitChat } from '../support/first-screen';
import { expect, test } from '../support/fixtures';

test('the first screens load little: whatever else there is comes after them', async ({
  openAs,
  page,
  service,
}) => {
  const field = page.getByLabel('Email address');
  expect(await scriptsUntil(field, () => page.goto(`${service.url}/login`))).toBeLessThan(250);

  const chat = await openAs();
  await visitChat(chat);
  const message = chat.locator('halvio-message').first();
  expect(await scriptsUntil(message, () => chat.reload())).toBeLessThan(600);
});
