import { Page } from '@playwright/test';

import { expect, test } from './fixtures';

const composer = (page: Page) => page.locator('halvio-tiptap-message-input .ProseMirror').first();
const row = (page: Page, text: string) => page.locator('halvio-message', { hasText: text });

async function open(page: Page, channel: string): Promise<void> {
  await page.getByRole('link', { name: channel }).first().click();
  await expect(page.getByRole('heading', { name: channel, exact: true })).toBeVisible();
}

async function write(page: Page, text: string): Promise<void> {
  await composer(page).click();
  await composer(page).pressSequentially(text);
  await composer(page).press('Enter');
}

test('what one person writes arrives at the other, once', async ({ openAs }) => {
  const [ann, ben] = [await openAs(), await openAs('ben@northwind.example')];
  await open(ann, 'engineering');
  await open(ben, 'engineering');
  await write(ann, 'Two browsers, one **truth**');
  for (const page of [ann, ben]) {
    await expect(row(page, 'Two browsers, one')).toHaveCount(1);
    await expect(row(page, 'Two browsers, one').locator('strong', { hasText: 'truth' })).toBeVisible();
  }
  await expect(composer(ann)).toHaveText('');
});

test('a failed send gives the text back, in front of what was typed since', async ({ openAs }) => {
  const page = await openAs();
  await open(page, 'engineering');
  await page.route('**/messages', async (route) => {
    if (route.request().method() === 'POST') {
      await expect(composer(page)).toHaveText('');
      await composer(page).pressSequentially('second');
      await route.fulfill({ status: 500, body: '{}' });
    } else {
      await route.continue();
    }
  });
  await write(page, 'first');
  await expect(page.getByText('There was an error sending this message.')).toBeVisible();
  await expect(composer(page)).toContainText('first');
  await expect(composer(page)).toContainText('second');
});

test('each conversation keeps its draft', async ({ openAs }) => {
  const page = await openAs();
  await open(page, 'engineering');
  await composer(page).pressSequentially('half a thought');
  await open(page, 'design');
  await expect(composer(page)).toHaveText('');
  await open(page, 'engineering');
  await expect(composer(page)).toHaveText('half a thought');
});

test('paging back keeps the row being read in its place, without gaps or repeats', async ({
  openAs,
  service,
}) => {
  const [chat] = service.context.db.all<{ id: string }>(
    `SELECT id FROM chats WHERE json_extract(record, '$.name') = 'support-desk'`,
  );
  const page = await openAs(undefined, `/${chat?.id}`);
  const box = page.locator('halvio-channel .scroll-box').first();
  const rows = page.locator('[message-id]');
  await expect(rows).toHaveCount(50);
  for (const expected of [100, 150]) {
    const first = await rows.first().getAttribute('message-id');
    const reading = page.locator(`[message-id="${first}"]`);
    await box.evaluate((element) => (element.scrollTop = 60));
    const before = await reading.evaluate((element) => element.getBoundingClientRect().top);
    await expect(rows).toHaveCount(expected);
    await expect
      .poll(async () => Math.abs((await reading.evaluate((e) => e.getBoundingClientRect().top)) - before))
      .toBeLessThan(3);
  }
  const ids = await rows.evaluateAll((elements) => elements.map((e) => e.getAttribute('message-id')));
  expect(new Set(ids).size).toBe(ids.length);
});

test('a thread is started on a message, and the other person sees it there', async ({ openAs }) => {
  const [ann, ben] = [await openAs(), await openAs('ben@northwind.example')];
  await open(ann, 'engineering');
  await open(ben, 'engineering');
  await write(ann, 'Who takes the lamp test?');
  await row(ann, 'Who takes the lamp test?').click({ button: 'right' });
  await ann.getByRole('menuitem', { name: /thread/i }).click();
  await expect(ann.getByLabel('Give your thread a name')).toHaveValue('Who takes the lamp test');
  const threadComposer = ann.locator('aside halvio-tiptap-message-input .ProseMirror');
  await threadComposer.click();
  await threadComposer.pressSequentially('I do');
  await threadComposer.press('Enter');
  await expect(ann.locator('aside halvio-message', { hasText: 'I do' })).toBeVisible();
  await expect(row(ben, 'Who takes the lamp test?').getByText('View Messages')).toBeVisible();
});
