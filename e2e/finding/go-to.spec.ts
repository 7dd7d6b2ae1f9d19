import { expect, test } from '../support/fixtures';
import { composer } from '../support/conversation-page';
import { accountButton } from '../support/signed-in';
import { startChannel } from '../support/start-channel';

test('leads to chats by the keyboard alone, the most urgent ones first', async ({ openAs, service }) => {
  const { id, name, ben, say } = await startChannel(service);
  const page = await openAs(undefined, `/${id}`);
  await composer(page).click();
  await page.keyboard.press('ControlOrMeta+Alt+g');
  const field = page.getByRole('combobox', { name: 'Go to' });
  const rows = page.getByRole('dialog').getByRole('option');
  await expect(field).toBeFocused();
  await expect(rows.first()).toContainText('Ben Sato');

  // The arrows wrap around, and a new message doesn't move the choice to another row.
  const last = await rows.last().innerText();
  await page.keyboard.press('ArrowUp');
  const selected = page.getByRole('dialog').getByRole('option', { selected: true });
  await expect(selected).toHaveText(last, { useInnerText: true });
  await page.keyboard.press('ArrowDown');
  await expect(selected).toContainText('Ben Sato');

  // Each change of the text selects the best match.
  await page.keyboard.press('ArrowDown');
  await field.fill('kitch');
  await expect(selected).toContainText('kitchen');
  await page.keyboard.press('Escape');
  await expect(field).toBeHidden();
  await expect(composer(page)).toBeFocused();

  await page.keyboard.press('ControlOrMeta+Alt+g');
  await field.fill('kitch');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('button', { name: 'kitchen' }).first()).toBeVisible();
  await expect(field).toBeHidden();

  // A key that follows at once is meant for the chat, and not for the button that had the focus before.
  await say(ben, 'Are you there?');
  await accountButton(page).focus();
  await accountButton(page).evaluate((button) =>
    button.addEventListener('focus', () =>
      queueMicrotask(() => button.matches(':focus') && (button as HTMLElement).click()),
    ),
  );
  await page.keyboard.press('ControlOrMeta+Alt+g');
  await field.fill(name);
  await page.keyboard.press('Tab');
  await expect(page).toHaveURL(new RegExp(id));
  await expect(composer(page)).toBeFocused();
  await expect(page.getByRole('menu')).toBeHidden();
});

test('leads the keyboard into the to-dos, and they lead it back', async ({ openAs }) => {
  const page = await openAs();
  // The second time the panel is open already.
  for (let time = 0; time < 2; time++) {
    await composer(page).click();
    await page.keyboard.press('ControlOrMeta+Alt+g');
    await page.getByRole('combobox', { name: 'Go to' }).fill('tasks');
    await page.keyboard.press('Enter');
    await expect(page.getByRole('heading', { name: 'To Dos', exact: true })).toBeFocused();
  }
  await page.keyboard.press('Escape');
  await expect(composer(page)).toBeFocused();
});

test('opens nothing by the Enter that ends a composed word', async ({ openAs }) => {
  const page = await openAs();
  await page.locator('halvio-message').first().waitFor();
  const address = page.url();
  await page.keyboard.press('ControlOrMeta+Alt+g');
  const field = page.getByRole('combobox', { name: 'Go to' });
  await field.fill('design');
  await field.dispatchEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true });
  await expect(field).toBeVisible();
  expect(page.url()).toBe(address);
  await field.press('Enter');
  await expect(page).not.toHaveURL(address);
});
