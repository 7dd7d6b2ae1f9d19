import { Page, Route } from '@playwright/test';

import { insertUser } from '../../service/seed/seed-users';
import { RunningService } from '../../service/service';
import { signInForTest } from '../../service/testing';
import { expect, test } from '../support/fixtures';
import { signIn } from '../support/signed-in';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';

const ben = 'ben@northwind.example';

async function openDirectory(page: Page, gallery: RunningService, email?: string) {
  await signIn(page, gallery, email);
  await page.goto(`${gallery.url}/shell/directory`);
  return {
    openGroup: (name: RegExp) =>
      page.getByRole('navigation', { name: 'Groups' }).getByRole('button', { name }).click(),
    author: (name: RegExp) => page.getByRole('region', { name: 'Members' }).getByRole('button', { name }),
    card: page.getByRole('dialog'),
  };
}

const authorsOf = (page: Page, name?: string) =>
  page.locator('halvio-message-content .author', { hasText: name });
const cardOn = (page: Page) => page.locator('halvio-user-details-flyout');

/** Keeps the answers to some requests back until `release`. */
async function holdBack(page: Page, url: RegExp) {
  const released = Promise.withResolvers<void>();
  const held = new Set<Promise<void>>();
  await page.route(url, async (route: Route) => {
    const answer = await route.fetch();
    const sent = released.promise.then(() => route.fulfill({ response: answer }).catch(() => undefined));
    held.add(sent);
    await sent;
  });
  return {
    held,
    release: async () => {
      released.resolve();
      await Promise.all(held);
      await page.unroute(url);
    },
  };
}

test('a channel with thirty authors costs one search for people, and keeps no room for their ids', async ({
  openAs,
  service,
}) => {
  const { orgId } = await signInForTest(service, ben);
  const emails = Array.from({ length: 30 }, (_, index) => `author-${index + 1}@northwind.example`);
  const userIds = emails.map((email, index) =>
    insertUser(service.context, {
      orgId,
      person: { firstName: 'Author', lastName: `${index + 1}.`, email },
      avatarColor: (index % 8) + 1,
      passwordHash: '',
    }),
  );
  const { name, ann, say } = await startChannel(service, userIds);
  for (const email of emails) {
    await say(await signInForTest(service, email), 'Hello');
  }
  await say(ann, userIds.map((id) => `<@${id}>`).join(' '));

  const page = await openAs();
  await expect(authorsOf(page).first()).toBeVisible();
  const searches: string[][] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('/users/search')) {
      searches.push((request.postDataJSON() as { userIds: string[] }).userIds);
    }
  });
  await page.getByRole('navigation', { name: 'Spaces' }).getByRole('button', { name }).click();
  await page.getByRole('link', { name }).click();
  await expect(authorsOf(page, 'Author 30.')).toBeVisible();
  // The first page may still be looking for its own people.
  const authors = searches.map((ids) => ids.filter((id) => userIds.includes(id)).length);
  expect(authors.filter(Boolean)).toEqual([30]);

  const mentions = page.locator('halvio-message', { hasText: '@Author 30.' });
  await expect(mentions).toBeVisible();
  const room = await mentions.evaluate((row) => {
    const text = row.querySelector('.halvio-message-text') as Element;
    return row.getBoundingClientRect().bottom - text.getBoundingClientRect().bottom;
  });
  expect(room).toBeLessThan(50);
});

test('the card of an author', async ({ openAs, service }) => {
  const ines = await signInForTest(service, 'ines@northwind.example');
  const { id, ann, ben, say } = await startChannel(service, [ines.userId]);
  await say(ben, 'Hello');
  await say(ann, 'Hello');
  await say(ines, 'Good morning');
  const page = await openAs(undefined, `/${id}`);
  await test.step('a dot goes out when its person closes the client', async () => {
    await authorsOf(page, 'Ben Sato').click();
    const dot = cardOn(page).locator('.status-icon.online');
    await expect(cardOn(page)).toContainText('Ben Sato');
    await expect(dot).toHaveCount(0);
    const client = await ben.listen();
    await expect(dot).toBeVisible();
    client.close();
    await expect(dot).toHaveCount(0);
    await page.keyboard.press('Escape');
  });

  await test.step('the card of an author says who they are and leads to a conversation, except with oneself', async () => {
    const message = cardOn(page).getByRole('button', { name: 'Message' });
    await authorsOf(page, 'Ann Keller').click();
    await expect(cardOn(page)).toContainText('Org Owner');
    await expect(message).toHaveCount(0);
    await page.keyboard.press('Escape');

    await authorsOf(page, 'Inés Duarte').click();
    await expect(cardOn(page)).toContainText(/Inés Duarte\s*Design\s*Porto\s*\d+:\d\d [AP]M local time/);
    await message.click();
    await expect(page.getByRole('heading', { name: 'Inés Duarte', level: 1 })).toBeVisible();
    await expect(cardOn(page)).toHaveCount(0);
  });
});

test('messages follow the names of their authors, until these are gone', async ({ openAs, service }) => {
  const mara = await signInForTest(service, 'mara@northwind.example');
  const { id, ann, say } = await startChannel(service, [mara.userId]);
  await ann.send('PUT', 'adminapi/v1/person/settings', { nameDisplayPreference: 'Nickname' });
  await say(mara, 'Hello');
  const page = await openAs(undefined, `/${id}`);
  await expect(authorsOf(page)).toHaveText('Mara Okafor');
  await mara.send('PATCH', 'adminapi/v1/orgs/[org]/users/[user]', { nickname: 'Mari' });
  await expect(authorsOf(page)).toHaveText('Mari');
  await authorsOf(page).click();
  await expect(cardOn(page)).toContainText('Mara Okafor (Mari)');

  await ann.send('DELETE', `adminapi/v1/orgs/[org]/users/${mara.userId}`);
  await expect(authorsOf(page)).toHaveText('Deleted User');
  await expect(cardOn(page)).toHaveText('Deleted User');
  await page.reload();
  await expect(authorsOf(page)).toHaveText('Deleted User');
});

test('another org shows only its own people and groups, however late the former answers come', async ({
  page,
  gallery,
}) => {
  const { openGroup, author } = await openDirectory(page, gallery);
  await openGroup(/Engineering/);
  await expect(author(/Ben Sato/)).toBeVisible();
  const { orgId } = await signInForTest(gallery, ben);
  const slow = await holdBack(page, new RegExp(`orgs/${orgId}/(users|userGroups|integrations|views)`));
  await openGroup(/Teammates/);
  await expect.poll(() => slow.held.size).toBeGreaterThan(0);

  await page.getByRole('button', { name: 'Switch to Lantern Studio' }).click();
  await expect(page.getByRole('heading', { name: 'Lantern Studio' })).toBeVisible();
  await openGroup(/Designers/);
  await expect(author(/Kaya Moreau/)).toBeVisible();
  await slow.release();
  await openGroup(/Teammates/);
  await expect(author(/Hana Novák/)).toBeVisible();
  await expect(page.getByRole('region', { name: 'Members' }).getByRole('button')).toHaveCount(4);
  await expect(page.getByRole('navigation', { name: 'Groups' })).not.toContainText('Engineering');
});

test('nothing of a conversation follows into another org', async ({ openAs, service }) => {
  const { id, ben, say } = await startChannel(service);
  for (let number = 1; number <= 60; number++) {
    await say(ben, `Message ${number}`);
  }
  const page = await openAs(undefined, `/${id}`);
  const errors: Error[] = [];
  page.on('pageerror', (error) => errors.push(error));
  await expect(page.getByText('Message 60')).toBeVisible();
  const slow = await holdBack(page, new RegExp(`orgs/${ben.orgId}/`));
  await page.getByText('Message 60').hover();
  await expect(async () => {
    await page.mouse.wheel(0, -2000);
    expect(slow.held.size).toBeGreaterThan(0);
  }).toPass();

  await page.getByRole('button', { name: 'Switch to Lantern Studio' }).click();
  const frontDesk = page.getByRole('heading', { name: 'front-desk', level: 1 });
  await expect(frontDesk).toBeVisible();
  await slow.release();
  await page.getByRole('link', { name: 'storyboards' }).click();
  await expect(frontDesk).toBeHidden();
  await expect(page.getByText('Ben Sato')).toHaveCount(0);
  expect(errors).toEqual([]);
});

test('whoever turns back from an org that cannot be entered is where they were', async ({
  page,
  gallery,
}) => {
  const { openGroup, author } = await openDirectory(page, gallery);
  await page.route(/sessions\/exchange/, (route) => route.fulfill({ status: 400, body: '{}' }));
  await page.getByRole('button', { name: 'Switch to Lantern Studio' }).click();
  await expect(page.getByText("You haven't logged into Lantern Studio on this device yet.")).toBeVisible();
  await page.goBack();
  await openGroup(/Engineering/);
  await expect(author(/Mara Okafor/)).toBeVisible();
});

test('a setting changed before the others have arrived leaves them as they were', async ({
  page,
  gallery,
}) => {
  const lars = 'lars@northwind.example';
  const caller = await signInForTest(gallery, lars);
  await caller.send('PUT', 'adminapi/v1/person/settings', {
    nameDisplayPreference: 'Nickname',
    // Else the service learns the browser's zone, and then tells all settings over the socket.
    autoDetectTimezone: false,
  });
  const slow = await holdBack(page, /person\/settings/);
  await openDirectory(page, gallery, lars);
  await page.getByLabel('Reduced motion').check();
  await expect(page.getByLabel('Nicknames')).not.toBeChecked();
  await slow.release();
  await seeToast(page, 'Settings saved');
  await page.reload();
  await expect(page.getByLabel('Nicknames')).toBeChecked();
  await expect(page.getByLabel('Reduced motion')).toBeChecked();
});

test('an audience is made of spaces, channels, groups and people, except oneself', async ({
  page,
  gallery,
}) => {
  await signIn(page, gallery);
  await page.goto(`${gallery.url}/shell/audience`);
  const picker = page.getByRole('region', { name: 'New audience' });
  await picker.getByRole('combobox').click();
  for (const [search, found] of [
    ['space prod', 'Product'],
    ['design', 'design'],
    ['crew', 'Launch crew'],
    ['guest', 'Oskar Lind'],
  ] as const) {
    await page.keyboard.type(search);
    await expect(page.getByRole('option').first()).toContainText(found);
    await page.keyboard.press('Enter');
  }
  await expect(picker.getByRole('status')).toHaveText('1 space, 1 channel, 1 group, 1 person');
  await page.keyboard.type('keller');
  await expect(page.getByRole('option')).toHaveCount(0);

  // A space that Ann can't see stays in the audience until it is removed.
  const stored = page.getByRole('region', { name: 'Stored audience' }).getByRole('combobox');
  await stored.click();
  await page.keyboard.type('keller');
  await expect(page.getByRole('option')).toHaveText([/Ann Keller/]);
  await page.keyboard.press('Enter');
  await expect(stored).toHaveText(/No access.*Ann Keller/);
});
