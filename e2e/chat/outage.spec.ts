import { signInForTest } from '../../service/testing';
import { chatNamed, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { signIn } from '../support/signed-in';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';

test('after a lost network everybody reads on where they were, and finds what was written meanwhile', async ({
  openAs,
  service,
}) => {
  test.slow();
  const chat = chatNamed(service, 'support-desk');
  const ben = await signInForTest(service, 'ben@northwind.example');
  const path = `api/v1/orgs/[org]/spaces/${chat.space_id}/channels/${chat.id}/messages`;
  const post = (text: string, replyToMessageId?: string) =>
    ben.send('POST', path, { body: [{ type: 'TextMessageBlock', text }], replyToMessageId });
  await post('The lamp stays on');
  const [quoted] = await ben.get<{ id: string }[]>(path);
  await post('Agreed', quoted?.id);

  const page = await openAs(undefined, `/${chat.id}`);
  const loseNetworkDuring = async (work: () => Promise<unknown>) => {
    await page.context().setOffline(true);
    await expect(page.getByText('Having trouble connecting')).toBeVisible();
    await work();
    await page.context().setOffline(false);
  };
  const quote = page.locator('halvio-replied-message', { hasText: 'The lamp stays on' });
  await expect(quote).toBeVisible();
  await loseNetworkDuring(async () => {
    // The browser's error page would take the place of all that is open.
    await page.getByRole('button', { name: 'Refresh' }).click();
    await seeToast(page, "Halvio can't be reached yet");
    await post('Written meanwhile');
  });
  await expect(page.getByText('Written meanwhile')).toBeInViewport({ ratio: 1 });
  await expect(quote).toBeVisible();

  const box = page.locator('halvio-channel .scroll-box').first();
  const rows = page.locator('[message-id]');
  // After the outage one page was left; scrolling up loads another. The last steps of the return may still replace the
  // first one by the messages around those on screen, which have others above them.
  const scrollUp = () =>
    box.evaluate((element) => {
      const { length } = element.querySelectorAll('[message-id]');
      element.scrollTop = length > 50 ? element.scrollTop : 60;
      return length;
    });
  await expect.poll(scrollUp).toBeGreaterThan(50);
  /** The first row on screen, and how far it is from the top. */
  const place = () =>
    box.evaluate((element) => {
      const { top } = element.getBoundingClientRect();
      const all = [...element.querySelectorAll('[message-id]')];
      const row = all.find((one) => one.getBoundingClientRect().bottom > top);
      return [row?.getAttribute('message-id'), Math.round((row?.getBoundingClientRect().top ?? 0) - top)];
    });
  const before = await place();
  // A strip above the page that goes together with the old rows, as that of the outage can on a busy machine.
  const oldest = await rows.first().getAttribute('message-id');
  await page.addStyleTag({
    content: `body:has([message-id="${oldest}"]) halvio-shell-banner { margin-bottom: 32px }`,
  });
  await loseNetworkDuring(() => post('Written later'));
  // After the outage, the messages around the one on screen replace everything that was loaded.
  await expect(rows).toHaveCount(49);
  await expect.poll(place).toEqual(before);

  await write(page, 'Back at two');
  await expect(row(page, 'Back at two')).toBeVisible();
  await page.keyboard.press('ArrowUp');
  const editor = page.locator('halvio-message-editor .ProseMirror');
  await expect(editor).toBeFocused();
  await page.keyboard.type(' or');
  await loseNetworkDuring(async () => {
    for (let count = 0; count < 60; count++) {
      await post(`Missed ${count}`);
    }
  });
  await expect(page.getByRole('button', { name: 'Jump to latest' })).toBeVisible();
  await page.keyboard.type(' three');
  await expect(editor).toHaveText('Back at two or three');
});

test('a service that says "not now" to every first question costs nobody a reload', async ({
  page,
  service,
}) => {
  test.slow();
  const { id, name, ben, say, newest } = await startChannel(service);
  await say(ben, 'Worth waiting for');
  const parentMessageId = (await newest())?.id;
  await ben.send('POST', 'api/v1/orgs/[org]/internalchats', {
    type: 'Thread',
    name: 'And the details',
    parentChannelId: id,
    parentMessageId,
  });
  const asked = new Set<string>();
  await page.route(/\/(admin)?api\/v\d/, (route) => {
    const request = route.request();
    const isFirst = request.method() === 'GET' && !asked.has(request.url());
    asked.add(request.url());
    return isFirst ? route.fulfill({ status: asked.size % 2 ? 429 : 500, json: {} }) : route.continue();
  });
  await signIn(page, service);
  await page.goto(`${service.url}/${id}`);
  await expect(page.getByText('Worth waiting for')).toBeVisible();
  await expect(page.getByRole('link', { name: 'View Messages' })).toBeVisible();
  await expect(page.getByRole('button', { name: /Lantern Studio/ })).toBeVisible();
  await expect(page.getByRole('link', { name })).toBeVisible();
  await page.getByRole('button', { name: 'Spaces and more' }).click();
  await expect(page.getByRole('menuitem', { name: 'New Space' })).toBeVisible();
});
