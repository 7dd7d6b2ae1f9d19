import { Page } from '@playwright/test';

import type { ChatMessage } from '@common/protocol/chat-records';

import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

const panel = (page: Page) => page.locator('halvio-pinned-messages');
const cards = (page: Page) => panel(page).locator('article');
const list = (page: Page) => panel(page).locator('.list');

test('lists many pins page by page without a jump, and leads to one in a thread', async ({
  openAs,
  service,
}) => {
  test.slow();
  const { id, spaceId, ann, ben, messages, say, newest } = await startChannel(service);
  const pin = (path: string, messageId = '') => ann.send('POST', `${path}/${messageId}/pin`);
  for (let number = 1; number <= 59; number++) {
    await say(ann, number % 3 ? `Pin ${number}` : `Pin ${number}\n${'with a longer text '.repeat(20)}`);
    await pin(messages, (await newest())?.id);
  }
  const threads = 'api/v1/orgs/[org]/internalchats';
  const created = await ben.send('POST', threads, {
    type: 'Thread',
    name: 'Side talk',
    parentChannelId: id,
    parentMessageId: (await newest())?.id,
    spaceId,
  });
  const inThread = `${threads}/${created.headers.get('Location')?.split('/').at(-1)}/messages`;
  await ben.send('POST', inThread, {
    body: [{ type: 'TextMessageBlock', text: 'Said aside, see https://a.example' }],
  });
  await pin(inThread, (await ben.get<ChatMessage[]>(inThread))[0]?.id);

  const page = await openAs('ann@northwind.example', `/${id}`);
  await page.getByRole('link', { name: 'Pinned Messages' }).click();
  await expect(cards(page)).toHaveCount(50);
  await expect(cards(page).first()).toContainText('Side talk');
  // A card may be drawn later, but it has its height from the start.
  const height = () => list(page).evaluate(({ scrollHeight }) => scrollHeight);
  const before = await height();
  await cards(page).nth(35).scrollIntoViewIfNeeded();
  await expect(cards(page).nth(35)).toContainText('Pin ');
  expect(Math.abs((await height()) - before)).toBeLessThan(40);
  await list(page).evaluate((box) => box.scrollTo(0, box.scrollHeight));
  await expect(cards(page)).toHaveCount(60);

  await cards(page).first().scrollIntoViewIfNeeded();
  const [opened] = await Promise.all([
    page.context().waitForEvent('page'),
    cards(page).first().getByRole('link', { name: 'a.example' }).click(),
  ]);
  await opened.close();
  await expect(page).toHaveURL(/\/pinned$/);
  await cards(page)
    .first()
    .getByText('Said aside')
    .click({ position: { x: 10, y: 8 } });
  await expect(page).toHaveURL(/\/threads\//);
  await page.goBack();
  await cards(page).first().getByRole('button', { name: 'Jump to message' }).press('Enter');
  await expect(page).toHaveURL(/\/threads\//);
});

test('follows what others unpin, and says when pins could not be loaded', async ({ openAs, service }) => {
  const { id, ann, ben, messages, say, newest } = await startChannel(service);
  const pins: string[] = [];
  for (const text of ['Keep this', 'And this']) {
    await say(ann, text);
    pins.push(`${messages}/${(await newest())?.id}/pin`);
    await ann.send('POST', pins.at(-1) ?? '');
  }

  const page = await openAs(undefined, '/not-allowed');
  await page.route('**/pinnedmessages*', (route) => route.fulfill({ status: 500, body: '{}' }));
  await page.goto(`${service.url}/${id}`);
  await page.getByRole('link', { name: 'Pinned Messages' }).click();
  await expect(panel(page).getByRole('alert')).toContainText("Couldn't load pinned messages.");
  await expect(panel(page).getByRole('button', { name: 'Try again' })).toBeVisible();
  // The client also tries again by itself.
  await page.unroute('**/pinnedmessages*');
  await expect(cards(page)).toHaveCount(2);

  await ben.send('DELETE', pins[0] ?? '');
  await expect(cards(page)).toHaveCount(1);
  await cards(page).hover();
  await panel(page).getByRole('button', { name: 'Unpin Message' }).click();
  await expect(panel(page)).toContainText('No pinned messages');
});

test('whoever goes on from "Jump to latest" to a pin stays there when the newest messages arrive', async ({
  openAs,
  service,
}) => {
  const { id, ann, messages, say, newest } = await startChannel(service);
  const pins = new Map([
    [1, 'Old pin'],
    [50, 'Later pin'],
  ]);
  for (let number = 1; number <= 70; number++) {
    const pin = pins.get(number);
    await say(ann, pin ?? 'Two\nlines');
    if (pin) {
      await ann.send('POST', `${messages}/${(await newest())?.id}/pin`);
    }
  }
  const page = await openAs(undefined, `/${id}/pinned`);
  // The panel stays beside the conversation.
  await page.setViewportSize({ width: 1700, height: 600 });
  const jumpTo = async (text: string) => {
    await cards(page).getByText(text).click();
    await expect(page.locator('halvio-message', { hasText: text })).toBeInViewport();
    await expect(page.locator('.messages > .loader')).toBeHidden();
  };
  await jumpTo('Old pin');
  const arrival = Promise.withResolvers<void>();
  await page.route(/\/messages\?/, async (route) => {
    await arrival.promise;
    await route.continue();
  });
  const late = page.waitForResponse(/\/messages\?/);
  await page.getByRole('button', { name: 'Jump to latest' }).click();
  await jumpTo('Later pin');
  arrival.resolve();
  await (await late).finished();
  await page.evaluate(
    () => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))),
  );
  await expect(page.locator('halvio-message', { hasText: 'Later pin' })).toBeInViewport();
});
