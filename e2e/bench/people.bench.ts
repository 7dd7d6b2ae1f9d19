import { startService } from '../../service/service';
import { signInForTest } from '../../service/testing';
import { expect, test } from '../support/fixtures';
import { signIn } from '../support/signed-in';
import { frameTimes, lateFrames, median, ms, openingTime, scriptTimer } from './measures';

const PEOPLE = 5000;
const VISITS = 7;
const CHANGES = 15;
const TABLE = 'halvio-org-teammates';
const USERS = 'adminapi/v1/orgs/[org]/users';

// Where there is no sound device, looking for one blocks the page for a second after its first click.
test.use({
  launchOptions: async ({ launchOptions }, use) => {
    await use({ ...launchOptions, args: [...(launchOptions.args ?? []), '--disable-audio-output'] });
  },
});

test('measures the people of an org with 5,000', async ({ page }) => {
  const service = await startService({ port: 0, data: 'memory', people: PEOPLE });
  const ann = await signInForTest(service, 'ann@northwind.example', 'Atlas Freight');
  await signIn(page, service, 'ann@northwind.example', 'atlas');
  await page.goto(service.url);
  await page.locator('button.org-name').waitFor({ timeout: 60_000 });

  const open = async () => {
    await page.locator('button.org-name').click();
    await page.locator('halvio-org-details').waitFor();
    return openingTime(page, 'halvio-admin-panel nav button:nth-of-type(2)', `${TABLE} [aria-rowindex="3"]`);
  };
  const openings: number[] = [];
  for (let visit = 0; visit < VISITS; visit++) {
    openings.push(await open());
    await page.keyboard.press('Escape');
    await expect(page.locator(TABLE)).toHaveCount(0);
  }
  await open();

  const measure = await scriptTimer(page);
  const search = page.getByPlaceholder('Search teammates');
  const found = (text: string) => expect(page.locator(`${TABLE} [aria-rowindex="2"]`)).toContainText(text);
  const searching = await measure(async () => {
    await search.fill('hamburg design');
    await found('Hamburg');
  });
  const clearing = await measure(async () => {
    await search.fill('');
    await found('Aaliyah');
  });
  const sorting = await measure(() =>
    page.getByRole('columnheader', { name: 'Location' }).locator('button').click(),
  );

  const scrolling = await frameTimes(page, `${TABLE} .scrollable`, 'nothing', { frames: 600, step: 120 });

  const people = (await ann.get<{ id: string; userType: string }[]>(USERS)).slice(2, 2 + CHANGES);
  const changes: number[] = [];
  const requests: number[] = [];
  for (const { id } of people) {
    changes.push(
      await measure(async () => {
        const start = performance.now();
        await ann.send('PATCH', `${USERS}/${id}`, { jobTitle: 'Harbour pilot' });
        requests.push(performance.now() - start);
        await page.waitForTimeout(100);
      }),
    );
  }
  const roles: number[] = [];
  for (const { id } of people) {
    const start = performance.now();
    await ann.send('PUT', `${USERS}/${id}/roles`, { roles: ['Member', 'Org Admin'] });
    roles.push(performance.now() - start);
  }
  const start = performance.now();
  const all = await ann.get<{ id: string; userType: string }[]>(USERS);
  const userIds = all
    .filter(({ userType }) => userType === 'Internal')
    .slice(100, 300)
    .map(({ id }) => id);
  const before = performance.now();
  await ann.send('DELETE', USERS, { userIds });
  const deletion = performance.now() - before;

  console.table({
    'click to rows, people not loaded': { time: ms(openings[0] ?? NaN) },
    'click to rows, people loaded': { time: ms(median(openings.slice(1))) },
    'script of a search': { time: ms(searching) },
    'script of clearing it': { time: ms(clearing) },
    'script of sorting': { time: ms(sorting) },
    'late frames, scrolling': { time: lateFrames(scrolling) },
    'script of a change by somebody else': { time: ms(median(changes)) },
    'service: reading everybody': { time: ms(before - start) },
    'service: a change of a role': { time: ms(median(roles)) },
    'service: deleting 200 people': { time: ms(deletion) },
  });
  await service.close();
});

test('measures choosing among the 5,000 people of a connected org', async ({ page }) => {
  const service = await startService({ port: 0, data: 'memory', people: PEOPLE });
  const host = await signInForTest(service, 'ann@northwind.example', 'Northwind Labs');
  const invited = await signInForTest(service, 'ann@northwind.example', 'Atlas Freight');
  const CONNECTIONS = 'adminapi/v1/orgs/[org]/externalConnections';
  const terms = {
    allowDirectMessages: true,
    allowFileUploads: true,
    allowNicknames: true,
    groupsThatCanJoin: 'SpecificUsers',
  };
  const invitation = await host.send('POST', CONNECTIONS, {
    ...terms,
    recipientEmail: 'ann@northwind.example',
    recipientOrgName: 'Atlas Freight',
    discoveryRedirectUrl: `${service.url}/external-connection-authenticate`,
  });
  const id = invitation.headers.get('Location')?.split('/').at(-1) ?? '';
  const externalOrgId = invited.orgId;
  await host.send('POST', `adminapi/v1/externalConnections/unassociated/${id}/associate`, { externalOrgId });
  await invited.send('POST', `${CONNECTIONS}/${id}/accept`, terms);
  await host.send('POST', `${CONNECTIONS}/${id}/accept`, terms);

  await signIn(page, service, 'ann@northwind.example');
  await page.goto(service.url);
  await page.locator('button.org-name').click();
  await page.getByRole('button', { name: 'Connections' }).click();
  await page.getByRole('button', { name: 'Atlas Freight' }).click();
  await page.getByRole('button', { name: 'External Members' }).click();
  await page.getByRole('button', { name: 'Add members' }).waitFor();
  const table = 'halvio-external-connection-add-members';
  const opening = await openingTime(
    page,
    'halvio-people-table header > button',
    `${table} [aria-rowindex="3"]`,
  );

  const measure = await scriptTimer(page);
  const search = page.getByPlaceholder('Search Atlas Freight members');
  const found = (text: string) => expect(page.locator(`${table} [aria-rowindex="2"]`)).toContainText(text);
  const searching = await measure(async () => {
    await search.fill('virtanen');
    await found('Virtanen');
  });
  const clearing = await measure(async () => {
    await search.fill('');
    await found('Aaliyah');
  });
  const choosing = await measure(() => page.locator(`${table} [aria-rowindex="4"]`).click());
  const scrolling = await frameTimes(page, `${table} .scrollable`, 'nothing', { frames: 600, step: 120 });

  console.table({
    'click to people to choose from': { time: ms(opening) },
    'script of a search': { time: ms(searching) },
    'script of clearing it': { time: ms(clearing) },
    'script of choosing somebody': { time: ms(choosing) },
    'late frames, scrolling': { time: lateFrames(scrolling) },
  });
  await service.close();
});
