import { Route } from '@playwright/test';

import { expect, test } from '../support/fixtures';
import { leftBar } from '../support/left-bar';
import { expectLive, signIn, signedInEmail, storedSession } from '../support/signed-in';

const REFRESH = '**/refreshTokens/exchange';

test('whoever has no session signs in first, whatever address they opened', async ({ page, service }) => {
  for (const path of ['no/such/page', 'settings']) {
    await page.goto(`${service.url}/${path}`);
    await expect(page).toHaveURL(/\/login\?next_route=%2F$/);
  }
});

test('a person without the right to read channels can go to another org, or log out', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  // The permissions are added only before she goes to Lantern, her only other org.
  const rights: string[] = [];
  await page.route('**/permissions', (route) => route.fulfill({ json: rights }));
  for (const path of ['/', '/login']) {
    await page.goto(service.url + path);
    await expect(page.getByText('You are not allowed to access this resource.')).toBeVisible();
  }
  rights.push('halvio.channel|read');
  await page.getByRole('button', { name: 'Lantern' }).click();
  await expectLive(page);

  await page.unrouteAll();
  await page.route('**/permissions', (route) => route.fulfill({ status: 403 }));
  await page.reload();
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  await page.getByRole('button', { name: 'Log out' }).click();
  await expect(page).toHaveURL(/\/login$/);
});

test('a switch of orgs outlives a reload, a refused token and "Back"', async ({ page, service }) => {
  await signIn(page, service);
  await page.goto(service.url);
  await expectLive(page);
  await expect(leftBar(page)).toContainText('Northwind Labs');

  const answers: ((route: Route) => Promise<void> | undefined)[] = [
    // Comes too late.
    () => undefined,
    (route) => route.fulfill({ status: 401, json: {} }),
    (route) => route.continue(),
  ];
  await page.route('**/sessions/exchange', (route) => answers.shift()?.(route));
  await page.getByRole('button', { name: 'Lantern' }).click();
  await expect(page.getByText('Switching to Lantern')).toBeVisible();
  await page.reload();
  await expectLive(page);
  await expect(leftBar(page)).toContainText('Lantern');

  await page.goBack();
  await expectLive(page);
  await expect(leftBar(page)).toContainText('Lantern');
  expect(answers).toHaveLength(0);
});

test('a token that the service refuses is renewed, and the work goes on', async ({ page, service }) => {
  await signIn(page, service);
  /** The stored token, with which the page reads ahead, and the first new one. */
  const refused = new Set<string | undefined>();
  let refreshes = 0;
  await page.route(REFRESH, (route) => {
    refreshes++;
    return route.continue();
  });
  await page.route('**/permissions', async (route) => {
    const { authorization } = await route.request().allHeaders();
    if (refused.size < 2) {
      refused.add(authorization);
    }
    return refused.has(authorization) ? route.fulfill({ status: 401, json: {} }) : route.continue();
  });
  await page.goto(service.url);
  await expectLive(page);
  expect(refreshes).toBe(2);
});

test('a reload during an outage of 20 s costs nobody their session', async ({ page, service }) => {
  await page.clock.install();
  await signIn(page, service);
  await page.goto(service.url);
  await expectLive(page);

  await page.route(/\/(admin)?api\//, (route) => route.fulfill({ status: 503 }));
  await page.reload();
  // A loading sign shows at once, and not the sign-in page.
  await expect(page.getByLabel('Loading')).toBeVisible();
  await page.clock.runFor(20_000);
  await expect(page.getByLabel('Loading')).toBeVisible();
  await page.unrouteAll();
  await page.clock.runFor(10_000);
  await expectLive(page);
  await expect(page).not.toHaveURL(/\/login/);
});

test('signing in as somebody else in a second tab ends the first one only', async ({
  page: first,
  service,
}) => {
  const second = await first.context().newPage();
  await signIn(first, service);
  await first.goto(service.url);
  await expectLive(first);

  await signIn(second, service, 'ben@northwind.example');
  await second.goto(service.url);
  await expect(first).toHaveURL(/\/login$/);
  await expectLive(second);
  await second.reload();
  await expectLive(second);
  expect(await signedInEmail(second)).toBe('ben@northwind.example');

  // Whoever comes back to the first tab needn't sign in there once more.
  await first.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expectLive(first);
});

test('a role that changes while the connection is cut counts as soon as it is back', async ({
  openAs,
  service,
}) => {
  const page = await openAs('ben@northwind.example');
  await expectLive(page);
  await page.getByRole('link', { name: 'announcements', exact: true }).click();
  const composer = page.getByRole('textbox', { name: 'Message #announcements' });
  const { stytch_token, stytch_member } = await storedSession(service);
  const org = `v1/orgs/${JSON.parse(stytch_member).trusted_metadata.org_id}`;
  const ben = JSON.parse((await storedSession(service, 'ben@northwind.example')).stytch_member);
  const benId = ben.trusted_metadata.user_id;
  // Noor owns the channel, so she makes the changes.
  const noor = await storedSession(service, 'noor@northwind.example');
  const change = async (path: string, body: object, token = stytch_token) => {
    const answer = await fetch(`${service.url}/${path}`, {
      method: 'PUT',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    });
    expect(answer.status, await answer.text()).toBeLessThan(300);
  };

  for (const isAdmin of [false, true]) {
    await page.context().setOffline(true);
    await expect(page.getByText('Having trouble connecting')).toBeVisible();
    const roles = isAdmin ? ['Member', 'Org Admin'] : ['Member'];
    await change(`adminapi/${org}/users/${benId}/roles`, { roles });
    const channel = new URL(page.url()).pathname;
    const spaceId = service.context.db.get<{ space_id: string }>(
      'SELECT space_id FROM chats WHERE id = ?',
      channel.slice(1),
    )?.space_id;
    const role = isAdmin ? 'Moderator' : 'Contributor';
    await change(
      `api/${org}/spaces/${spaceId}/channels${channel}/memberships/${benId}/role`,
      { role },
      noor.stytch_token,
    );
    await page.context().setOffline(false);
    await expectLive(page);

    await expect(composer).toBeVisible({ visible: isAdmin });
    await page.getByRole('button', { name: 'Spaces and more' }).click();
    await expect(page.getByRole('menuitem', { name: 'Browse' })).toBeVisible();
    await expect(page.getByRole('menuitem', { name: 'New Space' })).toBeVisible({ visible: isAdmin });
    await page.keyboard.press('Escape');
  }
});
