import { Locator, Page } from '@playwright/test';

import { findingsInBothThemes } from '../support/accessibility-findings';
import { expect, test as base } from '../support/parts';
import { holdEditor } from '../support/hold-editor';

interface Composer {
  readonly text: Locator;
  /** The popup beside the caret. */
  readonly offers: Locator;
  /** The messages that were sent, as they are stored. */
  readonly sent: Locator;
  type(text: string): Promise<void>;
  press(...keys: string[]): Promise<void>;
}

const test = base.extend<{ composer: Composer }>({
  composer: async ({ page, show }, use) => {
    await show('composer');
    const text = page.locator('[role=textbox][aria-label="Message #general"]');
    await expect(text).toBeFocused();
    await use({
      text,
      offers: page.getByRole('option'),
      sent: page.locator('.source'),
      type: (words) => page.keyboard.type(words),
      press: async (...keys) => {
        for (const key of keys) {
          await page.keyboard.press(key);
        }
      },
    });
  },
});

test.slow();

test('Enter takes what a popup offers, and sends once it is closed', async ({ composer }) => {
  await composer.type('Hi @ben sat');
  await expect(composer.offers.first()).toHaveText(/Ben Sato/);
  await composer.press('Enter');
  await composer.type(', see #gen');
  await expect(composer.offers).toHaveText(['general']);
  await composer.press('Tab');
  await expect(composer.sent).toHaveCount(0);
  await composer.press('Enter');
  await expect(composer.sent).toHaveText('Hi <@p9|Ben Sato>, see <#c1|general>');
  await expect(composer.text).toHaveText('');
});

test('popups: ten emoji, groups and broadcasts beside people, Escape and the arrow keys', async ({
  composer,
  page,
}) => {
  await composer.type(':');
  await expect(composer.offers).toHaveCount(0);
  await composer.type('hand');
  await expect(composer.offers).toHaveCount(10);
  await composer.press('ArrowUp');
  await expect(composer.offers.last()).toHaveAttribute('aria-selected', 'true');
  await composer.press('Escape');
  await expect(composer.offers).toHaveCount(0);
  await expect(page.getByLabel('Keys')).toHaveText('');

  await composer.press('Control+a', 'Backspace');
  await composer.type('@e');
  await expect(composer.offers).toHaveCount(10);
  await expect(composer.offers.filter({ hasText: 'Notify everyone' })).toHaveCount(2);
  await expect(composer.offers.filter({ hasText: 'members' })).toHaveCount(3);
  await expect(composer.offers.first()).toBeInViewport({ ratio: 1 });
  await composer.offers.filter({ hasText: 'Design' }).click();
  await composer.press('Enter');
  await expect(composer.sent).toHaveText('<@usergroup:g0|Design>');
});

test('an emoticon between blanks becomes an emoji, and undo gives it back', async ({ composer }) => {
  await composer.type('a:) :D ');
  await expect(composer.text.locator('.qv-quill-emoji')).toHaveText('😄');
  await composer.press('Control+z');
  await expect(composer.text).toHaveText('a:) :D ');
  await composer.type('`:) ` ``');
  // The closing backtick is typed before the text between the two.
  await composer.press('ArrowLeft');
  await composer.type('ab');
  await composer.press('ArrowRight');
  await composer.type(':D');
  await composer.press('Enter');
  await expect(composer.sent).toHaveText('a:) :D `:) ` `ab` :D');
});

test('undo takes back a mention or a link alone, not the words around it', async ({ composer }) => {
  await composer.type('Hi @ben sat');
  await expect(composer.offers.first()).toHaveText(/Ben Sato/);
  await composer.press('Enter');
  await composer.type(' there');
  await composer.press('Control+z');
  await expect(composer.text).toHaveText('Hi @Ben Sato');
  await composer.press('Control+z');
  await expect(composer.text).toHaveText('Hi @ben sat');
  await composer.press('Escape');
  await composer.type(' x.org ');
  await expect(composer.text.getByRole('link')).toHaveText('x.org');
  await composer.press('Control+z');
  await expect(composer.text.getByRole('link')).toHaveCount(0);
  await expect(composer.text).toHaveText('Hi @ben sat x.org ');
});

test('lines, lists, quotes and code are written without ever sending', async ({ composer }) => {
  await composer.type('one');
  await composer.press('Shift+Enter');
  await composer.type('- two');
  await composer.press('Shift+Enter');
  await composer.type('three');
  await composer.press('Shift+Enter', 'Shift+Enter');
  await composer.type('> four');
  await composer.press('Shift+Enter');
  await composer.type('five');
  await composer.press('ArrowDown');
  await composer.type('```ts');
  await composer.press('Shift+Enter');
  await composer.type('a `b` :) ');
  await composer.press('Shift+Enter');
  await composer.type('@mara');
  await composer.press('ArrowDown');
  await composer.type('2) six');
  await composer.press('Shift+Enter');
  await composer.type('**seven**');
  await expect(composer.sent).toHaveCount(0);
  await composer.press('Enter');
  await expect(composer.sent).toHaveText(
    ['one', '- two\n- three', '> four\n> five', '```ts\na `b` :) \n@mara\n```', '2. six\n3. **seven**'].join(
      '\n\n',
    ),
    { useInnerText: true },
  );
});

test('a format waits for the next character, and ends with the text', async ({ composer, page }) => {
  const bold = page.getByRole('button', { name: 'Bold', exact: true }).first();
  await bold.hover();
  await expect(page.locator('mat-tooltip-component')).toHaveText('Bold');
  await bold.click();
  await expect(bold).toHaveAttribute('aria-pressed', 'true');
  await composer.type('a');
  await expect(page.locator('mat-tooltip-component')).toHaveCount(0);
  await composer.press('Backspace');
  await expect(bold).toHaveAttribute('aria-pressed', 'false');
  await composer.type('b');
  await composer.press('Enter');
  await expect(composer.sent).toHaveText('b');
});

test('a click beside the text leads into it', async ({ composer, page }) => {
  await composer.press('Tab');
  await expect(composer.text).not.toBeFocused();
  await page
    .locator('.editor-area')
    .first()
    .click({ position: { x: 4, y: 4 } });
  await expect(composer.text).toBeFocused();
});

test('a list takes the lines that are selected, and no others', async ({ composer, page }) => {
  await composer.type('a');
  for (const line of ['b', 'c', 'd']) {
    await composer.press('Shift+Enter');
    await composer.type(line);
  }
  await composer.press('ArrowUp', 'Shift+ArrowUp');
  await page.getByRole('button', { name: 'Numbered List' }).first().click();
  await expect(composer.text.locator('li')).toHaveText(['b', 'c']);
  await expect(composer.text.locator('> p')).toHaveText(['a', 'd']);
});

test('blanks are no message; a lone emoji is one', async ({ composer, page }) => {
  const send = page.getByRole('button', { name: 'Send', exact: true });
  await composer.type('  ');
  await composer.press('Shift+Enter', 'Enter');
  await expect(send).toBeDisabled();
  await expect(composer.sent).toHaveCount(0);
  await composer.type(' :tada');
  await expect(composer.offers.first()).toHaveText(/tada/);
  await composer.press('Enter');
  await send.click();
  await expect(composer.sent).toHaveText(/:tada:$/);
  await expect(composer.text).toBeFocused();
});

test('every channel keeps its draft', async ({ composer, page }) => {
  await composer.type('for *general*');
  await page.getByRole('button', { name: '#pricing' }).click();
  const pricing = page.getByRole('textbox', { name: 'Message #pricing' });
  await expect(pricing).toBeFocused();
  await expect(pricing).toHaveText('');
  await composer.type('for pricing');
  await page.getByRole('button', { name: '#general' }).click();
  await expect(composer.text.locator('em')).toHaveText('general');
  await composer.press('Control+z');
  await expect(composer.text).toHaveText('for general');
});

test('a message that is opened and saved stays as it was', async ({ composer, page }) => {
  await composer.type('**bold** and `code`');
  await composer.press('Shift+Enter', 'Shift+Enter', 'Shift+Enter');
  await composer.type('after two blank lines');
  await composer.press('Shift+Enter');
  await composer.type('- item');
  await composer.press('Enter');
  const before = await composer.sent.innerText();
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await expect(page.getByRole('textbox', { name: 'Edit message' })).toBeFocused();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(composer.sent).toHaveText(before, { useInnerText: true });
});

async function paste(page: Page, data: Record<string, string>, image?: string): Promise<void> {
  await page.evaluate(
    async ([contents, name]) => {
      // The browser tells the editor of a new selection only after the key that made it.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      const clipboardData = new DataTransfer();
      for (const [type, content] of Object.entries(contents)) {
        clipboardData.setData(type, content);
      }
      if (name) {
        clipboardData.items.add(new File(['x'], name, { type: 'image/png' }));
      }
      const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
      document.activeElement?.dispatchEvent(event);
    },
    [data, image] as const,
  );
}

test('what is pasted', async ({ composer, page }) => {
  await paste(page, { 'text/plain': 'a\nb\n\nc' });
  await expect(composer.text.locator('p')).toHaveCount(2);
  await composer.press('Shift+Enter');
  await paste(page, {
    'text/html':
      '<b>bold</b> <a href="javascript:alert(1)">bad</a> <a href="https://x.org/">good</a><img src="x">',
  });
  await composer.press('Shift+Enter');
  await composer.type('docs end');
  await composer.press('ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'Shift+Home');
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('docs ');
  await paste(page, { 'text/plain': 'www.example.com/a' });
  await paste(page, { 'text/plain': 'text beside the picture' }, 'picture.png');
  await expect(page.getByLabel('Images')).toHaveText('picture.png');
  await composer.press('Enter');
  await expect(composer.sent).toHaveText(
    'a\nb\n\nc\n**bold** bad [good](https://x.org/)\n[docs](https://www.example.com/a) end',
    { useInnerText: true },
  );
});

test('writing goes on behind a pasted table, which wins over its picture', async ({ composer, page }) => {
  const html = '<style>td { color: red }</style><table><tr><td>42</td></tr></table>';
  await paste(page, { 'text/plain': '42', 'text/html': html }, 'cells.png');
  await composer.type('people');
  await expect(composer.text.locator(':scope > *')).toHaveText(['42', 'people']);
  await expect(page.getByLabel('Images')).toHaveText('');
});

test('pasted code keeps every character, and the caret stays behind it', async ({ composer, page }) => {
  const code = 'a *b* __c__ ~~d~~ `e` **f**';
  await paste(page, { 'text/plain': code });
  await composer.type(' g');
  await expect(composer.text).toHaveText(`${code} g`);
  await expect(composer.text.locator('code, strong, em, s')).toHaveCount(0);
});

test('an address that is pasted over a mention and an emoji keeps them as text', async ({
  composer,
  page,
}) => {
  // As wide as Japanese keyboards write it.
  await composer.type('＠ben sat');
  await expect(composer.offers.first()).toHaveText(/Ben Sato/);
  await composer.press('Enter');
  await composer.type(' :tada');
  await expect(composer.offers.first()).toHaveText(/:tada:/);
  await composer.press('Enter', 'ControlOrMeta+a');
  await paste(page, { 'text/plain': 'https://x.org/' });
  await composer.press('Enter');
  await expect(composer.sent).toHaveText('[@Ben Sato 🎉](https://x.org/)');
});

test('a link is added, opens https, and is edited where it stands', async ({ composer, page }) => {
  await composer.type('see notes');
  await composer.press('Control+Shift+ArrowLeft');
  await page.getByRole('button', { name: 'Insert Link' }).first().click();
  const dialog = page.getByRole('dialog', { name: 'Add link' });
  const address = dialog.getByRole('textbox', { name: 'Link' });
  await expect(dialog.getByRole('textbox', { name: 'Text' })).toHaveValue('notes');
  await expect(address).toBeFocused();
  await address.fill('nowhere');
  await expect(dialog.getByRole('button', { name: 'Add link' })).toBeDisabled();
  await address.fill('example.com');
  await composer.press('Enter');
  const link = composer.text.getByRole('link', { name: 'notes' });
  await expect(link).toHaveAttribute('href', 'https://example.com');

  await link.click();
  await page.getByRole('dialog', { name: 'Edit link' }).getByRole('textbox', { name: 'Text' }).fill('');
  await composer.press('Enter');
  await expect(composer.text).toHaveText('see https://example.com');
  await expect(composer.text).toBeFocused();
});

test('a block of code takes a link or an emoji as text', async ({ composer, page }) => {
  await composer.type('``` see docs');
  await composer.press('Control+Shift+ArrowLeft');
  await paste(page, { 'text/plain': 'https://x.org' });
  await composer.type(' ');
  await page.getByRole('button', { name: 'Emoji', exact: true }).first().click();
  await page.getByRole('option', { name: 'Thumbs Up' }).first().click();
  await composer.press('Enter');
  await expect(composer.sent).toHaveText('```\nsee https://x.org 👍\n```', { useInnerText: true });
});

test('tools move into a menu one by one, and work from there', async ({ composer, page }) => {
  const toolbar = page.getByRole('toolbar').first();
  const shown = toolbar.getByRole('button');
  const all = await shown.count();
  await expect(toolbar.getByRole('button', { name: 'More options' })).toHaveCount(0);
  let width = 700;
  while ((await toolbar.getByRole('button', { name: 'More options' }).count()) === 0) {
    width -= 10;
    await page.setViewportSize({ width, height: 700 });
    await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
  }
  await expect(toolbar.getByRole('button', { name: 'Text Style' })).toHaveCount(0);
  expect(await shown.count()).toBeGreaterThan(all - 3);

  await page.setViewportSize({ width: 320, height: 700 });
  await composer.type('small ');
  await toolbar.getByRole('button', { name: 'More options' }).click();
  await page.getByRole('menuitem', { name: 'Quote' }).click();
  await expect(composer.text).toBeFocused();
  await composer.type('quote');
  await expect(composer.text.locator('blockquote')).toHaveText('small quote');
  await toolbar.getByRole('button', { name: 'More options' }).click();
  await page.getByRole('menuitem', { name: 'Text Style' }).click();
  await page.getByRole('menuitemradio', { name: 'Heading 3' }).click();
  await expect(composer.text.locator('h3')).toHaveText('small quote');
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(320);
});

test('the menu of text styles leaves the text free', async ({ composer, page }) => {
  await composer.type('Two');
  await composer.press('Shift+Enter');
  await composer.type('lines');
  await page.getByRole('button', { name: 'Text Style' }).first().click();
  const menu = await page.getByRole('menu', { name: 'Text Style' }).elementHandle();
  await menu?.waitForElementState('stable');
  const [styles, text] = [
    await menu?.boundingBox(),
    await page.locator('.input-container').first().boundingBox(),
  ];
  expect((styles?.y ?? 0) + (styles?.height ?? 0)).toBeCloseTo((text?.y ?? 0) - 8, 0);
});

test('the toolbar by keyboard: one stop, arrow keys, and back in the text', async ({ composer, page }) => {
  await composer.type('a');
  await composer.press('Tab', 'ArrowRight');
  await expect(page.getByRole('button', { name: 'Mention Someone' }).first()).toBeFocused();
  await composer.press('Enter');
  await expect(composer.text).toBeFocused();
  await expect(composer.offers).toHaveCount(10);
  await composer.press('Escape', 'Tab');
  await expect(page.getByRole('button', { name: 'Mention Someone' }).first()).toBeFocused();
  await composer.press('Tab');
  await expect(page.getByRole('button', { name: 'Send', exact: true })).toBeFocused();
});

test('an integration takes its command; a failed one leaves the text', async ({ composer }) => {
  await composer.type('/dep');
  await expect(composer.offers).toHaveText([/\/deploy/]);
  await composer.press('Enter');
  await composer.type('fail');
  await composer.press('Enter');
  await expect(composer.text).toHaveText('/deploy fail');
  await composer.press('Control+Backspace');
  await composer.type('staging');
  await composer.press('Enter');
  await expect(composer.text).toHaveText('');
  await expect(composer.sent).toHaveCount(0);
});

test('nothing is lost that is typed before the editor is there', async ({ page, parts, show }) => {
  await page.goto(parts.url);
  const load = await holdEditor(page, true);
  await page.getByRole('link', { name: 'Composer' }).click();
  const early = page.locator('textarea').first();
  await expect(early).toBeFocused();
  const writingArea = page.locator('.editor-area').first();
  const height = (await writingArea.boundingBox())?.height;
  await page.keyboard.press('ArrowUp');
  await expect(page.getByLabel('Keys')).toHaveText('ArrowUp');
  for (const message of ['Good morning', 'Anybody there?']) {
    await page.keyboard.type(message);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.type('early bird');
  load();
  const text = page.locator('[role=textbox][aria-label="Message #general"]');
  await expect(text).toBeFocused();
  await page.keyboard.type('s');
  await expect(page.locator('.source')).toHaveText(['Good morning', 'Anybody there?']);
  await expect(text).toHaveText('early birds');
  expect((await writingArea.boundingBox())?.height).toBe(height);
  // The next composer finds the editor, too.
  await show('composer');
  await expect(text).toBeFocused();
});

test('what is attached goes out with the text, or without one', async ({ composer, page }) => {
  await page.getByRole('button', { name: 'Stamps' }).click();
  const attached = page.getByRole('list', { name: 'Attached' }).getByRole('listitem');
  const attach = async (name: string) => {
    await page.getByRole('button', { name: 'Attach File' }).click();
    await page.getByRole('menuitem', { name }).click();
  };
  const send = page.getByRole('button', { name: 'Send', exact: true }).first();
  await expect(send).toBeDisabled();
  await attach('Fox stamp');
  await attach('Owl stamp');
  await expect(attached).toHaveText(['🦊', '🦉']);
  await attached.first().hover();
  await page.getByRole('button', { name: 'Remove Fox stamp' }).click();
  await expect(composer.text).toBeFocused();

  await page.getByRole('button', { name: 'Wet' }).click();
  await expect(send).toBeDisabled();
  await composer.text.focus();
  await composer.press('Enter');
  await page.getByRole('button', { name: 'Wet' }).click();
  await expect(send).toBeEnabled();
  await expect(composer.sent).toHaveCount(0);
  await composer.text.focus();
  await composer.press('Enter');
  await expect(composer.sent).toHaveText('🦉');
  await expect(attached).toHaveCount(0);
});

test('a reply is announced and can be cancelled', async ({ composer, page }) => {
  await page.getByRole('button', { name: 'Reply to Mara' }).click();
  await expect(page.getByText('Replying to Mara Okafor')).toBeVisible();
  await expect(composer.text).toBeFocused();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByText('Replying to')).toHaveCount(0);
});

test('no accessibility finding, with an open popup', async ({ composer, page }) => {
  await composer.type('**a** `b` @mar');
  await expect(composer.offers).toHaveCount(10);
  expect(await findingsInBothThemes(page)).toEqual([]);
});
