import { Page } from '@playwright/test';

import { call, devicesOf, loudness, pictureTime, watchCalls } from '../support/call-page';
import { askToJoin, createRoom, openAsVisitor } from '../support/call-room';
import { expect, test } from '../support/fixtures';

const requests = (page: Page) => page.getByRole('list', { name: 'Visitors asking to join' });

// Three browsers with pictures and sound take their time on a busy machine.
const PATIENCE = { timeout: 60_000 };
test.describe.configure({ timeout: 240_000 });

test('a visitor knocks, is let in by one of two, and is out at once when the other removes them', async ({
  browser,
  openAs,
  service,
}) => {
  const roomId = await createRoom(service);
  const link = `/?callRoom=${roomId}`;
  const [ann, ben] = await Promise.all([
    openAs('ann@northwind.example', link),
    openAs('ben@northwind.example', link),
  ]);
  for (const page of [ann, ben]) {
    await page.getByRole('button', { name: 'Join call' }).click();
  }
  await call(ann).getByRole('button', { name: 'Toggle Camera' }).click();
  await expect(call(ann).locator('video').first()).toBeVisible();

  const visitor = await openAsVisitor(browser, service, roomId);
  await expect(visitor.getByLabel('Your camera preview')).toBeVisible(PATIENCE);
  await watchCalls(visitor);
  await askToJoin(visitor, 'Vera');
  await expect(requests(ann)).toContainText('Vera');
  await requests(ben).getByRole('button', { name: 'Allow Vera' }).click();
  await expect.poll(() => pictureTime(visitor), PATIENCE).toBeGreaterThan(0);
  await expect.poll(() => loudness(visitor), PATIENCE).toBeGreaterThan(0.01);
  await expect(requests(ann)).toBeHidden();
  await expect(call(ben).getByRole('group', { name: 'Vera' })).toBeVisible();
  await expect(call(visitor).getByRole('button', { name: 'Pop out call' })).toHaveCount(0);

  await call(ann).getByRole('button', { name: 'Participants' }).click();
  await ann.getByRole('button', { name: 'Remove Vera from call' }).click();
  await ann.getByRole('button', { name: 'Remove', exact: true }).click();
  await expect(visitor.getByRole('heading', { name: 'You were removed from the call' })).toBeVisible();
  expect((await devicesOf(visitor)).on).toBe(0);
  await expect(call(ben).getByRole('group', { name: 'Vera' })).toBeHidden();
  await visitor.context().close();
});

test('whoever is turned away can ask again, and gets in also while their socket is down', async ({
  browser,
  openAs,
  service,
}) => {
  const roomId = await createRoom(service);
  const ann = await openAs('ann@northwind.example', `/?callRoom=${roomId}`);
  const visitor = await openAsVisitor(browser, service, roomId);
  await askToJoin(visitor, 'Vera');
  await expect(visitor.getByRole('heading', { name: 'No one is in the call' })).toBeVisible();
  await ann.getByRole('button', { name: 'Join call' }).click();
  await expect(call(ann)).toBeVisible();

  await visitor.getByRole('button', { name: 'Ask again' }).press('Enter');
  await expect(visitor.getByRole('textbox', { name: 'Your Name' })).toHaveValue('Vera');
  await visitor.getByRole('button', { name: 'Ask To Join' }).press('Enter');
  await requests(ann).getByRole('button', { name: 'Deny Vera' }).click();
  await expect(visitor.getByRole('heading', { name: 'Request declined' })).toBeVisible();

  // Cuts the socket of the next request, and keeps it from coming back.
  await visitor.routeWebSocket(/id_token=/, (socket) => socket.close());
  await visitor.getByRole('button', { name: 'Ask again' }).click();
  await visitor.getByRole('button', { name: 'Ask To Join' }).click();
  await requests(ann).getByRole('button', { name: 'Allow Vera' }).click();
  await expect(call(visitor)).toBeVisible();
  await call(visitor).getByRole('button', { name: 'Leave' }).click();
  await expect(visitor.getByRole('heading', { name: 'You left the call' })).toBeVisible();
  await expect(call(ann).getByRole('group', { name: 'Vera' })).toBeHidden();
  await visitor.context().close();
});
