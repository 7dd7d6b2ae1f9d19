import { scriptsUntil, visitChat } from '../support/first-screen';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

/** What a stored session reads while it is being renewed: what the person may do, and the messages. */
const READ_AHEAD = ['permissions', 'scopedRoles', 'messages'];
const LISTS = ['spaces', 'sections', 'internalchats'];

/** Opens when all of these have passed. */
class Gate {
  private readonly missing: Set<string>;
  private readonly opening = Promise.withResolvers<void>();
  readonly isOpen = this.opening.promise;

  constructor(names: readonly string[]) {
    this.missing = new Set(names);
  }

  pass(name: string): void {
    this.missing.delete(name);
    if (this.missing.size === 0) {
      this.opening.resolve();
    }
  }
}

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
  const asked = new Gate([...READ_AHEAD, ...LISTS, id]);
  const askedAhead = new Gate([...READ_AHEAD, id]);
  await page.route(/api\/v1\//, async (route) => {
    const last = new URL(route.request().url()).pathname.split('/').at(-1) ?? '';
    asked.pass(last);
    askedAhead.pass(last);
    if (last === 'exchange') {
      // The stored session is renewed only now.
      await askedAhead.isOpen;
    } else if ([...READ_AHEAD, ...LISTS].includes(last)) {
      await asked.isOpen;
    }
    await route.continue();
  });
  await page.goto(`${service.url}/${id}`);
  await expect(page.locator('halvio-message').getByText('Follow the link')).toBeVisible();
});

test('whether the service answers is asked once, before the client has loaded', async ({ openAs }) => {
  const page = await openAs();
  await visitChat(page);
  let asked: string[] = [];
  page.on('request', (request) => {
    // What the page before was still asking for doesn't count.
    asked = request.isNavigationRequest() ? [] : [...asked, new URL(request.url()).pathname];
  });
  await page.reload();
  await expect(page.locator('halvio-message').first()).toBeVisible();
  const beforeRenewal = asked.slice(0, asked.indexOf('/adminapi/v1/refreshTokens/exchange'));
  const requests = beforeRenewal.filter((path) => /^\/\w*api\//.test(path));
  expect(requests[0]).toBe('/api/deployment');
  expect(requests.filter((path) => path === '/api/deployment')).toHaveLength(1);
});
