import { Page } from '@playwright/test';

import type { ChatMessage } from '@common/protocol/chat-records';

import type { RunningService } from '../../service/service';
import { signInForTest } from '../../service/testing';
import { chatNamed, composer, header, pathTo, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { holdEditor } from '../support/hold-editor';
import { accountButton, expectLive, signIn } from '../support/signed-in';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';
import { write as writeAs } from '../support/written';

async function open(page: Page, channel: string): Promise<void> {
  await page.getByRole('link', { name: channel }).first().click();
  await expect(page.getByRole('heading', { name: channel, exact: true })).toBeVisible();
}

test('what one person writes arrives at the other, once', async ({ openAs, service }) => {
  const path = pathTo(service, 'engineering');
  const [ann, ben] = [await openAs(undefined, path), await openAs('ben@northwind.example', path)];
  // Who is typing is told only to those who are there.
  await expectLive(ben);
  await expect(composer(ben)).toBeVisible();
  await composer(ann).pressSequentially('Two browsers, one **truth**');
  await expect(ben.getByText('Ann is typing')).toBeVisible();
  await composer(ann).press('Enter');
  for (const page of [ann, ben]) {
    await expect(row(page, 'Two browsers, one')).toHaveCount(1);
    await expect(row(page, 'Two browsers, one').locator('strong', { hasText: 'truth' })).toBeVisible();
  }
  await expect(composer(ann)).toHaveText('');
});

test('what is written keeps its order and its place', async ({ openAs, service }) => {
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  await test.step('nothing is lost while a message is on its way, nor when it fails', async () => {
    let isBroken = false;
    await page.route('**/messages', async (route) => {
      if (route.request().method() === 'POST') {
        await expect(composer(page)).toHaveText('');
        await composer(page).pressSequentially('meanwhile');
        await (isBroken ? route.fulfill({ status: 500, body: '{}' }) : route.continue());
      } else {
        await route.continue();
      }
    });
    await write(page, 'goes well');
    await expect(row(page, 'goes well')).toBeVisible();
    await expect(composer(page)).toHaveText('meanwhile');

    isBroken = true;
    await composer(page).fill('');
    await write(page, 'goes wrong');
    await seeToast(page, 'There was an error sending this message.');
    await expect(composer(page).locator('p')).toHaveText(['goes wrong', 'meanwhile']);
    await page.unroute('**/messages');
    await composer(page).fill('');
  });

  await test.step('messages arrive in the order in which they were written', async () => {
    await page.route('**/messages', async (route) => {
      if (route.request().postData()?.includes('Slow')) {
        await expect(composer(page)).toHaveText('Third');
      }
      await route.continue();
    });
    await write(page, 'Slow first');
    await write(page, 'Quick second');
    await composer(page).pressSequentially('Third');
    await expect(row(page, 'Quick second')).toBeVisible();
    expect((await page.locator('halvio-message').allInnerTexts()).slice(-2).join()).toMatch(/Slow.*Quick/s);
    await page.unroute('**/messages');
    await composer(page).fill('');
  });

  await test.step('Enter sends what is typed while the groups that it may name are on their way', async () => {
    const groups = Promise.withResolvers<void>();
    await page.route('**/representedUserGroups', async (route) => {
      await groups.promise;
      await route.continue();
    });
    await page.reload();
    await composer(page).pressSequentially('@ben');
    await expect(page.getByRole('option', { name: 'Ben Sato' })).toBeVisible();
    await composer(page).pressSequentially(' yes please');
    await composer(page).press('Enter');
    await expect(row(page, '@ben yes please')).toBeVisible();
    groups.resolve();
  });

  await test.step('each conversation keeps its draft', async () => {
    await composer(page).pressSequentially('half a thought');
    await open(page, 'design');
    await expect(composer(page)).toHaveText('');
    await open(page, 'engineering');
    await expect(composer(page)).toHaveText('half a thought');
  });
});

test('no key is lost while a message comes back or a thread opens', async ({ openAs, service }) => {
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  const typed = 'Nobody waits for an answer before they write on.';
  await page.route('**/messages', async (route) => {
    if (route.request().method() === 'POST') {
      await expect(composer(page)).toContainText('Nobody');
      await route.fulfill({ status: 500, body: '{}' });
    } else {
      await route.continue();
    }
  });
  for (const text of ['comes back', 'comes back again']) {
    await composer(page).fill('');
    await write(page, text);
    await page.keyboard.type(typed);
    await expect(composer(page).locator('p')).toHaveText([text, typed]);
  }
  await page.unroute('**/messages');

  await composer(page).fill('Who has the keys?');
  await composer(page).press('Enter');
  await row(page, 'Who has the keys?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Start Thread' }).click();
  const thread = page.locator('aside .ProseMirror');
  await expect(thread).toBeFocused();
  for (const text of ['I have', 'Both of them']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.type(typed);
  const answer = page.locator('aside halvio-message', { hasText: 'I have' });
  await expect(answer).toBeVisible();
  await expect(page.locator('aside halvio-message', { hasText: 'Both of them' })).toBeVisible();
  await expect(thread).toHaveText(typed);

  await answer.hover();
  await answer.getByRole('button', { name: 'Add Reaction' }).first().click();
  await expect(page.getByRole('dialog', { name: 'Emoji' }).getByRole('combobox')).toBeFocused();
  await page.keyboard.type('rocket');
  await page.keyboard.press('Enter');
  await answer.locator('halvio-reaction button').click();
  await expect(answer.locator('halvio-reaction')).toHaveCount(0);
  await expect(thread).toBeFocused();
});

test('a list in Hebrew has its dots at the right, while it is written and once it is sent', async ({
  openAs,
  service,
}) => {
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  await composer(page).click();
  await composer(page).pressSequentially('- שלום');
  await expect(composer(page).locator('ul')).toHaveCSS('direction', 'rtl');
  await composer(page).press('Enter');
  await expect(row(page, 'שלום').locator('ul')).toHaveCSS('direction', 'rtl');
});

test('who chooses another message of the same person to answer can write at once', async ({
  openAs,
  service,
}) => {
  // Both are there before the page is: a message that arrives moves the others from under the pointer.
  for (const question of ['One question', 'Another question']) {
    await writeAs(service, 'ben', 'engineering', question);
  }
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  for (const question of ['One question', 'Another question']) {
    await row(page, question).hover();
    await row(page, question).getByRole('button', { name: 'Reply' }).click();
    await expect(composer(page)).toBeFocused();
  }
});

test('an answer that could not be sent waits in its chat, and still answers', async ({ openAs, service }) => {
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  await write(page, 'Shall we?');
  await row(page, 'Shall we?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply' }).click();
  await page.route('**/messages', async (route) => {
    if (route.request().method() === 'POST') {
      await open(page, 'design');
      await route.fulfill({ status: 500, body: '{}' });
    } else {
      await route.continue();
    }
  });
  await write(page, 'We shall');
  await seeToast(page, 'There was an error sending this message.');
  await expect(page.getByText('Replying to')).toBeHidden();
  await page.unroute('**/messages');
  await open(page, 'engineering');
  await expect(page.getByText('Replying to Ann Keller')).toBeVisible();
  await composer(page).press('Enter');
  const isMarked = page.waitForFunction(() =>
    [...document.querySelectorAll('halvio-message.flash')].some((one) =>
      one.textContent.includes('Shall we?'),
    ),
  );
  await row(page, 'We shall').getByRole('button', { name: 'Shall we?' }).click();
  await isMarked;
});

test('who edits a message that is deleted elsewhere goes on in the composer', async ({ openAs, service }) => {
  const { id, ann, messages, say, newest } = await startChannel(service);
  await say(ann, 'Never mind');
  const page = await openAs(undefined, `/${id}`);
  await expect(row(page, 'Never mind')).toBeVisible();
  await expect(composer(page)).toBeFocused();
  await page.keyboard.press('ArrowUp');
  await expect(page.locator('halvio-message-editor .ProseMirror')).toBeFocused();
  await ann.send('DELETE', `${messages}/${(await newest())?.id}`);
  await expect(composer(page)).toBeFocused();
});

test('what is typed before the editor is there stays in its conversation', async ({ openAs }) => {
  test.slow();
  const page = await openAs(undefined, '/offline');
  const { origin } = new URL(page.url());
  const load = await holdEditor(page);
  await page.goto(origin);
  await open(page, 'engineering');
  const early = page.locator('halvio-tiptap-message-input textarea');
  await early.pressSequentially('sent at once');
  await early.press('Enter');
  await expect(row(page, 'sent at once')).toBeVisible();
  await early.pressSequentially('for *engineers*');
  await open(page, 'design');
  await expect(early).toHaveValue('');
  await early.pressSequentially('for designers');
  // The early field and the editor never show together, not even until the next rendering.
  const shown = await page.evaluateHandle(() => {
    const most = { fields: 1 };
    new MutationObserver(() => {
      const fields = [
        ...document.querySelectorAll('halvio-tiptap-message-input :is(textarea, .ProseMirror)'),
      ];
      most.fields = Math.max(most.fields, fields.filter((field) => field.checkVisibility()).length);
    }).observe(document.body, { childList: true, subtree: true });
    return most;
  });
  load();
  await expect(composer(page)).toHaveText('for designers');
  expect(await shown.jsonValue()).toEqual({ fields: 1 });
  await open(page, 'engineering');
  await expect(composer(page)).toHaveText('for *engineers*');
});

/** The ids of a chat's messages, oldest first, as the service has them. */
function supportDesk(service: RunningService) {
  const { id: chatId } = chatNamed(service, 'support-desk');
  const messageIds = () =>
    service.context.db
      .all<{ id: string }>(`SELECT id FROM messages WHERE chat_id = ? ORDER BY created_at`, chatId)
      .map(({ id }) => id);
  return { chatId, messageIds };
}

const idsOn = (page: Page) =>
  page
    .locator('halvio-message-list [message-id]')
    .evaluateAll((rows) => rows.map((element) => element.getAttribute('message-id')));

test('history pages in above the row being read, which stays in its place', async ({ openAs, service }) => {
  const { chatId, messageIds } = supportDesk(service);
  const kept = messageIds().slice(-130);
  service.context.db.run(
    `DELETE FROM messages WHERE chat_id = ?1 AND created_at < (SELECT created_at FROM messages WHERE id = ?2)`,
    chatId,
    kept[0] ?? '',
  );
  const page = await openAs(undefined, `/${chatId}`);
  const rows = page.locator('halvio-message-list [message-id]');
  await expect(rows).toHaveCount(50);
  // At the newest message, with little more than what is seen drawn.
  await expect(rows.last()).toBeInViewport();
  expect(await page.locator('halvio-message-list halvio-message').count()).toBeLessThan(32);

  await page.mouse.move(800, 400);
  for (const count of [100, 130]) {
    const first = page.locator(`[message-id="${await rows.first().getAttribute('message-id')}"]`);
    const top = () => first.evaluate((element) => element.getBoundingClientRect().top);
    await page.locator('.scroll-box').evaluate((box) => (box.scrollTop = 60));
    const before = await top();
    await expect(rows).toHaveCount(count);
    expect(Math.abs((await top()) - before)).toBeLessThan(2);
  }
  await expect(page.getByText('Welcome to #support-desk')).toBeAttached();
  expect(await idsOn(page)).toEqual(kept);
});

test('messages far from the view are let go, but not the one that somebody is on', async ({
  openAs,
  service,
}) => {
  const { chatId, messageIds } = supportDesk(service);
  const page = await openAs(undefined, `/${chatId}`);
  const box = page.locator('.scroll-box');
  const drawn = page.locator('halvio-message-list halvio-message');
  const newest = page.locator(`[message-id="${messageIds().at(-1)}"]`);
  await newest.getByRole('article').focus();
  for (const count of [100, 150]) {
    await box.evaluate((element) => (element.scrollTop = 0));
    await expect(page.locator('halvio-message-list [message-id]')).toHaveCount(count);
  }
  await expect.poll(() => drawn.count()).toBeLessThan(45);
  await expect(newest.getByRole('article')).toBeFocused();

  // The focused row stays drawn. Without the focus it goes as soon as the list is scrolled.
  await composer(page).focus();
  await box.evaluate((element) => (element.scrollTop += 300));
  await expect(newest.locator('halvio-message')).toHaveCount(0);
  const height = await newest.evaluate((element) => element.clientHeight);
  await box.evaluate((element) => (element.scrollTop = element.scrollHeight));
  await expect(newest.locator('halvio-message')).toBeInViewport();
  expect(await newest.evaluate((element) => element.clientHeight)).toBe(height);

  // A selection over many screens copies everything in between.
  const copied = await newest.evaluate((element) => {
    const first = document.querySelector('halvio-message-list [message-id]');
    getSelection()?.setBaseAndExtent(first as Element, 0, element, element.childNodes.length);
    document.execCommand('copy');
    return document.querySelectorAll('halvio-message-list halvio-message').length;
  });
  expect(copied).toBe(150);
});

test('a history that fails to load says so, and comes when it is asked for again', async ({ openAs }) => {
  const page = await openAs();
  // Messages are read again when the first live connection opens.
  await expectLive(page);
  // Status 400 is final; after any other failure the client would ask again by itself.
  await page.route('**/messages?*', (route) => route.fulfill({ status: 400, body: '{}' }));
  await open(page, 'design');
  await expect(page.getByRole('alert')).toContainText('There was an error loading the message page.');
  await page.unroute('**/messages?*');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.locator('halvio-message').last()).toBeVisible();
  await expect(page.getByRole('alert')).toBeHidden();
});

test('a jump shows an old message in the middle, and from there everything up to the newest', async ({
  openAs,
  service,
}) => {
  const { chatId, messageIds } = supportDesk(service);
  const target = messageIds().at(-90) ?? '';
  const ann = await openAs();
  const message = ann.locator(`[message-id="${target}"]`);
  // Watched from the start inside the page, because the highlight disappears after a moment.
  await ann.addInitScript((id) => {
    new MutationObserver(() => {
      if (document.querySelector(`[message-id="${id}"] > .flash`)) {
        document.documentElement.dataset['flashed'] = id;
      }
    }).observe(document, { subtree: true, childList: true, attributeFilter: ['class'] });
  }, target);
  await ann.goto(`${service.url}/${chatId}?jumpToMessageId=${target}`);
  await expect(ann.locator('html')).toHaveAttribute('data-flashed', target);
  const middle = await message.evaluate((element) => {
    const [own, list] = [element, element.closest('.scroll-box')].map((one) => one?.getBoundingClientRect());
    return own && list ? (own.top + own.height / 2 - list.top) / list.height : 0;
  });
  expect(Math.abs(middle - 0.5)).toBeLessThan(0.1);

  await writeAs(service, 'ben', 'support-desk', 'Written while Ann reads old messages');
  await expect(ann.getByRole('button', { name: 'Jump to latest' })).toBeVisible();
  await ann.mouse.move(800, 400);
  await expect(async () => {
    await ann.mouse.wheel(0, 2000);
    await expect(row(ann, 'Written while Ann reads old messages')).toBeInViewport({ timeout: 200 });
  }).toPass();
  const shown = await idsOn(ann);
  expect(shown).toEqual(messageIds().slice(-shown.length));

  await ann.goto(`${service.url}/${chatId}?jumpToMessageId=${target}`);
  await expect(ann.locator('html')).toHaveAttribute('data-flashed', target);
  const text = await message.locator('.halvio-message-text').innerText();
  await message.click({ button: 'right' });
  await ann.getByRole('menuitem', { name: 'Create To Do' }).click();
  await expect(ann.getByRole('textbox', { name: 'Add To Do' })).toBeFocused();
  await ann.keyboard.type('Read it again');
  await ann.keyboard.press('Enter');
  await ann.getByRole('button', { name: 'Jump to latest' }).click();
  await expect(row(ann, 'Written while Ann reads old messages')).toBeInViewport();

  // A panel that covers the chat gives way to the message.
  await ann.setViewportSize({ width: 480, height: 700 });
  const source = ann.locator('aside.floating halvio-todo-card').getByRole('button', { name: text });
  await source.click();
  await expect(source).toBeHidden();
});

test('a message is read when its reader looks at it, and stays unread when they say so', async ({
  openAs,
  service,
}) => {
  const ann = await openAs(undefined, pathTo(service, 'engineering'));
  const unread = ann.getByRole('link', { name: 'engineering , unread' });
  await ann.evaluate(() => window.dispatchEvent(new Event('blur')));
  await writeAs(service, 'ben', 'engineering', 'Is anybody there?');
  await expect(unread).toBeVisible();
  await expect(ann.getByText('New', { exact: true })).toBeVisible();
  await ann.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(unread).toBeHidden();
  // The line stays while she reads and disappears when she answers.
  await expect(ann.getByText('New', { exact: true })).toBeVisible();
  await write(ann, 'I am');
  await expect(ann.getByText('New', { exact: true })).toBeHidden();

  await ann.clock.install();
  await row(ann, 'Is anybody there?').click({ button: 'right' });
  await ann.getByRole('menuitem', { name: 'Mark as Unread' }).click();
  await expect(unread).toBeVisible();
  await ann.clock.runFor(5000);
  await expect(unread).toBeVisible();
});

test('what lies behind something else is not read, and comes to light for whoever chooses its chat', async ({
  openAs,
  service,
}) => {
  const ann = await openAs(undefined, pathTo(service, 'engineering'));
  const unread = ann.getByRole('link', { name: 'engineering , unread', includeHidden: true });
  const newLine = (text: string) => ann.locator('.row:has(.new-marker)', { hasText: text });
  await expectLive(ann);
  await expect(composer(ann)).toBeFocused();

  await accountButton(ann).click();
  await ann.getByRole('menuitem', { name: 'Account settings' }).click();
  const settings = ann.getByRole('dialog').filter({ has: ann.getByRole('heading', { name: 'Account' }) });
  await expect(settings).toBeVisible();
  await writeAs(service, 'ben', 'engineering', 'Behind the settings');
  await expect(unread).toBeVisible();
  await ann.keyboard.press('ControlOrMeta+Alt+g');
  await ann.getByRole('combobox').fill('engineering');
  await ann.keyboard.press('Enter');
  await expect(settings).toBeHidden();
  await expect(newLine('Behind the settings')).toBeVisible();
  await expect(unread).toBeHidden();
  await expect(composer(ann)).toBeFocused();

  await header(ann).getByRole('button', { name: 'engineering' }).click();
  await expect(ann.getByRole('dialog')).toBeVisible();
  await ann.keyboard.press('ControlOrMeta+Alt+g');
  await ann.getByRole('combobox').fill('design');
  await ann.keyboard.press('Enter');
  await expect(ann.getByRole('textbox', { name: 'Message #design' })).toBeFocused();
  await ann.goBack();

  const toDos = ann.getByRole('heading', { name: 'To Dos' });
  // A click would close a thread that lies above its channel.
  const toggleToDos = () => ann.keyboard.press('ControlOrMeta+Alt+t');
  const writeBehindToDos = async (text: string, send: () => Promise<unknown>) => {
    await toggleToDos();
    await expect(toDos).toBeVisible();
    await send();
    await expect(row(ann, text)).toBeAttached();
    const isRead = ann.waitForResponse(/\/setLastReadTimestamp$/);
    await toggleToDos();
    await expect(newLine(text)).toBeVisible();
    // If it is covered again before, it stays the first new message.
    await isRead;
  };
  // In the wider window the channel list takes what the panel leaves free.
  for (const width of [400, 860]) {
    await ann.setViewportSize({ width, height: 720 });
    const text = `Behind the to-dos at ${width}`;
    await writeBehindToDos(text, () => writeAs(service, 'ben', 'engineering', text));
  }

  // Here the panel lies above the thread, and not above its channel.
  await ann.setViewportSize({ width: 1100, height: 720 });
  const thread = chatNamed(service, 'One sentence');
  const loadEditor = await holdEditor(ann);
  await ann.goto(`${service.url}${pathTo(service, 'autumn-release')}/threads/${thread.id}`);
  const threadComposer = ann.getByRole('textbox', { name: 'Message #One sentence' });
  await expect(threadComposer).toBeFocused();
  // The field that has the focus now is gone when the panel closes: the editor has taken its place.
  await toggleToDos();
  await expect(toDos).toBeFocused();
  loadEditor();
  await expect(threadComposer.and(ann.locator('.ProseMirror'))).toBeVisible();
  await toggleToDos();
  await expect(threadComposer).toBeFocused();
  const ben = await signInForTest(service, 'ben@northwind.example');
  const body = [{ type: 'TextMessageBlock', text: 'Behind in a thread' }];
  await writeBehindToDos('Behind in a thread', () =>
    ben.send('POST', `api/v1/orgs/[org]/internalchats/${thread.id}/messages`, { body }),
  );
  await toggleToDos();
  await expect(toDos).toBeVisible();
  await ann.keyboard.press('ControlOrMeta+Alt+g');
  await ann.getByRole('combobox').fill('One sentence');
  await ann.keyboard.press('Enter');
  await expect(toDos).toBeHidden();
  await expect(threadComposer).toBeFocused();

  // From another page, the thread opens together with its channel.
  await ann.getByRole('link', { name: 'Activity' }).click();
  await expect(threadComposer).toBeHidden();
  await ann.keyboard.press('ControlOrMeta+Alt+g');
  await ann.getByRole('combobox').fill('One sentence');
  await ann.keyboard.press('Enter');
  await expect(threadComposer).toBeFocused();
});

test('the "New" line stands above all that is new, also of what is still to be loaded', async ({
  openAs,
  service,
}) => {
  const { id, name, ann, ben, say } = await startChannel(service);
  await say(ann, 'Read long ago');
  for (let number = 1; number <= 60; number++) {
    await say(ben, `News ${number}`);
  }
  const page = await openAs(undefined, `/${id}`);
  const newLine = (text: string | RegExp) => page.locator('.row:has(.new-marker)', { hasText: text });
  await expect(row(page, 'News 60')).toBeInViewport();
  await page.locator('.pill.above').getByRole('button').click();
  await expect(newLine(/News 1$/)).toBeAttached();
  await page.locator('.pill.above').getByRole('button').click();
  await expect(newLine(/News 1$/)).toBeInViewport();
  await expect(page.getByRole('link', { name: `${name} , unread` })).toBeHidden();

  await say(ben, 'Written further down');
  await page.getByRole('button', { name: '1 unread' }).click();
  await expect(newLine('Written further down')).toBeInViewport();
});

test('a thread is started on a message; whoever comes second finds it there', async ({ openAs, service }) => {
  const { id, ann, ben, messages, say } = await startChannel(service);
  await say(ann, 'Who takes the lamp test?');
  await say(ben, 'Who brings the lamp?');
  const page = await openAs(undefined, `/${id}`);
  const words = page.locator('aside halvio-tiptap-message-input .ProseMirror');
  const startThread = async (message: string) => {
    await row(page, message).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Start Thread' }).click();
    await expect(page.getByLabel('Give your thread a name')).toHaveValue(message.replace('?', ''));
  };
  await startThread('Who takes the lamp test?');
  await page.route('**/internalchats', (route) => route.fulfill({ status: 500, body: '{}' }));
  await words.pressSequentially('I do');
  await words.press('Enter');
  await seeToast(page, 'There was an error creating the thread.');
  await expect(words).toHaveText('I do');
  await page.unroute('**/internalchats');
  await words.press('Enter');
  await expect(page.locator('aside halvio-message', { hasText: 'I do' })).toBeVisible();
  await expect(page).toHaveTitle(/ \| Who takes the lamp test$/);

  await startThread('Who brings the lamp?');
  await words.pressSequentially('Me');
  const parent = (await ben.get<ChatMessage[]>(messages)).find(({ body }) =>
    body[0]?.text?.includes('brings'),
  );
  const threads = 'api/v1/orgs/[org]/internalchats';
  const thread = { type: 'Thread', name: 'The lamp', parentChannelId: id, parentMessageId: parent?.id };
  const threadId = (await ben.send('POST', threads, thread)).headers.get('Location')?.split('/').at(-1);
  const body = [{ type: 'TextMessageBlock', text: 'I have one' }];
  await ben.send('POST', `${threads}/${threadId}/messages`, { body });
  await expect(row(page, 'Who brings the lamp?').getByText('View Messages').first()).toBeVisible();
  await page.getByRole('button', { name: 'Go to thread' }).click();
  await expect(page.locator('aside halvio-message', { hasText: 'I have one' })).toBeVisible();
  await expect(words).toHaveText('Me');

  // An edit doesn't follow into the next thread, where it would become the text of another message.
  const above = page.locator('halvio-thread-welcome');
  await page.getByRole('link', { name: /View Messages.*I do/ }).click();
  await above.getByText('Who takes the lamp test?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await expect(above.locator('halvio-message-editor')).toBeVisible();
  await page.getByRole('link', { name: /View Messages.*I have one/ }).click();
  await expect(above.locator('halvio-message')).toContainText('Who brings the lamp?');
});

test('the name that somebody gives a thread outlasts a lost network', async ({ openAs, service }) => {
  const { chatId, messageIds } = supportDesk(service);
  // This message is older than those that the channel has loaded.
  const parentId = messageIds().at(-90) ?? '';
  const page = await openAs(undefined, `/${chatId}/create-thread/${chatId}/${parentId}`);
  const name = page.getByLabel('Give your thread a name');
  await name.fill('A name of my own');
  await page.context().setOffline(true);
  const isReadAgain = page.waitForResponse((response) => response.url().endsWith(`/messages/${parentId}`));
  await page.context().setOffline(false);
  await (await isReadAgain).finished();
  await expect(page.locator('halvio-thread-welcome halvio-message')).toBeVisible();
  await expect(name).toHaveValue('A name of my own');
});

test('a thread that is slow to start calls nobody back who has gone elsewhere', async ({
  openAs,
  service,
}) => {
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  await write(page, 'Shall we have a thread?');
  await row(page, 'Shall we have a thread?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Start Thread' }).click();
  await page.route('**/internalchats', async (route) => {
    await open(page, 'design');
    await route.continue();
  });
  await page.locator('aside .ProseMirror').pressSequentially('We shall');
  const isStarted = page.waitForResponse(/internalchats$/);
  await page.keyboard.press('Enter');
  await isStarted;
  await write(page, 'Still here');
  await expect(row(page, 'Still here')).toBeVisible();
  await expect(page).toHaveTitle('design');
});

test('whoever looks at a public channel can join it, and reads on at once', async ({ openAs, service }) => {
  const ben = await openAs('ben@northwind.example', pathTo(service, 'design'));
  await expect(ben.getByText('Welcome to #design')).toBeVisible();
  // Until then they could neither call nor see the files.
  const tools = ben.locator('halvio-channel-header .tools').locator('a, button');
  await expect(tools).toHaveCount(0);
  await ben.getByRole('button', { name: 'Join channel' }).click();
  await expect(tools).toHaveCount(4);
  await expect(ben.locator('halvio-message').first()).toBeVisible();
  await expect(composer(ben)).toBeVisible();
});

test('inside other screens panels and threads take the place of the conversation', async ({
  page,
  gallery,
}) => {
  await signIn(page, gallery);
  await page.goto(`${gallery.url}/shell/messages?channel=autumn-release&pane`);
  await page.getByRole('button', { name: 'Threads' }).click();
  await expect(composer(page)).not.toBeFocused();
  await page.getByRole('button', { name: 'How to roll back' }).click();
  await write(page, 'From the pane');
  await expect(row(page, 'From the pane')).toBeVisible();
  await page.getByRole('button', { name: 'Back to Threads' }).click();
  await page.locator('halvio-threads').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: /View Messages.*From the pane/ }).click();
  await page.getByRole('button', { name: 'Back to Channel' }).click();
  await expect(page.getByRole('heading', { name: 'autumn-release' })).toBeVisible();
});

test.describe('by touch', () => {
  test.use({ contextOptions: { viewport: { width: 480, height: 800 }, hasTouch: true, isMobile: true } });

  test('a tap on a message shows its tools until the next tap elsewhere', async ({ openAs, service }) => {
    const page = await openAs(undefined, pathTo(service, 'engineering'));
    const toolsOf = (text: string) => row(page, text).getByRole('toolbar', { name: 'Message actions' });
    await write(page, 'Tap the first');
    await write(page, 'Tap the second');
    await row(page, 'Tap the first').tap();
    await toolsOf('Tap the first').getByRole('button', { name: 'Reply' }).tap();
    await expect(page.getByText('Replying to')).toBeVisible();
    await expect(toolsOf('Tap the first')).toBeVisible();
    await row(page, 'Tap the second').tap();
    await expect(toolsOf('Tap the second')).toBeVisible();
    await expect(toolsOf('Tap the first')).toHaveCount(0);
  });
});
