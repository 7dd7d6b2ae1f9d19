import { Page } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { chatLink } from '../support/left-bar';
import { startChannel } from '../support/start-channel';

const ANN = 'ann@northwind.example';
const BEN = 'ben@northwind.example';

const entry = (page: Page, text: string) =>
  page.getByRole('button', { name: text }).and(page.locator('.opener'));
const pane = (page: Page) => page.locator('halvio-activity-message-pane');
const link = (page: Page) => page.getByRole('navigation', { name: 'Activity' }).getByRole('link');

test.slow();

test('a mention arrives at once, follows its edits, leads to its message, and goes with it', async ({
  openAs,
  service,
}) => {
  const { ann, ben, messages, newest, say } = await startChannel(service);
  const reader = await openAs(BEN, '/activity');
  // Three entries are unread in the demo org.
  await expect(link(reader)).toHaveText(/3$/);
  await say(ann, `<@${ben.userId}|Ben Sato> could you water the plants?`);
  await expect(entry(reader, 'water the plants')).toHaveAccessibleName(/^Unread\. Mention in messages-/);
  await expect(link(reader)).toHaveText(/4$/);

  const message = await newest();
  const body = [{ type: 'TextMessageBlock', text: message?.body[0]?.text?.replace('plants', 'fish') }];
  await ann.send('PUT', `${messages}/${message?.id}`, { body });
  await entry(reader, 'water the fish').click();
  await expect(pane(reader).getByRole('article')).toContainText('water the fish');
  // The conversation has marked it as read.
  await expect(link(reader)).toHaveText(/3$/);
  await expect(entry(reader, 'water the fish')).toHaveAccessibleName(/^Mention/);
  await pane(reader).getByRole('button', { name: 'Close' }).click();
  await expect(reader.getByRole('heading', { name: 'Nothing selected' })).toBeVisible();
  await expect(entry(reader, 'water the fish')).toBeFocused();

  await ann.send('DELETE', `${messages}/${message?.id}`);
  await expect(entry(reader, 'water the fish')).toHaveCount(0);
});

test('scrolling to the end shows every entry once, while others go on writing', async ({
  openAs,
  service,
}) => {
  const { ann, ben, say } = await startChannel(service);
  const mention = (text: string) => say(ann, `<@${ben.userId}|Ben> ${text}`);
  for (let number = 0; number < 60; number++) {
    await mention(`number ${number}.`);
  }
  const page = await openAs(BEN, '/activity');
  await expect(entry(page, 'number 59.')).toBeVisible();
  const seen: string[] = [];
  const list = page.locator('halvio-activity-list cdk-virtual-scroll-viewport');
  await list.hover();
  while (!seen.includes('0')) {
    // In one go: a locator finds its rows first and reads them later, when they may have been used for other entries.
    const names = await page.evaluate(() =>
      [...document.querySelectorAll('halvio-activity-item .opener')].map(
        (row) => /number (\d+)\./.exec(row.getAttribute('aria-label') ?? '')?.[1] ?? '',
      ),
    );
    const numbers = names.filter(Boolean);
    // Screen readers follow this order.
    expect(numbers.map(Number)).toEqual([...new Set(numbers)].map(Number).sort((a, b) => b - a));
    seen.push(...numbers.filter((number) => !seen.includes(number)));
    await mention('meanwhile');
    await page.mouse.wheel(0, 600);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  // Rows that a fast turn of the wheel has left out are seen later than those below them.
  expect(seen.sort((a, b) => Number(b) - Number(a))).toEqual(
    Array.from({ length: 60 }, (_, index) => String(59 - index)),
  );
});

test('a hidden conversation that an entry names comes back to the left bar only when it is opened', async ({
  openAs,
  service,
}) => {
  const { id, ann, ben } = await startChannel(service);
  const chats = 'api/v1/orgs/[org]/internalchats';
  const direct = await ben.send('POST', chats, { type: 'Direct', memberUserIds: [ann.userId] });
  const directId = direct.headers.get('Location')?.split('/').at(-1);
  const body = [{ type: 'TextMessageBlock', text: 'About the fish' }];
  await ben.send('POST', `${chats}/${directId}/messages`, { body });
  const page = await openAs(ANN, `/${id}`);
  await page.getByRole('button', { name: /^Messages/ }).click();
  await chatLink(page, /Ben Sato/).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Hide DM' }).click();
  await expect(chatLink(page, /Ben Sato/)).toHaveCount(0);

  await link(page).click();
  // The name of the chat is there once its record has been read.
  await expect(entry(page, 'About the fish')).toHaveAccessibleName(/in Ben Sato/);
  await expect(chatLink(page, /Mara Okafor/)).toBeVisible();
  await expect(chatLink(page, /Ben Sato/)).toHaveCount(0);
  await page.keyboard.press('ControlOrMeta+Alt+g');
  await page.getByRole('combobox', { name: 'Go to' }).fill('ben sato');
  await page.keyboard.press('Enter');
  await expect(chatLink(page, /Ben Sato/)).toBeVisible();
});

test('an entry that is open already leads back to its message', async ({ openAs }) => {
  const page = await openAs(ANN, '/activity');
  const message = pane(page)
    .getByRole('article')
    .filter({ hasText: 'could you look over the release notes' });
  await entry(page, 'could you look over the release notes').click();
  await expect(message).toBeInViewport();
  await message.hover();
  await page.mouse.wheel(0, -2000);
  await expect(message).not.toBeInViewport();
  await entry(page, 'could you look over the release notes').click();
  await expect(message).toBeInViewport();
});

test('a message that can’t be loaded leaves no other conversation to write to', async ({
  openAs,
  service,
}) => {
  const { ann, ben, say } = await startChannel(service);
  const page = await openAs(BEN, '/activity');
  await page.locator('halvio-activity-item .opener').first().click();
  const composer = pane(page).getByRole('textbox', { name: 'Message' });
  await expect(composer).toBeVisible();

  const around = '**/messages/*/previous*';
  await page.route(around, (route) => route.fulfill({ status: 400, json: {} }));
  await say(ann, `<@${ben.userId}|Ben> are you there?`);
  await entry(page, 'are you there').click();
  await expect(pane(page).getByRole('alert')).toContainText('This message couldn');
  await expect(composer).toHaveCount(0);
  // The pane says it; a toast would say it again.
  await expect(page.locator('vyn-notifications-message')).toHaveCount(0);
  await page.unroute(around);
  await pane(page).getByRole('button', { name: 'Try again' }).click();
  await expect(pane(page).getByRole('article')).toContainText('are you there?');
});

test('whoever leaves a private channel finds nothing more of it', async ({ openAs, service }) => {
  const { id, spaceId, ann, ben, say } = await startChannel(service);
  await say(ann, `<@${ben.userId}|Ben> a secret`);
  const page = await openAs(BEN, '/activity');
  await expect(entry(page, 'a secret')).toBeVisible();
  await expect(link(page)).toHaveText(/4$/);
  await entry(page, 'a secret').click();
  await expect(pane(page).getByRole('article')).toContainText('a secret');
  await ann.send('DELETE', `api/v1/orgs/[org]/spaces/${spaceId}/channels/${id}/memberships/${ben.userId}`);
  await expect(entry(page, 'a secret')).toHaveCount(0);
  await expect(link(page)).toHaveText(/3$/);
  // The feed stays; only the conversation beside it closes.
  await expect(page.getByRole('heading', { name: 'Nothing selected' })).toBeVisible();
  expect(new URL(page.url()).pathname).toBe('/activity');
});
