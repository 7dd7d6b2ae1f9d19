import { Page } from '@playwright/test';

import type { InternalChat } from '@common/protocol/chat-records';

import { signInForTest } from '../../service/testing';
import { expect, test } from '../support/fixtures';
import { waitForScriptOf } from '../support/first-screen';
import { leftBar } from '../support/left-bar';
import { composer, pathTo } from '../support/conversation-page';
import { accountButton } from '../support/signed-in';
import { seeToast } from '../support/toast';

// On a busy machine both the tests and the first loading of the chats take a while.
test.slow();

const ben = 'ben@northwind.example';

/** Chooses an entry of the menu that creates something. */
async function choose(page: Page, name: string) {
  await page.getByRole('button', { name: 'Spaces and more' }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
  return page.getByRole('dialog');
}

test('a private channel opens at once, and nobody else can see it', async ({ openAs, service }) => {
  const page = await openAs();
  const dialog = await choose(page, 'Channel');
  const create = dialog.getByRole('button', { name: 'Create Channel' });
  const name = dialog.getByLabel('Name & icon');
  await expect(name).toBeFocused();
  await name.fill(' ');
  await name.blur();
  await expect(dialog.getByText('Name is required.')).toBeVisible();
  await expect(create).toBeDisabled();

  await name.fill('secret plans');
  await dialog.getByRole('button', { name: 'Icon color: Default' }).click();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(dialog.getByRole('button', { name: 'Icon color: Light Green' })).toBeFocused();
  await dialog.getByLabel('Private Channel').check();

  // After a failure the dialog keeps what was filled in.
  const channels = /\/spaces\/[^/]+\/channels$/;
  await page.route(channels, (route) => route.abort());
  await create.click();
  await seeToast(page, 'There was an error creating the channel.');
  await expect(name).toHaveValue('secret plans');
  await page.unroute(channels);
  const typed = Promise.withResolvers<void>();
  await page.route(channels, async (route) => {
    await typed.promise;
    await route.continue();
  });
  await name.press('Enter');
  await page.keyboard.type(' and more');
  typed.resolve();
  await expect(dialog).toBeHidden();
  await expect(composer(page)).toBeFocused();
  await expect(page.getByRole('heading', { name: 'secret plans', level: 1 })).toBeVisible();

  const find = async (email: string) => {
    const caller = await signInForTest(service, email);
    const chats = await caller.get<InternalChat[]>('api/v1/orgs/[org]/user/internalchats');
    return chats.find((chat) => chat.name === 'secret plans');
  };
  expect(await find('ann@northwind.example')).toMatchObject({ type: 'Private' });
  expect(await find(ben)).toBeUndefined();
});

test('a conversation starts with one to eight people', async ({ openAs }) => {
  const page = await openAs();
  const dialog = await choose(page, 'Message');
  const create = dialog.getByRole('button', { name: 'Start Direct Message' });
  const field = dialog.getByRole('combobox', { name: 'Search for members' });
  await expect(field).toBeFocused();
  await expect(create).toBeDisabled();

  const people = ['mara', 'lars', 'ines', 'tomasz', 'priya', 'jonah', 'lea', 'mateo', 'noor'];
  for (const name of people) {
    await page.keyboard.type(`${name}@`);
    await expect(page.getByRole('option')).toHaveCount(1);
    await page.keyboard.press('Enter');
    await expect(page.getByRole('option')).toHaveCount(0);
    // A name without a match stays in the field instead of being dropped silently.
    await page.keyboard.type('zz');
    await page.keyboard.press('Enter');
    await page.keyboard.press('Backspace');
    await page.keyboard.press('Backspace');
  }
  await expect(dialog.getByText('Please select between 1 and 8 users')).toBeVisible();
  await expect(create).toBeDisabled();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Backspace');
  await expect(create).toBeEnabled();
  await page.keyboard.press('Enter');
  await expect(dialog).toBeHidden();
  await expect(
    page.getByRole('heading', { name: /Mara Okafor, Lars Winther.*Mateo Quispe/, level: 1 }),
  ).toBeVisible();
});

test('a conversation that was given up takes nobody away when it begins after all', async ({
  openAs,
  service,
}) => {
  const page = await openAs(undefined, pathTo(service, 'engineering'));
  await composer(page).click();
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  await page.route('**/internalchats', async (route) => {
    if (route.request().method() === 'POST') {
      await released;
    }
    await route.continue();
  });
  const dialog = await choose(page, 'Message');
  await expect(dialog.getByRole('combobox', { name: 'Search for members' })).toBeFocused();
  await page.keyboard.type('noor@');
  await expect(page.getByRole('option')).toHaveCount(1);
  await page.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Start Direct Message' }).click();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await expect(dialog).toHaveCount(0);
  await composer(page).pressSequentially('47');
  const begun = page.waitForResponse(
    (response) => response.request().method() === 'POST' && response.url().endsWith('/internalchats'),
  );
  release();
  await begun;
  await page.keyboard.type('11');
  await expect(composer(page)).toHaveText('4711');
  await expect(page).toHaveURL(service.url + pathTo(service, 'engineering'));
});

test('a conversation can be started while the lists load, and no chat takes the keys', async ({ openAs }) => {
  const page = await openAs(ben, '/not-allowed');
  const lists = Promise.withResolvers<void>();
  await page.route(/\/internalchats\/sections$/, async (route) => {
    await lists.promise;
    await route.continue();
  });
  await page.goto(new URL('/', page.url()).href);
  await expect(page.getByText('Loading Channels')).toBeVisible();
  await expect(page.getByRole('main')).toHaveText(/Loading messages/);
  const dialog = page.getByRole('dialog');
  const field = dialog.getByRole('combobox', { name: 'Search for members' });
  await page.keyboard.press('Control+Alt+n');
  await expect(field).toBeFocused();

  lists.resolve();
  await expect(page.locator('.ProseMirror[aria-label^="Message "]')).toBeAttached();
  await expect(field).toBeFocused();
  await page.keyboard.type('mara@');
  await expect(page.getByRole('option')).toHaveCount(1);
  await page.keyboard.press('Enter');
  await expect(dialog.getByRole('button', { name: 'Start Direct Message' })).toBeEnabled();
});

test('sections and public channels', async ({ openAs }) => {
  const page = await openAs(ben);
  await test.step('joining shows what the service says, also when it refuses', async () => {
    const channels = /\/internalchats\?.*Public/;
    await page.route(channels, (route) => route.fulfill({ status: 403 }));
    const dialog = await choose(page, 'Browse');
    await expect(dialog.getByText("The channels couldn't be loaded.")).toBeVisible();
    await page.unroute(channels);
    await dialog.getByRole('button', { name: 'Try again' }).click();
    await expect(dialog.getByRole('searchbox')).toBeFocused();
    await dialog.getByRole('searchbox').fill('WHAT WE MAKE');
    const row = dialog.getByRole('listitem');
    await expect(row).toHaveCount(1);
    await expect(row).toContainText('research');

    const membership = /channels\/[^/]+\/user\/membership/;
    await page.route(membership, (route) => route.abort());
    await row.getByRole('button', { name: 'Join research' }).click();
    await seeToast(page, 'There was an error joining the channel.');
    await expect(row.getByRole('button', { name: 'Join research' })).toBeVisible();

    await page.unroute(membership);
    await row.getByRole('button', { name: 'Join research' }).click();
    const leave = row.getByRole('button', { name: /^Joined/ });
    await leave.click();
    await page
      .getByRole('dialog', { name: 'Leave research' })
      .getByRole('button', { name: 'Cancel' })
      .click();
    await expect(leave).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(dialog).toHaveCount(0);
  });

  await test.step('sections have names of their own', async () => {
    await waitForScriptOf(page, 'halvio-name-section-dialog');
    const dialog = await choose(page, 'Section');
    // Not even the first letter comes too early.
    await page.keyboard.type('Launch ');
    const name = dialog.getByLabel('Section name');
    await expect(name).toHaveValue('Launch ');
    await name.blur();
    await expect(dialog.getByText('There seems to be an error with this field.')).toBeVisible();
    await name.fill('launch');
    await name.press('Enter');
    await expect(dialog).toBeHidden();
    await expect(leftBar(page).getByText('launch', { exact: true })).toBeVisible();
  });
});

test('snoozing and a status taken again show at once, also for others', async ({ openAs }) => {
  const page = await openAs(ben);
  const bell = page.getByRole('button', { name: 'Notifications' });
  await bell.click();
  await page.getByRole('menuitem', { name: '20 mins' }).click();
  await bell.click();
  await expect(page.getByText(/^Until \d/)).toBeVisible();
  await page.getByRole('menuitem', { name: 'Turn off snooze' }).click();
  await bell.click();
  await expect(page.getByRole('menuitem', { name: '20 mins' })).toBeVisible();
  await page.keyboard.press('Escape');

  await accountButton(page).click();
  const other = page.getByRole('menuitem', { name: 'Working from home' });
  await other.hover();
  await other.getByRole('button', { name: 'Hide' }).click();
  await expect(other).toBeHidden();
  await page.getByRole('menuitem', { name: 'Lunch' }).click();
  const colleague = await openAs();
  await colleague
    .getByRole('navigation', { name: 'Spaces' })
    .getByRole('button', { name: /^Messages/ })
    .click();
  const row = leftBar(colleague).getByRole('link', { name: /^(Online|Offline) Ben Sato/ });
  await expect(row).toContainText('Lunch');

  await accountButton(page).click();
  await page.getByRole('menuitem', { name: 'Clear status' }).click();
  await expect(row).not.toContainText('Lunch');
});

test('the tile of another org leads there', async ({ openAs }) => {
  const page = await openAs();
  const tile = (name: string) => page.getByRole('button', { name: `Switch to ${name}` });
  await expect(tile('Lantern Studio')).toHaveAccessibleName(/new mentions: \d/);
  await tile('Lantern Studio').click();
  await expect(leftBar(page)).toContainText('Lantern Studio');
  await expect(tile('Northwind Labs')).toBeVisible();
  await expect(tile('Lantern Studio')).toBeHidden();
});

test('dialogs that fail at first', async ({ openAs }) => {
  const page = await openAs();
  await test.step('dialogs and pages whose code does not arrive open at the next try', async () => {
    // The editor is the last part that loads by itself.
    await expect(composer(page)).toBeVisible();
    const code = /\.js\b/;
    await page.route(code, (route) => route.abort());
    const failure = "This couldn't be opened.";
    const requests = page.getByRole('button', { name: 'Requests' });
    await requests.click();
    await seeToast(page, failure);
    await expect(page.getByText(failure)).toBeHidden();
    const activity = leftBar(page).getByRole('link', { name: 'Activity' });
    await activity.click();
    await seeToast(page, failure);
    await page.unroute(code);
    // On its way to the page, the link leads back.
    await expect(activity).toHaveAttribute('href', '/activity');
    await activity.click();
    await expect(page).toHaveTitle('Activity');
    await page.goBack();
    await requests.click();
    const dialog = page.getByRole('dialog');
    await expect(dialog).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(dialog).toHaveCount(0);
  });

  await test.step('a space takes a picture for its icon, and another after one that is none', async () => {
    const dialog = await choose(page, 'New Space');
    await dialog.getByRole('button', { name: 'Create Space' }).click();
    await expect(dialog.getByText('Name is required.')).toBeVisible();
    await dialog.getByLabel('Space Name').fill('Garden');
    // What lies below the message moves up when it goes.
    await expect(dialog.getByText('Name is required.')).toBeHidden();

    await dialog.getByRole('tab', { name: 'Upload' }).click();
    const choosePicture = async (button: string, content: string) => {
      const chooser = page.waitForEvent('filechooser');
      await dialog.getByRole('button', { name: button, exact: true }).click();
      await (
        await chooser
      ).setFiles({ name: 'icon.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(content) });
    };
    await choosePicture('Upload', 'no picture');
    await expect(dialog.getByRole('alert')).toContainText("can't be read");
    await choosePicture(
      'Upload',
      '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20" fill="red"/></svg>',
    );
    await expect(dialog.getByRole('img', { name: 'Space icon' })).toHaveJSProperty('naturalWidth', 160);

    const sent = page.waitForRequest(
      (request) => request.method() === 'POST' && /\/spaces$/.test(request.url()),
    );
    await dialog.getByLabel('Space Name').press('Enter');
    const body = (await sent).postDataJSON() as object;
    expect(Object.keys(body)).toContain('iconImageData');
    expect(Object.keys(body)).not.toContain('iconColor');
    await expect(dialog).toBeHidden();
    await expect(leftBar(page).getByRole('heading', { name: 'Garden' })).toBeVisible();
  });
});
