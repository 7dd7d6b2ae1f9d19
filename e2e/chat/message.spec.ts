import { Page } from '@playwright/test';

import { RunningService } from '../../service/service';
import { expect, test } from '../support/fixtures';
import { signIn } from '../support/signed-in';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';

const ANN = 'ann@northwind.example';
const BEN = 'ben@northwind.example';

async function open(page: Page, gallery: RunningService, channel: string, email = ANN) {
  await signIn(page, gallery, email);
  await page.goto(`${gallery.url}/shell/messages?channel=${channel}`);
  // On a busy machine the first page takes a while.
  await expect(page.locator('halvio-message').first()).toBeVisible();
  return (text: string) => page.locator('halvio-message', { hasText: text });
}

test.slow();

test('what a message shows', async ({ page, gallery }) => {
  const { name, ann, ben, say, newest } = await startChannel(gallery);
  await say(ben, 'Look: <img src=x onerror="document.title=1"> **bold**\n- [site](https://example.com)');
  await say(ann, `Hello <@${ben.userId}|Benny> and <@here|here>`);
  await say(ann, 'Who has the **key**?\n\nThe small one.');
  await say(ben, 'Me', { replyToMessageId: (await newest())?.id });
  await say(ben, 'Two\nlines\n\nand one');
  await say(ben, '- A point\n\n    of two paragraphs');
  const message = await open(page, gallery, name);
  await test.step('what people write is text, whatever it looks like', async () => {
    const row = message('Look:');
    await expect(row).toContainText('<img src=x onerror="document.title=1">');
    await expect(row.locator('.message-block img')).toHaveCount(0);
    await expect(row.locator('strong')).toHaveText('bold');
    await expect(row.getByRole('listitem').getByRole('link')).toHaveAttribute('href', 'https://example.com');
  });

  await test.step('a mention opens the card of whom it names, by pointer and by key', async () => {
    const card = page.locator('halvio-user-details-flyout');
    const mention = message('Hello').locator('.mention', { hasText: '@Ben Sato' });
    await mention.click();
    await expect(card).toContainText('Ben Sato');
    await page.keyboard.press('Escape');
    await expect(card).toHaveCount(0);
    await page.mouse.move(0, 0);
    await mention.evaluate((element) => element.blur());
    await mention.focus();
    await expect(card).toBeVisible();
    await page.keyboard.press('Enter');
    await expect(page.getByRole('dialog', { name: '@Ben Sato' })).toBeFocused();
    await page.keyboard.press('Tab');
    await expect(card.getByRole('button').first()).toBeFocused();
    await page.keyboard.press('Escape');
    await expect(card).toHaveCount(0);
    await expect(mention).toBeFocused();
  });

  await test.step('a blank line is as high as any other', async () => {
    const textOf = (start: string) => message(start).locator('.halvio-message-text');
    await expect(textOf('and one')).toHaveCSS('height', '80px');
    await expect(textOf('A point')).toHaveCSS('height', '60px');
  });

  await test.step('an answer shows what it answers', async () => {
    const preview = message('Me').getByRole('button', { name: /Who has the key/ });
    await preview.hover();
    await expect(page.locator('.reply-hover-card').getByText('The small one.')).toBeVisible();
  });
});

test('an edit that is refused keeps its text, and everybody sees it once it is saved', async ({
  page,
  takePage,
  gallery,
}) => {
  const { name, ann, say } = await startChannel(gallery);
  await say(ann, 'Lunch at noon');
  const message = await open(page, gallery, name);
  const bensPage = await takePage();
  const bensMessage = await open(bensPage, gallery, name, BEN);
  await expect(bensMessage('Lunch')).toBeVisible();

  const edit = async () => {
    await message('Lunch').hover();
    await page.getByRole('toolbar').getByRole('button', { name: 'Edit' }).click();
  };
  await edit();
  const editor = page.locator('halvio-message-editor [role=textbox]');
  await editor.press('End');
  await editor.pressSequentially(', sharp');
  await page.route('**/messages/*', (route) => route.fulfill({ status: 400 }));
  await page.getByRole('button', { name: 'Save' }).click();
  await seeToast(page, 'There was an error editing your message. Please try again.');
  await expect(editor).toHaveCount(0);
  await edit();
  await expect(editor).toHaveText('Lunch at noon, sharp');

  await page.unroute('**/messages/*');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(message('Lunch at noon, sharp (edited)')).toBeVisible();
  await expect(bensMessage('Lunch at noon, sharp (edited)')).toBeVisible();

  await bensMessage('Lunch').click({ button: 'right' });
  await expect(bensPage.getByRole('menuitem', { name: 'Reply' })).toBeVisible();
  await expect(bensPage.getByRole('menuitem', { name: 'Edit' })).toHaveCount(0);
});

test('an edit that changes nothing gives back what was stored, whoever wrote it', async ({
  page,
  gallery,
}) => {
  const { name, ann, say, newest } = await startChannel(gallery);
  const text = '* one\n* __two__, see x.org and https://x.org/a_b\n\n\n\n2 * 3 * 4';
  await say(ann, text);
  const message = await open(page, gallery, name);
  for (const save of ['Enter', 'Save']) {
    await message('one').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    const editor = page.locator('halvio-message-editor [role=textbox]');
    await expect(editor).toContainText('2 * 3 * 4');
    await expect(editor).toBeFocused();
    const saved = page.waitForResponse((response) => response.request().method() === 'PUT');
    await (save === 'Enter' ? editor.press(save) : page.getByRole('button', { name: save }).click());
    await saved;
    expect((await newest())?.body[0]).toMatchObject({ text });
    await expect(editor).toHaveCount(0);
  }
});

test('a message is deleted by hand, or by an edit that leaves nothing', async ({ page, gallery }) => {
  const { name, ann, say } = await startChannel(gallery);
  for (const text of ['Wrong channel', 'Right channel', 'Never mind']) {
    await say(ann, text);
  }
  const message = await open(page, gallery, name);
  await test.step('deleting shows the message first, and stays open when it fails', async () => {
    await message('Wrong channel').hover();
    await page.getByRole('toolbar').getByRole('button', { name: 'Delete' }).click();
    const dialog = page.getByRole('dialog', { name: 'Delete Message' });
    await expect(dialog).toContainText('Wrong channel');
    await page.route('**/messages/*', (route) => route.fulfill({ status: 400 }));
    await dialog.getByRole('button', { name: 'Delete' }).click();
    await seeToast(page, 'There was an error deleting your message. Please try again.');
    await page.unroute('**/messages/*');
    await dialog.getByRole('button', { name: 'Delete' }).click();
    await expect(dialog).toHaveCount(0);
    await expect(page.locator('halvio-message')).toHaveText([/Right channel/, /Never mind/]);
  });

  await test.step('an edit that leaves nothing asks whether to delete', async () => {
    await message('Never mind').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    const editor = page.locator('halvio-message-editor [role=textbox]');
    await editor.fill('');
    await editor.press('Enter');
    await page
      .getByRole('dialog', { name: 'Delete Message' })
      .getByRole('button', { name: 'Delete' })
      .click();
    await expect(page.locator('halvio-message')).toHaveText([/Right channel/]);
  });
});

test('the menu copies the text, and the link that it was opened on', async ({ page, gallery }) => {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const copied = () => page.evaluate(() => navigator.clipboard.readText());
  const { name, ben, say } = await startChannel(gallery);
  await say(ben, 'See **this**:\n\n[the plan](https://example.com/plan)');
  const message = await open(page, gallery, name);
  await message('See').getByText('this').click({ button: 'right' });
  await expect(page.getByRole('menuitem', { name: 'Copy Link' })).toHaveCount(0);
  await page.getByRole('menuitem', { name: 'Copy Text' }).click();
  await expect.poll(copied).toBe('See this:\n\nthe plan');
  await message('See').getByRole('link', { name: 'the plan' }).click({ button: 'right' });
  await page.keyboard.press('End');
  await expect(page.getByRole('menuitem', { name: 'Copy Link' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect.poll(copied).toBe('https://example.com/plan');
});

test('the same reaction of two people is one chip', async ({ page, takePage, gallery }) => {
  const { name, ann, say } = await startChannel(gallery);
  await say(ann, 'Done!');
  const message = await open(page, gallery, name);
  const bensPage = await takePage();
  const bensMessage = await open(bensPage, gallery, name, BEN);
  for (const [shown, row] of [
    [page, message('Done!')],
    [bensPage, bensMessage('Done!')],
  ] as const) {
    await row.click({ button: 'right' });
    // Up and Down pass the row of emoji, Right goes through it.
    await expect(shown.getByRole('group', { name: 'Quick reactions' })).toBeFocused();
    await shown.keyboard.press('ArrowRight');
    await shown.keyboard.press('Enter');
    await expect(shown.getByRole('menu')).toHaveCount(0);
  }
  const chip = message('Done!').locator('halvio-reaction');
  await expect(chip).toHaveText(/2$/);
  await chip.hover();
  await expect(page.locator('.reaction-hover-menu')).toContainText('Ann, Ben reacted with :+1:');
  await chip.click();
  await expect(chip).toHaveText(/1$/);
  await expect(bensMessage('Done!').locator('halvio-reaction')).toHaveText(/1$/);

  // The tool bar stays while the panel at the window's edge is open for its message.
  const tools = page.getByRole('toolbar', { name: 'Message actions' });
  await message('Done!').hover();
  await tools.getByRole('button', { name: 'Add Reaction' }).click();
  const panel = page.getByRole('dialog', { name: 'Emoji' });
  const fire = panel.getByRole('option', { name: 'Fire', exact: true }).first();
  await fire.hover();
  await expect(tools).toBeVisible();
  await fire.click();
  await expect(panel).toBeHidden();
  await expect(tools).toHaveCount(0);
  await expect(bensMessage('Done!').locator('halvio-reaction')).toHaveText([/1$/, /1$/]);
});

test('animated emoji of the org come to rest for people who want less motion', async ({ page, gallery }) => {
  const gif = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  await page.route('**/emojis/custom/images*', (route) =>
    route.fulfill({ json: [{ id: 'e1', name: 'party', imageData: gif }], headers: { 'X-Total-Count': '1' } }),
  );
  const { name, ben, say } = await startChannel(gallery);
  await say(ben, 'Yes :party:');
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const message = await open(page, gallery, name);
  const moving = message('Yes').locator('.qv-ql-emoji-custom-party');
  const resting = message('Yes').locator('canvas');
  await expect(resting).toBeVisible();
  await expect(moving).toBeHidden();
  // Its name can still be copied.
  await expect(message('Yes').locator('.message-block-inner')).toHaveText('Yes :party:', {
    useInnerText: true,
  });
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await expect(resting).toHaveCount(0);
  await expect(moving).toBeVisible();
});
