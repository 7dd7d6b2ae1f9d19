import { expect, test } from './fixtures';
import { expectLive, signIn, signedInEmail } from './signed-in';

const REFRESH = '**/refreshTokens/exchange';

test('whoever has no session signs in first, whatever address they opened', async ({ page, service }) => {
  await page.goto(`${service.url}/no/such/page`);
  await expect(page).toHaveURL(/\/login\?next_route=%2F$/);
});

test('a person without the right to read channels is told so', async ({ page, service }) => {
  await signIn(page, service);
  await page.route('**/permissions', (route) => route.fulfill({ json: ['halvio.channel|create'] }));
  await page.goto(service.url);
  await expect(page).toHaveURL(/\/not-allowed$/);
});

test('a token that the service refuses is renewed, and the work goes on', async ({ page, service }) => {
  await signIn(page, service);
  let refused: string | undefined;
  let refreshes = 0;
  await page.route(REFRESH, (route) => {
    refreshes++;
    return route.continue();
  });
  await page.route('**/permissions', async (route) => {
    const { authorization } = await route.request().allHeaders();
    refused ??= authorization;
    return authorization === refused ? route.fulfill({ status: 401, json: {} }) : route.continue();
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
  await expect(async () => {
    await page.clock.runFor(5000);
    await expect(page).toHaveURL(/\/login\?next_route=/, { timeout: 200 });
  }).toPass();
  await page.unrouteAll();
  await page.clock.runFor(10_000);
  await expectLive(page);
  await expect(page).not.toHaveURL(/\/login/);
});

test('however often the session is renewed, one connection brings the flags', async ({ page, service }) => {
  await page.clock.install();
  await signIn(page, service);
  await page.goto(service.url);
  await expectLive(page);
  let refreshes = 0;
  await page.route(REFRESH, (route) => {
    refreshes++;
    return route.continue();
  });
  // From here on the page finds each new token about to expire.
  await page.clock.fastForward('57:00');
  await expect(async () => {
    await page.clock.runFor(45_000);
    expect(refreshes).toBeGreaterThanOrEqual(10);
  }).toPass();
  await expect.poll(() => service.context.flags.openStreams).toBe(1);
});

test('signing in as somebody else in a second tab ends the first one only', async ({ context, service }) => {
  const [first, second] = [await context.newPage(), await context.newPage()];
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
});
