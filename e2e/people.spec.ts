import { Page, Route } from '@playwright/test';

import { createGroup, setGroupMembers } from '../service/groups/user-groups';
import { insertUser } from '../service/seed/seed-users';
import { RunningService } from '../service/service';
import { signInForTest } from '../service/testing';
import { expect, test } from './fixtures';
import { signIn } from './signed-in';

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

test('thirty authors cost one search for people and one for their presence', async ({ page, gallery }) => {
  const { orgId } = await signInForTest(gallery, ben);
  const userIds = Array.from({ length: 30 }, (_, index) =>
    insertUser(gallery.context, {
      orgId,
      person: { firstName: 'Author', lastName: `${index + 1}.` },
      avatarColor: (index % 8) + 1,
      passwordHash: '',
    }),
  );
  const id = createGroup(gallery.context, orgId, { name: 'Crowd', groupType: 'Static' });
  setGroupMembers(gallery.context, { id, orgId }, userIds, () => undefined);

  const { openGroup, author } = await openDirectory(page, gallery);
  await openGroup(/Engineering/);
  await expect(author(/Ben Sato/)).toBeVisible();
  const asked: string[] = [];
  page.on('request', (request) => {
    const { userIds: ids } = (request.postDataJSON() ?? {}) as { userIds?: string[] };
    if (ids?.includes(userIds[0] ?? '')) {
      asked.push(`${request.url().split('/').at(-1)} ${ids.length}`);
    }
  });
  await openGroup(/Crowd/);
  await expect(author(/Author 30\./)).toBeVisible();
  await expect.poll(() => asked.toSorted()).toEqual(['internalUserPresences 30', 'search 30']);
});

test('a dot goes out when its person closes the client', async ({ page, gallery }) => {
  const { openGroup, author } = await openDirectory(page, gallery);
  await openGroup(/Engineering/);
  await expect(author(/Ben Sato offline/)).toBeVisible();
  const client = await (await signInForTest(gallery, ben)).listen();
  await expect(author(/Ben Sato online/)).toBeVisible();
  client.close();
  await expect(author(/Ben Sato offline/)).toBeVisible();
});

test('a new nickname shows at once', async ({ page, gallery }) => {
  const { openGroup, author, card } = await openDirectory(page, gallery, 'mara@northwind.example');
  await openGroup(/Engineering/);
  await author(/Tomasz Zieliński/).click();
  await expect(card).toContainText('Tomasz Zieliński (Tomek)');
  const tomasz = await signInForTest(gallery, 'tomasz@northwind.example');
  await tomasz.send('PATCH', 'adminapi/v1/orgs/[org]/users/[user]', { nickname: 'Tomcio' });
  await expect(card).toContainText('Tomasz Zieliński (Tomcio)');
  await page.keyboard.press('Escape');
  await page.getByLabel('Nicknames').check();
  await expect(author(/Tomcio/)).toBeVisible();
});

test('a card says who somebody is and leads to a conversation, except with oneself', async ({
  page,
  gallery,
}) => {
  const { openGroup, author, card } = await openDirectory(page, gallery);
  await openGroup(/Launch crew/);
  await author(/Inés Duarte/).click();
  await expect(card).toContainText(/Inés Duarte\s*Design\s*Porto\s*\d+:\d\d [AP]M local time/);
  await card.getByRole('button', { name: 'Message' }).click();
  await expect(page.getByRole('status')).toHaveText('Message to Inés Duarte');
  await page.keyboard.press('Escape');

  await author(/Ann Keller/).click();
  await expect(card).toContainText('Org Owner');
  await expect(card.getByRole('button', { name: 'Message' })).toHaveCount(0);
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Deleted User' }).click();
  await expect(card).toHaveText('Deleted User');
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
  await expect(page.getByText('Switching to Lantern Studio')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Lantern Studio' })).toBeVisible();
  await openGroup(/Designers/);
  await expect(author(/Kaya Moreau/)).toBeVisible();
  await slow.release();
  await openGroup(/Teammates/);
  await expect(author(/Hana Novák/)).toBeVisible();
  await expect(page.getByRole('region', { name: 'Members' }).getByRole('button')).toHaveCount(4);
  await expect(page.getByRole('navigation', { name: 'Groups' })).not.toContainText('Engineering');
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
  await caller.send('PUT', 'adminapi/v1/person/settings', { nameDisplayPreference: 'Nickname' });
  const slow = await holdBack(page, /person\/settings/);
  await openDirectory(page, gallery, lars);
  await page.getByLabel('Reduced motion').check();
  await expect(page.getByLabel('Nicknames')).not.toBeChecked();
  await slow.release();
  await expect(page.getByText('Settings saved')).toBeVisible();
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

  // Somebody else's space stays in the list until it is removed.
  const stored = page.getByRole('region', { name: 'Stored audience' }).getByRole('combobox');
  await stored.click();
  await page.keyboard.type('keller');
  await expect(page.getByRole('option')).toContainText('Ann Keller');
  await page.keyboard.press('Enter');
  await expect(stored).toHaveText(/No access.*Ann Keller/);
});
