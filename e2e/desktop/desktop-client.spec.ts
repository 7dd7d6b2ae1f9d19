import type { Page } from '@playwright/test';

import { PIXEL } from '../../service/testing';
import { createRoom } from '../support/call-room';
import { expect, portOf, test } from '../support/desktop-fixtures';
import { holdEditor } from '../support/hold-editor';
import { chatLink } from '../support/left-bar';
import { mention, write } from '../support/written';

// On a busy machine each step takes a while.
test.slow();

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

async function open(page: Page, ...names: readonly string[]): Promise<void> {
  for (const name of names) {
    await chatLink(page, name).click();
    await expect(heading(page, name)).toBeVisible();
  }
}

test('leads through the chats, by its bar as from outside the window', async ({ appOf, service }) => {
  const app = await appOf('lars@northwind.example');
  const { page } = app;
  await test.step('goes back and forward through the chats, with buttons, keys and a menu', async () => {
    const history = page.getByRole('navigation', { name: 'History' });
    await open(page, 'engineering', 'design', 'random');
    await history.getByRole('button', { name: 'Go Back' }).click();
    await expect(heading(page, 'design')).toBeVisible();
    await page.keyboard.press('Alt+ArrowLeft');
    await expect(heading(page, 'engineering')).toBeVisible();
    await history.getByRole('button', { name: 'Go Forward' }).click();
    await expect(heading(page, 'design')).toBeVisible();

    await history.getByRole('button', { name: 'History' }).click();
    const entries = page.getByRole('menu').getByRole('menuitem');
    await expect(entries.filter({ hasText: 'design' })).toHaveAttribute('aria-current', 'page');
    await entries.filter({ hasText: 'random' }).click();
    await expect(heading(page, 'random')).toBeVisible();

    // Two steps in quick succession, on a page that has just opened.
    await open(page, 'engineering');
    await page.keyboard.press('Alt+ArrowLeft');
    await page.keyboard.press('Alt+ArrowLeft');
    await expect(heading(page, 'design')).toBeVisible();
  });

  await test.step('mentions show outside the window until they are read; a notification leads to its chat', async () => {
    await open(page, 'design');
    await expect.poll(app.desktop).toMatchObject({ badge: 0 });

    await app.order('minimizeWindow', 0);
    const { notifications: before } = await app.desktop();
    for (const author of ['ann', 'ben', 'ann']) {
      await mention(service, author, 'lars', 'engineering');
    }
    await expect
      .poll(app.desktop)
      .toMatchObject({ badge: 3, tray: { image: expect.stringMatching(/icon-unread\.png$/) } });
    await expect.poll(async () => (await app.desktop()).notifications).toHaveLength(before.length + 3);

    await app.order('clickNotification', before.length);
    await expect(heading(page, 'engineering')).toBeVisible();
    await expect
      .poll(app.desktop)
      .toMatchObject({ badge: 0, windows: [{ isMinimized: false, isFocused: true }] });
  });

  await test.step('a collapsed bar that shows itself stays while the History menu is open', async () => {
    await open(page, 'engineering', 'design');
    await page.mouse.move(800, 300);
    await expect(page.getByRole('textbox', { name: /^Message/ })).toBeFocused();
    await page.getByRole('button', { name: 'Collapse' }).press('Enter');
    await expect(chatLink(page, 'design')).toBeHidden();
    await page.mouse.move(20, 400);
    await chatLink(page, 'design').hover();
    await page.getByRole('button', { name: 'History', exact: true }).click();
    await page.getByRole('menuitem', { name: 'engineering' }).first().hover();
    // Longer than the bar stays open after the pointer has left it.
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 600)));
    await expect(chatLink(page, 'design')).toBeVisible();
    await page.keyboard.press('Escape');
    await page.mouse.move(800, 400);
    await expect(chatLink(page, 'design')).toBeHidden();
  });

  await test.step('a link to a call room reaches the running app, which asks before it joins', async () => {
    await app.startAgain(portOf(service), `halvio://call/${await createRoom(service)}`);
    await page
      .getByRole('dialog', { name: 'Join this call?' })
      .getByRole('button', { name: 'Join call' })
      .click();
    await expect(page.getByRole('region', { name: 'Call', exact: true })).toBeVisible();
    await expect(page).not.toHaveURL(/callRoom/);
  });
});

test('works on texts as desktop apps do, and keeps those on their way', async ({ appOf, service }) => {
  const app = await appOf();
  const { page } = app;
  const composer = page.getByRole('textbox', { name: /^Message/ });
  await open(page, 'engineering');
  await test.step('a link in a message opens in the browser, and one to a file nowhere', async () => {
    const text = 'Plans: [online](https://example.com/plans) [here](file:///etc/passwd) file:///etc/hosts';
    await write(service, 'ben', 'engineering', text);
    const message = page.locator('halvio-message', { hasText: 'Plans:' });
    for (const words of ['here', 'file:///etc/hosts', 'online']) {
      await message.getByText(words).click();
    }
    await expect.poll(async () => (await app.desktop()).openedOutside).toEqual(['https://example.com/plans']);
    expect((await app.desktop()).windows).toHaveLength(1);
    await expect(heading(page, 'engineering')).toBeVisible();
  });

  await test.step('the menu of the composer mends a misspelled word', async () => {
    await composer.fill('Teh');
    await app.order('misspell', 'Teh', 'The', 'Ten');
    await composer.locator('p').click({ button: 'right', position: { x: 4, y: 8 } });
    const menu = page.getByRole('menu', { name: 'Edit' }).getByRole('menuitem');
    await expect(menu).toHaveText([
      'The',
      'Ten',
      'Add to dictionary',
      /Undo/,
      /Redo/,
      /Cut/,
      /Copy/,
      /Paste/,
      /Select All/,
    ]);
    await page.keyboard.press('Escape');
    await expect(composer).toBeFocused();

    await composer.locator('p').click({ button: 'right', position: { x: 4, y: 8 } });
    await menu.first().click();
    await expect(composer).toHaveText('The');

    await composer.locator('p').click({ button: 'right', position: { x: 4, y: 8 } });
    await menu.filter({ hasText: 'Add to dictionary' }).click();
    await expect.poll(async () => (await app.desktop()).dictionary).toContain('Teh');
  });

  await test.step('the title bar copies what is selected in a message, and works beside dialogs', async () => {
    const choose = async (name: string) => {
      await page.getByRole('menuitem', { name: 'Edit', includeHidden: true }).click();
      await page.getByRole('menuitem', { name, includeHidden: true }).click();
    };
    await write(service, 'ben', 'engineering', 'Halibut');
    await page.getByText('Halibut', { exact: true }).dblclick({ position: { x: 10, y: 10 } });
    await choose('Copy');
    await expect
      .poll(() => page.evaluate(() => window.DesktopBridge.readClipboard()))
      .toMatchObject({ text: 'Halibut' });

    // Whoever was typing goes on where they were.
    await composer.click();
    await page.getByRole('menuitem', { name: 'Help' }).click();
    await page.getByRole('menuitem', { name: 'Log Level' }).click();
    await page.getByRole('menuitemradio', { name: 'Warn' }).click();
    await expect(composer).toBeFocused();

    await page.keyboard.press('Control+Shift+N');
    const name = page.getByLabel('Name & icon');
    await expect(name).toBeFocused();
    await page.getByRole('button', { name: 'Maximize', includeHidden: true }).click();
    await expect.poll(app.desktop).toMatchObject({ windows: [{ isMaximized: true }] });
    await expect(name).toBeFocused();
    await choose('Paste');
    await expect(name).toHaveValue('Halibut');
    await page.getByRole('button', { name: 'Maximize', includeHidden: true }).click();

    // Even in a low window the dialog doesn't cover the title bar.
    await app.order('setBounds', 0, { width: 576, height: 576 });
    const bar = await page.locator('halvio-title-bar').boundingBox();
    await expect
      .poll(async () => (await page.getByRole('dialog').boundingBox())?.y)
      .toBeGreaterThanOrEqual(bar?.height ?? 0);
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toBeHidden();
  });

  await test.step('a message on its way keeps the app, which ends when it has arrived', async () => {
    const arrives = Promise.withResolvers<void>();
    await page.route('**/messages', async (route) => {
      await arrives.promise;
      await route.continue();
    });
    await expect(composer).toHaveAttribute('contenteditable', 'true');
    await composer.fill('Lunch at noon');
    const leaves = page.waitForRequest('**/messages');
    await page.keyboard.press('Enter');
    await leaves;
    await page.getByRole('button', { name: 'Close', exact: true }).click();
    await expect.poll(async () => (await app.desktop()).questions).toHaveLength(1);

    const send = page.getByRole('button', { name: 'Send', exact: true });
    await expect(send).toHaveAttribute('aria-busy', 'true');
    arrives.resolve();
    // The service's answer alone isn't enough: until the page has taken it in, it keeps the app.
    await expect(send).not.toHaveAttribute('aria-busy');
    await app.quitByKeys();
  });
});

test('the menu of the composer undoes, and pastes text with its format and images', async ({
  gallery,
  startApp,
}) => {
  const app = await startApp(undefined, { beside: gallery });
  const { page } = app;
  const load = await holdEditor(page);
  await page.goto(`http://localhost:${portOf(gallery)}/composer`);
  const composer = page.getByRole('textbox', { name: 'Message #general' });
  const menu = page.getByRole('menu', { name: 'Edit' });
  const choose = async (name: string) => {
    await composer.click({ button: 'right' });
    await menu.getByRole('menuitem', { name }).click();
  };
  const copy = (type: string, content: string) =>
    page.evaluate(
      async ([itemType, url]) => {
        const blob = await (await fetch(url)).blob();
        await navigator.clipboard.write([new ClipboardItem({ [itemType]: blob })]);
      },
      [type, `data:${type};base64,${content}`] as const,
    );
  await expect(composer).toBeFocused();
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);

  await copy('text/html', btoa('<b>Ship</b> it'));
  // The editor finishes loading while the menu is open.
  await composer.click({ button: 'right' });
  await expect(menu).toBeVisible();
  load();
  await expect(page.locator('[role=textbox][aria-label="Message #general"]')).toBeVisible();
  await menu.getByRole('menuitem', { name: 'Paste' }).click();
  await expect(composer).toHaveText('Ship it');
  await expect(composer.locator('strong')).toHaveText('Ship');
  await choose('Undo');
  await expect(composer).toHaveText('');

  await copy('text/html', btoa('<table><tr><th>Day</th></tr><tr><td>Monday</td></tr></table>'));
  await choose('Paste');
  const cell = composer.getByRole('cell', { name: 'Monday' });
  await cell.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Align column' }).hover();
  await page.getByRole('menuitemradio', { name: 'Align right' }).click();
  await expect(cell).toHaveCSS('text-align', 'right');

  await copy('image/png', PIXEL.toString('base64'));
  await choose('Paste');
  await expect(page.getByLabel('Images')).toHaveText('pasted-image.png');
});
