import { Page } from '@playwright/test';

import type { ChatMessage } from '@common/protocol/chat-records';

import { RunningService } from '../../service/service';
import { composer, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { expectLive, signIn, storedSession } from '../support/signed-in';
import { startChannel } from '../support/start-channel';

const WRITES = /\/(messages|reactions)$/;

/** Holds requests that write something, until the returned function is called. */
async function holdWrites(page: Page) {
  const { promise, resolve } = Promise.withResolvers<void>();
  await page.route(WRITES, async (route) => {
    if (route.request().method() !== 'GET') {
      await promise;
    }
    // Fails if the page has been closed.
    await route.continue().catch(() => undefined);
  });
  return resolve;
}

/** Author and text of all messages in a channel, as they are stored, oldest first. */
const written = ({ context: { db } }: RunningService, chatId: string) =>
  db
    .all<{ line: string }>(
      `SELECT users.record ->> 'firstName' || ': ' || (messages.record ->> '$.body[0].text') AS line
       FROM messages JOIN users ON users.id = author_id WHERE chat_id = ? ORDER BY messages.created_at`,
      chatId,
    )
    .map(({ line }) => line);

test('what somebody wrote stays theirs when another person signs in before it has gone out', async ({
  page: first,
  service,
}) => {
  const { id, ann, ben, messages, say } = await startChannel(service);
  await say(ben, 'Who is there?');
  await signIn(first, service);
  await first.goto(`${service.url}/${id}`);
  await expectLive(first);
  await expect(row(first, 'Who is there?')).toBeVisible();
  const release = await holdWrites(first);
  await write(first, 'I am');
  await write(first, 'And so is the lamp');
  await row(first, 'Who is there?').click({ button: 'right' });
  await expect(first.getByRole('group', { name: 'Quick reactions' })).toBeFocused();
  await first.keyboard.press('ArrowRight');
  await first.keyboard.press('Enter');

  const second = await first.context().newPage();
  await signIn(second, service, 'ben@northwind.example');
  await second.goto(`${service.url}/${id}`);
  await expect(first).toHaveURL(/\/login/);
  release();
  await expect(row(second, 'And so is the lamp')).toBeVisible();
  expect(written(service, id)).toEqual(['Ben: Who is there?', 'Ann: I am', 'Ann: And so is the lamp']);
  const oldest = async () => (await ben.get<ChatMessage[]>(messages)).at(-1);
  await expect.poll(async () => (await oldest())?.reactions?.[0]?.userIds).toEqual([ann.userId]);
  await expect(composer(second)).toHaveText('');
});

test('what was sent or clicked shows so until there is an answer', async ({ openAs, service }) => {
  const { id, ben, messages, say, newest } = await startChannel(service);
  await say(ben, 'Tea?');
  await ben.send('PUT', `${messages}/${(await newest())?.id}/reactions`, { emoji: ':tada:' });
  const page = await openAs(undefined, `/${id}`);
  const chip = row(page, 'Tea?').getByRole('button', { name: '1' });
  await expect(chip).toBeVisible();
  const release = await holdWrites(page);
  const send = page.getByRole('button', { name: 'Send' });
  await chip.click();
  await write(page, 'Yes');
  await expect(chip).toHaveAttribute('aria-busy', 'true');
  await expect(send).toHaveAttribute('aria-busy', 'true');
  // The next words can follow at once.
  await composer(page).pressSequentially('And');
  await expect(send).toBeEnabled();
  await expect(send).not.toHaveAttribute('aria-busy');
  release();
  await expect(row(page, 'Tea?').getByRole('button', { name: '2' })).not.toHaveAttribute('aria-busy');
});

test('what can no longer go out waits for whoever wrote it', async ({ page, service }) => {
  const { id } = await startChannel(service);
  await signIn(page, service);
  await page.goto(`${service.url}/${id}`);
  await expectLive(page);
  await expect(page.getByText('Welcome to')).toBeVisible();
  const release = await holdWrites(page);
  await write(page, 'First');
  await write(page, 'Second');
  // The service ends the session; whoever logs out by choice leaves nothing behind.
  const token = await page.evaluate(() => localStorage.getItem('halvio-ui-stytch_token'));
  const address = `${service.url}/adminapi/v1/stytch/sessions/revoke`;
  expect((await page.request.post(address, { data: { session_token: token } })).ok()).toBe(true);
  await expect(page).toHaveURL(/\/login/);
  release();

  const comeIn = async (email: string) => {
    const values = Object.entries(await storedSession(service, email));
    await page.evaluate((all) => {
      all.forEach(([key, value]) => localStorage.setItem(`halvio-ui-${key}`, value ?? ''));
    }, values);
    await page.goto(`${service.url}/${id}`);
    await expectLive(page);
  };
  await comeIn('ben@northwind.example');
  await expect(composer(page)).toHaveText('');
  await comeIn('ann@northwind.example');
  await expect(composer(page).locator('p')).toHaveText(['First', 'Second']);
  expect(written(service, id)).toEqual([]);
});

test('over a line that drops every second answer each message arrives once', async ({ openAs, service }) => {
  const { id } = await startChannel(service);
  const page = await openAs(undefined, `/${id}`);
  await expectLive(page);
  await expect(page.getByText('Welcome to')).toBeVisible();
  let count = 0;
  await page.route(WRITES, async (route) => {
    const response = await route.fetch();
    await (++count % 2 ? route.fulfill({ response }) : route.abort());
  });
  await write(page, 'ok');
  await write(page, 'ok');
  await write(page, 'ok');
  await expect(row(page, 'ok')).toHaveCount(3);
  await write(page, 'that was all');
  await expect(row(page, 'that was all')).toBeVisible();
  await expect(composer(page)).toHaveText('');
  expect(written(service, id)).toEqual(['Ann: ok', 'Ann: ok', 'Ann: ok', 'Ann: that was all']);
});

test('a thread starts once, with its first words, whatever happens to the answer', async ({
  openAs,
  service,
}) => {
  const { id, ann, say } = await startChannel(service);
  await say(ann, 'Who has the keys?');
  await say(ann, 'And the lamp?');
  await say(ann, 'And the ladder?');
  const page = await openAs(undefined, `/${id}`);
  await expectLive(page);
  await test.step('a thread whose start got no answer opens, with its first words once', async () => {
    await row(page, 'Who has the keys?').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Start Thread' }).click();
    await page.route('**/internalchats', async (route) => {
      await route.fetch();
      await route.abort();
    });
    await page.locator('aside .ProseMirror').pressSequentially('I have');
    await page.keyboard.press('Enter');
    await expect(page.locator('aside halvio-message', { hasText: 'I have' })).toHaveCount(1);
    await expect(page.locator('aside .ProseMirror')).toHaveText('');
    await page.unroute('**/internalchats');
  });

  await test.step('a thread that was started while the page closed has its first words once', async () => {
    await row(page, 'And the lamp?').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Start Thread' }).click();
    const { promise: arrival, resolve: arrive } = Promise.withResolvers<void>();
    await page.route('**/internalchats', async (route) => {
      await route.fetch();
      arrive();
    });
    const words = page.locator('aside .ProseMirror');
    await words.pressSequentially('I have');
    await words.press('Enter');
    await arrival;
    page.on('dialog', (dialog) => void dialog.accept());
    await page.reload();
    await expect(words).toHaveText('I have');
    await words.press('Enter');
    await expect(page.locator('aside halvio-message', { hasText: 'I have' })).toHaveCount(1);
    await expect(words).toHaveText('');
    await page.unroute('**/internalchats');
  });

  await test.step('words that came back and had arrived stay away when more is sent with them', async () => {
    await row(page, 'And the ladder?').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Start Thread' }).click();
    await page.route('**/internalchats', async (route) => {
      await route.fetch();
      await route.abort();
    });
    await page.route('**/messages/*', (route) => route.abort());
    const words = page.locator('aside .ProseMirror');
    await words.pressSequentially('I have');
    await words.press('Enter');
    await words.pressSequentially('In the shed');
    await expect(words.locator('p')).toHaveText(['I have', 'In the shed']);
    await page.unroute('**/internalchats');
    await page.unroute('**/messages/*');
    await words.press('Enter');
    await expect(page.locator('aside halvio-message')).toHaveText([/ladder/, /I have/, /In the shed/]);
    await expect(words).toHaveText('');
  });
});

test('a page with a message on its way asks before it closes, and gives back what never arrived', async ({
  openAs,
  service,
}) => {
  const { id } = await startChannel(service);
  const page = await openAs(undefined, `/${id}`);
  await expectLive(page);
  await expect(page.getByText('Welcome to')).toBeVisible();
  await holdWrites(page);
  await write(page, 'Do not lose this');
  await composer(page).pressSequentially('nor this');
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  await page.reload();
  expect(asked).toEqual(['beforeunload']);
  await expect(composer(page).locator('p')).toHaveText(['Do not lose this', 'nor this']);
  await page.reload();
  expect(asked).toHaveLength(1);
  await expect(composer(page).locator('p')).toHaveText(['Do not lose this', 'nor this']);
});
