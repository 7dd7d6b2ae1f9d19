import { Page } from '@playwright/test';

import { PIXEL } from '../../service/testing';
import { startFileChannel } from '../files/share-files';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

const field = (page: Page) => page.getByRole('searchbox', { name: 'Search your organization' });
const hits = (page: Page) => page.locator('halvio-search-results halvio-search-message');
const tab = (page: Page, name: string) => page.getByRole('tab', { name });

async function pick(page: Page, filter: string, ...names: string[]): Promise<void> {
  await page.locator('halvio-search-input vyn-select', { hasText: filter }).getByRole('button').click();
  for (const name of names) {
    await page.getByRole('option', { name }).click();
  }
}

test('shows what was asked last, also when answers come late, and keeps it for the next visit', async ({
  openAs,
  service,
}) => {
  const { ann, ben, say } = await startChannel(service);
  await say(ann, 'Zebras by Ann');
  await say(ben, 'Zebras by Ben');
  const page = await openAs(undefined, '/search');
  await field(page).fill('zebra');
  await expect(hits(page)).toHaveCount(2);
  await expect(page.getByRole('status').filter({ hasText: 'Messages 2' })).toBeAttached();

  // The answer for Ann alone comes only after the one for her and Ben, and after the one for Ben alone.
  const late = Promise.withResolvers<void>();
  await page.route('**/search/messages', async (route) => {
    const { fromUserIds } = route.request().postDataJSON();
    const answer = await route.fetch();
    if (fromUserIds.length === 1 && fromUserIds[0] === ann.userId) {
      await late.promise;
    }
    await route.fulfill({ response: answer });
  });
  const lateAnswer = page.waitForResponse(
    (answer) =>
      answer.url().endsWith('/search/messages') && answer.request().postDataJSON().fromUserIds.length === 1,
  );
  await pick(page, 'From', 'Ann Keller', 'Ben Sato');
  await expect(hits(page)).toHaveCount(2);
  late.resolve();
  await lateAnswer;
  await expect(tab(page, 'Messages 2')).toBeVisible();
  await expect(hits(page)).toHaveCount(2);
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Date' }).click();
  const today = page.locator('.mat-calendar-body-today');
  await today.click();
  await today.click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  const range = page.locator('vyn-date-range-picker');
  await expect(range).toContainText(' - ');
  const dates = await range.innerText();
  await expect(hits(page)).toHaveCount(2);

  await hits(page).filter({ hasText: 'by Ben' }).getByRole('button', { name: 'Open message' }).click();
  await expect(page.locator('halvio-message', { hasText: 'Zebras by Ben' })).toBeInViewport();
  await page.getByRole('link', { name: 'Search', exact: true }).click();
  await expect(field(page)).toHaveValue('zebra');
  await expect(page.locator('halvio-search-input')).toContainText('Ann Keller, Ben Sato');
  await expect(range).toContainText(dates);
  await expect(hits(page)).toHaveCount(2);
  await page.getByRole('button', { name: 'Clear filters' }).click();
  await expect(page.getByRole('button', { name: 'Clear filters' })).toBeHidden();
  await expect(page.getByRole('button', { name: 'Date' })).toBeVisible();

  // So is what somebody types just before they leave.
  await field(page).fill('by Ben');
  await page.getByRole('navigation', { name: 'Activity' }).getByRole('link').click();
  await page.getByRole('link', { name: 'Search', exact: true }).click();
  await expect(field(page)).toHaveValue('by Ben');
  await expect(hits(page).filter({ hasText: 'Zebras by Ben' })).toBeVisible();
  await expect(hits(page).filter({ hasText: 'Zebras by Ann' })).toHaveCount(0);
});

test('reaches every hit in a tall window, also after a page has failed and a message has gone', async ({
  openAs,
  service,
}) => {
  const { ann, say, newest, messages } = await startChannel(service);
  for (let number = 1; number <= 27; number++) {
    await say(ann, `Giraffe number ${number}.`);
  }
  const page = await openAs(undefined, '/search');
  await page.setViewportSize({ width: 1280, height: 1600 });
  const asked: number[] = [];
  await page.route('**/search/messages', async (route) => {
    const { skip } = route.request().postDataJSON();
    asked.push(skip);
    const isFirstFailure = skip === 10 && asked.filter((one) => one === 10).length === 1;
    await (isFirstFailure ? route.fulfill({ status: 400 }) : route.continue());
  });
  await field(page).fill('giraffe');
  await expect(tab(page, 'Messages 27')).toBeVisible();
  await expect(hits(page)).toHaveCount(10);
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  const message = await newest();
  await ann.send('DELETE', `${messages}/${message?.id}`);
  await expect(tab(page, 'Messages 26')).toBeVisible();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(hits(page).nth(12)).toBeVisible();

  await expect(async () => {
    await page
      .locator('cdk-virtual-scroll-viewport')
      .last()
      .evaluate((list) => list.scrollTo(0, list.scrollHeight));
    await expect(hits(page).last()).toContainText('number 1…', { timeout: 500 });
  }).toPass();
  expect(asked).toEqual([0, 10, 9, 19]);
  await expect(page.locator('.cdk-virtual-scroll-spacer')).toHaveCSS('height', `${26 * 122}px`);
});

test('shows found texts as they were written, remembers the search, and runs it again', async ({
  openAs,
  service,
}) => {
  const { ann, say } = await startChannel(service);
  await say(ann, '`<img src=x>` quagga `*stars*` and `[a](https://b.example)` end');
  await say(ann, 'A tapir');
  const page = await openAs(undefined, '/search');
  await test.step('shows found texts as they were written', async () => {
    const foreign: string[] = [];
    page.on('request', (request) => {
      if (!request.url().startsWith(service.url) && !/^(data|blob):/.test(request.url())) {
        foreign.push(request.url());
      }
    });
    await field(page).fill('quagga');
    await expect(hits(page).locator('.halvio-message-text')).toHaveText(
      '…<img src=x> quagga *stars* and [a](https://b.example) end…',
    );
    await expect(hits(page).locator('.highlight')).toHaveText('quagga');
    expect(foreign.filter((url) => url.includes('b.example'))).toEqual([]);
  });

  await test.step('remembers searches, and runs one again', async () => {
    await field(page).fill('tapir');
    await expect(hits(page)).toHaveText([/A tapir/]);
    await page.getByRole('button', { name: 'Clear', exact: true }).click();
    await page.getByRole('button', { name: 'tapir', exact: true }).click();
    await expect(hits(page)).toHaveCount(1);
    await field(page).fill('');
    for (const text of ['tapir', 'quagga']) {
      await page.getByRole('button', { name: `Remove ${text}` }).click();
    }
    await expect(page.getByText('No recent searches')).toBeVisible();
  });
});

test('forgets a private channel with its messages when somebody is removed from it', async ({
  openAs,
  service,
}) => {
  const { ann, ben, say, name, messages } = await startChannel(service);
  await say(ann, 'The okapi is a secret');
  const page = await openAs('ben@northwind.example', '/search');
  await field(page).fill('okapi');
  await expect(hits(page)).toHaveCount(1);

  await ann.send('DELETE', messages.replace(/messages$/, `memberships/${ben.userId}`));
  await expect(hits(page)).toHaveCount(0);
  await expect(tab(page, 'Messages 0')).toBeVisible();
  await field(page).fill('okapi secret');
  await expect(page.getByText('No results for "okapi secret"')).toBeVisible();
  await page.keyboard.press('ControlOrMeta+Alt+g');
  await page.getByRole('combobox', { name: 'Go to' }).fill(name);
  await expect(
    page.getByRole('dialog').getByRole('option', { name: new RegExp(`^${name}.*Go to Channel`) }),
  ).toHaveCount(0);
});

test('begins each list at its top, in rows that are as wide as the list', async ({ openAs, service }) => {
  const { ann, spaceId } = await startChannel(service);
  const name = 'a-name-that-nobody-would-ever-want-to-read-in-full'.repeat(4);
  const channels = `api/v1/orgs/[org]/spaces/${spaceId}/channels`;
  const answer = await ann.send('POST', channels, { type: 'Private', name, memberUserIds: [] });
  const id = answer.headers.get('Location')?.split('/').at(-1);
  await ann.send('POST', `${channels}/${id}/messages`, {
    body: [{ type: 'TextMessageBlock', text: 'Every e' }],
  });
  const page = await openAs(undefined, '/search');
  await field(page).fill('e');
  await expect(hits(page).first()).toContainText('Every e');
  await expect(hits(page).first().locator('time').first()).toBeInViewport({ ratio: 1 });

  const list = page.locator('halvio-search-results cdk-virtual-scroll-viewport');
  const position = () => list.evaluate(({ scrollTop }) => scrollTop);
  await list.evaluate((element) => element.scrollTo(0, 600));
  await tab(page, 'Files').click();
  await expect(page.locator('halvio-search-results halvio-search-file').first()).toBeInViewport({ ratio: 1 });
  expect(await position()).toBe(0);
});

test('leads from the files of a chat to those of the org, and follows what happens to them', async ({
  openAs,
  service,
}) => {
  const { id, ben, share } = await startFileChannel(service);
  const [file = ''] = await share(ben, 'Look', { 'walrus.png': PIXEL });
  const page = await openAs(undefined, '/offline');
  const isTyped = Promise.withResolvers<void>();
  await page.route(/\/user\/internalchats(\/[^/]+)?\?/, async (route) => {
    await isTyped.promise;
    await route.continue();
  });
  await page.goto(`${service.url}/${id}/files`);
  // The page doesn't know the chat yet.
  await page.getByRole('searchbox', { name: 'Filter files' }).fill('walrus');
  isTyped.resolve();
  await page.getByRole('button', { name: 'Search all files' }).click();
  await expect(field(page)).toHaveValue('walrus');
  await expect(tab(page, 'Files 1')).toHaveAttribute('aria-selected', 'true');
  const card = page.locator('halvio-search-results halvio-search-file');
  await expect(card).toContainText('by Ben ·');
  await expect(card.locator('.highlight')).toHaveText('walrus');

  await card.getByRole('button', { name: 'Preview walrus.png' }).click();
  await expect(page.locator('halvio-full-size-preview')).toContainText('walrus.png');
  await page.keyboard.press('Escape');
  await card.hover();
  const download = page.waitForEvent('download');
  await card.getByRole('button', { name: 'Download' }).click();
  expect((await download).suggestedFilename()).toBe('walrus.png');

  await ben.send('DELETE', file);
  await expect(page.getByText('No results for "walrus"')).toBeVisible();
});
