import { expect, portOf, signInTo, test } from '../support/desktop-fixtures';
import { chatLink } from '../support/left-bar';

test('on macOS the system has the menus, the window buttons and a place for closed windows', async ({
  service,
  startApp,
}) => {
  test.slow();
  const app = await startApp(undefined, { platform: 'darwin' });
  const { page } = app;
  await signInTo(app, service);
  const heading = (name: string) => page.getByRole('heading', { name, exact: true });
  for (const name of ['engineering', 'design']) {
    await chatLink(page, name).click();
    await expect(heading(name)).toBeVisible();
  }
  await expect(page.getByRole('button', { name: 'Minimize' })).toBeHidden();
  await expect(page.getByRole('button', { name: 'Go Back' })).toBeEnabled();
  await app.order('pressShortcut', 'Command+[');
  await expect(heading('engineering')).toBeVisible();

  // The menu has the search only while that is switched on.
  const menuOf = async (label: string) =>
    (await app.desktop()).menu?.find((menu) => menu.label === label)?.submenu?.map((entry) => entry.label);
  expect((await menuOf('Edit'))?.at(-1)).toBe('Search');
  service.context.flags.set('enable-search', false);
  await expect.poll(async () => (await menuOf('Edit'))?.at(-1)).toBe('Select All');
  await app.order('chooseMenuEntry', 'File', 'Create Channel');
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.keyboard.press('Escape');

  // In a narrow window the history shows and hides together with the channel list, which opens when it is pointed at.
  await page.mouse.move(500, 300);
  await app.order('setBounds', 0, { width: 576 });
  await expect(page.getByRole('button', { name: 'Go Back' })).toBeHidden();
  await page.mouse.move(30, 200);
  await page.getByRole('button', { name: 'Go Forward' }).click();
  await expect(heading('design')).toBeVisible();

  await app.order('closeWindow', 0);
  expect((await app.desktop()).windows).toMatchObject([{ isVisible: false }]);
  expect((await app.desktop()).shortcuts).toEqual([]);
  await app.startAgain(portOf(service));
  await expect.poll(app.desktop).toMatchObject({ windows: [{ isVisible: true, isFocused: true }] });

  // A menu entry that opens something in the page also shows the closed window again.
  await app.order('closeWindow', 0);
  await app.order('chooseMenuEntry', 'File', 'Create Message');
  await expect.poll(app.desktop).toMatchObject({ windows: [{ isVisible: true, isFocused: true }] });
  await expect(page.getByRole('dialog')).toBeVisible();
  await app.order('chooseMenuEntry', 'Halvio', 'Quit');
  await expect.poll(app.hasEnded).toBe(true);
});
