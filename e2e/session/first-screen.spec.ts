import { scriptsUntil, visitChat } from '../support/first-screen';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

/** What the first screen shows, and the rights that decide whether it may. */
const NEEDED = ['permissions', 'scopedRoles', 'spaces', 'sections', 'internalchats', 'messages'];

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

test('a chat from a link is asked for in one go with its messages, the lists and the rights', async ({
  openAs,
  service,
}) => {
  const { id, ann, say } = await startChannel(service);
  await say(ann, 'Follow the link');
  const page = await openAs();
  await visitChat(page);
  const missing = new Set([...NEEDED, id]);
  const { promise: allAsked, resolve } = Promise.withResolvers<void>();
  // None is answered before the others are asked for.
  await page.route(/api\/v1\//, async (route) => {
    const last = new URL(route.request().url()).pathname.split('/').at(-1) ?? '';
    if (missing.delete(last) && missing.size === 0) {
      resolve();
    }
    if (NEEDED.includes(last)) {
      await allAsked;
    }
    await route.continue();
  });
  await page.goto(`${service.url}/${id}`);
  await expect(page.locator('halvio-message').getByText('Follow the link')).toBeVisible();
});
