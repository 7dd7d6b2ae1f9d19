import { signInForTest } from '../../service/testing';
import { composer, pathTo, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';

test.slow();

test('letters act from the menu of a message, and the emoji panel opens from wherever it is needed', async ({
  openAs,
  service,
}) => {
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  await test.step('arrow up edits the newest own message, and letters act from the menu', async () => {
    await write(page, 'A slip of the pen');
    // The message is still on its way.
    await composer(page).press('ArrowUp');
    const editor = page.locator('.ProseMirror[aria-label="Edit message"]');
    await expect(editor).toBeFocused();
    await expect(editor).toHaveText('A slip of the pen');
    await editor.press('End');
    await editor.pressSequentially('cil');
    const answer = Promise.withResolvers<void>();
    await page.route('**/messages/*', async (route) => {
      await answer.promise;
      await route.continue();
    });
    await page.keyboard.press('Enter');
    await page.keyboard.type('half');
    await expect(composer(page)).toHaveText('half');
    await expect(row(page, 'A slip of the pencil')).toBeVisible();
    answer.resolve();
    await expect(row(page, 'A slip of the pencil (edited)')).toBeVisible();

    await composer(page).press('ArrowUp');
    await expect(editor).toHaveCount(0);
    await composer(page).press('Control+a');
    await composer(page).press('Backspace');

    await row(page, 'pencil').click({ button: 'right' });
    await expect(page.getByRole('menu')).toBeVisible();
    await page.keyboard.press('p');
    await expect(page.getByRole('menu')).toHaveCount(0);
    await expect(row(page, 'pencil')).toContainText('Pinned by');
  });

  await test.step('the emoji panel opens from the composer, the tool bar and beside reactions', async () => {
    const panel = page.getByRole('dialog', { name: 'Emoji' });
    const pick = async (name: string) => {
      await expect(panel.getByRole('combobox')).toBeFocused();
      await page.keyboard.type(name);
      await page.keyboard.press('Enter');
      await expect(panel).not.toBeInViewport();
    };
    await page.getByRole('toolbar', { name: 'Formatting' }).getByRole('button', { name: 'Emoji' }).click();
    await pick('rocket');
    await expect(composer(page).locator('.qv-quill-emoji')).toHaveCount(1);
    await composer(page).pressSequentially(' lift off');
    await composer(page).press('Enter');
    const message = row(page, 'lift off');
    // The list may still be moving, so this is tried several times.
    await expect(async () => {
      await message.hover();
      await message.getByRole('button', { name: 'Add Reaction' }).first().click({ timeout: 2000 });
    }).toPass();
    await pick('tada');
    await expect(message.locator('halvio-reaction')).toHaveCount(1);
    await message.hover();
    await message.locator('halvio-message-reactions .add').click();
    await pick('eyes');
    await expect(message.locator('halvio-reaction')).toHaveCount(2);
  });
});

test('the arrow keys walk through the messages and back', async ({ openAs, service }) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  await ann.send('PUT', 'adminapi/v1/person/settings', { arrowUpBehavior: 'Focus' });
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  await write(page, 'The first of two');
  await write(page, 'The second of two');
  await expect(row(page, 'The second of two')).toBeVisible();
  const editor = page.locator('halvio-message-editor .ProseMirror');
  for (const text of ['The second of two', 'The first of two']) {
    await page.keyboard.press('Control+ArrowUp');
    await expect(editor).toHaveText(text);
    await expect(editor).toBeFocused();
  }
  await page.keyboard.press('Escape');
  await expect(composer(page)).toBeFocused();

  const focused = page.locator('.message.focused');
  await composer(page).press('ArrowUp');
  // Its author shows only above the message before.
  await expect(focused).toHaveAccessibleName(/^Ann Keller .* The second of two/);
  await page.keyboard.press('ArrowUp');
  await expect(focused).toContainText('The first of two');
  await page.keyboard.press('x');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await expect(focused).toHaveCount(0);
  await expect(composer(page)).toBeFocused();
  await expect(composer(page)).toHaveText('');

  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('r');
  const panel = page.getByRole('dialog', { name: 'Emoji' });
  await expect(panel.getByRole('combobox')).toBeFocused();
  await page.keyboard.type('tada');
  await page.keyboard.press('Enter');
  await expect(row(page, 'The second of two').locator('halvio-reaction')).toHaveCount(1);
});
