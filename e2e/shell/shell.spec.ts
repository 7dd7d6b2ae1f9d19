import { Locator, Page } from '@playwright/test';

import type { Space } from '@common/protocol/chat-records';

import { signInForTest } from '../../service/testing';
import { accessibilityFindings } from '../support/accessibility-findings';
import { composer } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { chatLink, leftBar } from '../support/left-bar';
import { mention } from '../support/written';
import { signIn } from '../support/signed-in';

const API = 'api/v1/orgs/[org]';

const sectionOf = (page: Page, name: string) => page.locator('halvio-section', { hasText: name });
const spaceButtons = (page: Page) => page.getByRole('navigation', { name: 'Spaces' }).getByRole('button');

/** Drags one element to another, and waits until the service has stored the change. */
async function drag(page: Page, from: Locator, to: Locator, position = { x: 60, y: 12 }) {
  await from.hover();
  await page.mouse.down();
  await to.hover({ position, force: true });
  await to.hover({ position: { x: position.x, y: position.y + 2 }, force: true });
  const saved = page.waitForResponse((answer) => /PATCH|POST|PUT/.test(answer.request().method()));
  await page.mouse.up();
  await saved;
}

test('addresses without a chat lead to one', async ({ openAs, service }) => {
  const page = await openAs();
  await chatLink(page, 'engineering').click();
  await expect(chatLink(page, 'engineering')).toHaveAttribute('aria-current', 'page');
  await page.goto(service.url);
  await expect(page.getByRole('heading', { name: 'engineering', exact: true })).toBeVisible();
  await expect(chatLink(page, 'engineering')).toHaveAttribute('aria-current', 'page');
  await expect(page).toHaveTitle('engineering');

  // One that leads nowhere gives way to the first chat, and "Back" leads past it.
  await page.goto(`${service.url}/no-such-chat`);
  await expect(page).toHaveTitle('autumn-release');
  await page.goBack();
  await expect(page).toHaveTitle('engineering');
});

test('whoever gets no list of chats can try again', async ({ page, service }) => {
  await signIn(page, service);
  // The client would ask again by itself after any other failure, and when its live connection opens.
  await page.route(/\/spaces(\?|$)/, (route) => route.fulfill({ status: 400, json: {} }));
  await page.routeWebSocket(/id_token=/, () => new Promise(() => undefined));
  await page.goto(service.url);
  await expect(page.getByRole('main').getByRole('button', { name: 'Try again' })).toBeVisible();
  await page.unrouteAll();
  await leftBar(page).getByRole('button', { name: 'Try again' }).click();
  await expect(chatLink(page, 'autumn-release')).toHaveAttribute('aria-current', 'page');
});

test('whoever has no chats, or none any more, is welcomed', async ({ openAs, service }) => {
  const page = await openAs('mateo@northwind.example', '/not-allowed');
  const mateo = await signInForTest(service, 'mateo@northwind.example');
  const [space] = await mateo.get<Space[]>(`${API}/spaces`);
  const channels = `${API}/spaces/${space?.id}/channels`;
  const created = await mateo.send('POST', channels, { name: 'short-lived', type: 'Public' });
  const chatId = created.headers.get('Location')?.split('/').at(-1);
  service.context.db.run(
    'DELETE FROM memberships WHERE user_id = ? AND place_id <> ? AND place_id IN (SELECT id FROM chats)',
    mateo.userId,
    chatId ?? '',
  );
  await page.goto(service.url);
  await expect(page).toHaveTitle('short-lived');
  await mateo.send('POST', `${channels}/${chatId}/archive`, null);
  await expect(page.getByRole('heading', { name: 'Welcome to Halvio' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Welcome to Halvio' })).toBeVisible();
});

test('a mention counts in its row and section; a muted channel only in its row', async ({
  openAs,
  service,
}) => {
  const page = await openAs('lars@northwind.example');
  const row = chatLink(page, 'engineering');
  const section = sectionOf(page, 'engineering').getByRole('button', { expanded: true });
  const choose = async (...names: string[]) => {
    await row.click({ button: 'right' });
    for (const name of names) {
      await page.getByRole(/muted/.test(name) ? 'menuitemradio' : 'menuitem', { name }).click();
    }
  };
  await mention(service, 'ben', 'lars', 'engineering');
  await expect(row).toContainText('new mention');
  await choose('Mark as Read');
  await expect(row).not.toContainText('new mention');
  const others = (await section.textContent()) ?? '';

  await mention(service, 'ben', 'lars', 'engineering');
  await expect(row).toContainText('1 new mention');
  await expect(section).not.toHaveText(others);

  await choose('Edit Notifications', 'Nothing (muted)');
  await expect(section).toHaveText(others);
  await expect(row).toContainText('1 new mention');
});

test('the left bar keeps its width, its collapsed sections, and chats where they were dropped', async ({
  openAs,
}) => {
  const page = await openAs();
  const launch = sectionOf(page, 'Launch');
  await drag(page, chatLink(page, 'design'), launch);
  await expect(launch.getByRole('link', { name: 'design' })).toBeVisible();
  const channels = page.getByRole('button', { name: 'Channels', exact: true });
  await channels.click();
  await expect(channels).toHaveAttribute('aria-expanded', 'false');
  const width = async () => (await leftBar(page).boundingBox())?.width;
  await page.mouse.move((await width()) ?? 0, 40);
  await page.mouse.down();
  await page.mouse.move(400, 60, { steps: 4 });
  await page.mouse.up();

  await page.reload();
  await expect.poll(width).toBe(400);
  await expect(launch.getByRole('link', { name: 'design' })).toBeVisible();
  await expect(channels).toHaveAttribute('aria-expanded', 'false');
  await expect(chatLink(page, 'research')).toBeHidden();
});

test('a channel list stands where it was when its space or the whole bar comes back', async ({ openAs }) => {
  const page = await openAs('lea@northwind.example');
  await page.setViewportSize({ width: 1280, height: 360 });
  const last = chatLink(page, 'research');
  await last.scrollIntoViewIfNeeded();
  await spaceButtons(page).last().click();
  await expect(last).toBeHidden();
  await page.getByRole('button', { name: /^Product/ }).click();
  await expect(last).toBeInViewport();

  // Away from the collapsed bar, which opens when it is pointed at.
  await page.mouse.move(800, 100);
  await page.getByRole('button', { name: 'Collapse' }).focus();
  await page.keyboard.press('Enter');
  await expect(last).toBeHidden();
  await page.getByRole('button', { name: 'Expand' }).focus();
  await page.keyboard.press('Enter');
  await expect(last).toBeInViewport();
  // Also when it is back before anybody sees it go.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(last).toBeInViewport();
});

test('sections and spaces stand in the order that somebody gives them', async ({ openAs }) => {
  const page = await openAs('ben@northwind.example');
  const headings = async () => {
    const texts = await page.locator('halvio-section [aria-expanded]:not([aria-haspopup])').allTextContents();
    // Their counts change when a chat is read.
    return texts.map((text) => text.replace(/\d.*/, ''));
  };
  await chatLink(page, 'announcements').click();
  const [first = '', second = ''] = await headings();
  await drag(page, sectionOf(page, first).getByText(first), sectionOf(page, second), { x: 60, y: 100 });
  await expect.poll(async () => (await headings()).slice(0, 2)).toEqual([second, first]);
  const handle = page.getByRole('button', { name: `Move ${second}` });
  await handle.press('ArrowDown');
  await expect.poll(async () => (await headings()).slice(0, 2)).toEqual([first, second]);
  await expect(handle).toBeFocused();

  // Without what is unread, which changes when a chat is read.
  const labels = () =>
    spaceButtons(page).evaluateAll((all) => all.map((one) => one.ariaLabel?.replace(/,.*/, '')));
  const before = await labels();
  await page.getByRole('button', { name: 'Spaces and more' }).click();
  const items = page.locator('halvio-space-menu [cdkdrag]');
  await drag(page, items.nth(0), items.nth(1), { x: 60, y: 30 });
  await expect.poll(async () => (await labels())[1]).toBe(before[2]);
  await items.nth(0).press('Alt+ArrowDown');
  await expect.poll(async () => (await labels())[2]).toBe(before[2]);
  await expect(items.nth(1)).toBeFocused();
});

test('what is dragged finds its way', async ({ openAs }) => {
  const page = await openAs();
  await test.step('the list of spaces scrolls while a space is dragged to its edge', async () => {
    await page.addStyleTag({ content: 'halvio-space-menu .spaces { max-height: 72px !important }' });
    await page.getByRole('button', { name: 'Spaces and more' }).click();
    const list = page.locator('halvio-space-menu .spaces');
    await list.getByRole('menuitem').nth(1).hover();
    await page.mouse.down();
    await page.mouse.move(0, 0);
    await list.hover({ position: { x: 60, y: 70 }, force: true });
    await expect(list.getByRole('menuitem').last()).toBeInViewport();
    await page.mouse.up();
    await page.keyboard.press('Escape');
  });

  await test.step('a collapsed bar that shows itself stays while a row is dragged out of it', async () => {
    const row = chatLink(page, 'research');
    await row.waitFor();
    await page.mouse.move(800, 100);
    await page.getByRole('button', { name: 'Collapse' }).focus();
    await page.keyboard.press('Enter');
    await expect(row).toBeHidden();
    await page.mouse.move(20, 400);
    await row.hover();
    await page.mouse.down();
    await page.mouse.move(900, 400, { steps: 4 });
    // Longer than the bar stays open after the pointer has left it.
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 600)));
    await expect(chatLink(page, 'engineering')).toBeVisible();
    await page.mouse.up();
    await expect(row).toBeHidden();
  });
});

test('the tray stays in reach beside a panel that lies above the page', async ({ openAs }) => {
  const page = await openAs();
  await page.setViewportSize({ width: 1000, height: 700 });
  const tray = page.getByRole('navigation', { name: 'Organizations and account' });
  const open = page.locator('aside[aria-label].floating:not([aria-hidden]) h2').first();
  for (const name of ['To Dos', 'Org Library']) {
    await tray.getByRole('button', { name }).click();
    await expect(open).toHaveText(name);
  }
  await tray.getByRole('button', { name: 'Org Library' }).click();
  await expect(open).toBeHidden();

  // One that covers the whole page gives way to what is opened from it.
  await page.setViewportSize({ width: 480, height: 700 });
  await tray.getByRole('button', { name: 'To Dos' }).click();
  await page.locator('halvio-todos-sidebar').getByText('research').click();
  await expect(page).toHaveTitle('research');
  await expect(open).toBeHidden();

  // The click that opens it also closes the chat's own panel. That uncovers nothing, the chat in the left bar does.
  await page.setViewportSize({ width: 800, height: 700 });
  await page.getByRole('link', { name: 'Threads' }).click();
  await expect(page).toHaveURL(/threads$/);
  await tray.getByRole('button', { name: 'To Dos' }).click();
  await expect(page).not.toHaveURL(/threads$/);
  await expect(open).toHaveText('To Dos');
  await chatLink(page, 'research').click();
  await expect(open).toBeHidden();
});

test('whoever opens a panel before the first chat is there stays in it', async ({ openAs, service }) => {
  const page = await openAs(undefined, '/not-allowed');
  const opened = Promise.withResolvers<void>();
  await page.route(/\/user\/internalchats(\?|$)/, async (route) => {
    await opened.promise;
    await route.continue();
  });
  await page.goto(service.url);
  await page.getByRole('button', { name: 'To Dos' }).press('Enter');
  const heading = page.getByRole('heading', { name: 'To Dos', exact: true });
  await expect(heading).toBeFocused();
  opened.resolve();
  // The editor takes the place of the early field, and its focus, when everything else is there.
  await expect(page.locator('halvio-tiptap-message-input .ProseMirror')).toBeVisible();
  await expect(heading).toBeFocused();
});

test('panels take the keyboard from their buttons and give it back, and the channel list makes room', async ({
  openAs,
}) => {
  const page = await openAs();
  // A chat that opens takes the keyboard, too.
  await expect(composer(page)).toBeFocused();
  const tray = page.getByRole('navigation', { name: 'Organizations and account' });
  for (const name of ['Call Rooms', 'Org Library', 'To Dos']) {
    const button = tray.getByRole('button', { name });
    await button.press('Enter');
    await expect(page.getByRole('heading', { name, exact: true })).toBeFocused();
    await page.keyboard.press('Escape');
    await expect(button).toBeFocused();
  }

  await composer(page).focus();
  const heading = page.locator('h2', { hasText: 'To Dos' });
  await page.keyboard.press('ControlOrMeta+Alt+t');
  await expect(heading).toBeFocused();
  await page.keyboard.press('ControlOrMeta+Alt+t');
  await expect(composer(page)).toBeFocused();
  // A dialog keeps the keyboard.
  await page.keyboard.press('ControlOrMeta+Alt+g');
  await expect(page.getByRole('combobox')).toBeFocused();
  await page.keyboard.press('ControlOrMeta+Alt+t');
  await expect(heading).toBeVisible();
  await expect(page.getByRole('combobox')).toBeFocused();
  await page.keyboard.press('Escape');
  await page.keyboard.press('ControlOrMeta+Alt+t');
  await expect(heading).toBeHidden();

  const toDos = tray.getByRole('button', { name: 'To Dos' });
  await toDos.press('Enter');
  await page.getByRole('checkbox', { name: 'Mark as completed' }).first().press('Escape');
  await expect(toDos).toBeFocused();

  await page.setViewportSize({ width: 640, height: 700 });
  await page.getByRole('button', { name: 'Expand' }).press('Enter');
  await expect(chatLink(page, 'design')).toBeVisible();
  await toDos.focus();
  await expect(chatLink(page, 'design')).toBeHidden();
  // So does a panel that would lie over what has the focus.
  await toDos.press('Enter');
  await page.keyboard.press('Shift+Tab');
  await expect(page.getByRole('heading', { name: 'To Dos' })).toBeHidden();
});

test.describe('by touch', () => {
  test.use({ contextOptions: { viewport: { width: 480, height: 800 }, hasTouch: true, isMobile: true } });

  test('the channel list makes room for the chosen chat', async ({ openAs }) => {
    const page = await openAs();
    for (const name of ['design', 'design', 'research']) {
      await page.locator('#feature-left-bar .strip').first().tap();
      await chatLink(page, name).tap();
      await expect(chatLink(page, name)).toBeHidden();
      await expect(page.getByRole('heading', { name, exact: true })).toBeVisible();
    }
    await expect(composer(page)).toBeVisible();
  });

  test('a swipe scrolls the channel list', async ({ openAs }) => {
    const page = await openAs();
    await page.setViewportSize({ width: 480, height: 400 });
    await page.locator('#feature-left-bar .strip').first().tap();
    await expect(chatLink(page, 'pricing')).toBeInViewport();
    const browser = await page.context().newCDPSession(page);
    const touch = (
      type: 'touchStart' | 'touchMove' | 'touchEnd',
      ...touchPoints: { x: number; y: number }[]
    ) => browser.send('Input.dispatchTouchEvent', { type, touchPoints });
    // Sent together: a finger that rests before it moves would drag.
    await Promise.all([
      touch('touchStart', { x: 100, y: 300 }),
      ...[290, 250, 200, 150, 100].map((y) => touch('touchMove', { x: 100, y })),
      touch('touchEnd'),
    ]);
    await expect(chatLink(page, 'pricing')).not.toBeInViewport();
  });
});

test('the left bar works by keyboard and has no accessibility finding', async ({ page, service }) => {
  await signIn(page, service, 'tomasz@northwind.example');
  await page.goto(service.url);
  const row = chatLink(page, 'engineering');
  await row.press('Enter');
  await expect(row).toHaveAttribute('aria-current', 'page');
  await row.press('Shift+F10');
  await expect(page.getByRole('menuitem', { name: 'Move to' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(row).toBeFocused();
  await row.press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Move to' }).press('ArrowRight');
  await page.getByRole('menuitem', { name: 'Create new section' }).press('Enter');
  await page.getByLabel('Section name').fill('Ships');
  await page.keyboard.press('Enter');
  await expect(sectionOf(page, 'Ships').getByRole('link', { name: 'engineering' })).toBeFocused();
  await page.getByRole('button', { name: 'More for Ships' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Delete section' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).press('Enter');
  await expect(sectionOf(page, 'engineering').getByRole('button', { expanded: true })).toBeFocused();
  const more = page.getByRole('button', { name: 'Spaces and more' });
  await more.press('Enter');
  await page.getByRole('menuitem', { name: /^Messages/ }).press('Enter');
  await expect(chatLink(page, 'Ben Sato')).toBeVisible();
  await expect(more).toBeFocused();
  expect(await accessibilityFindings(page)).toEqual([]);
});
