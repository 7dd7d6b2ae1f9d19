import { Page } from '@playwright/test';

import type { CallRoom } from '@common/protocol/call-room-records';

import { signInForTest } from '../../service/testing';
import { CHEAP_SCREEN, call, muteSpeaker, pictureTime, useSmallPictures } from '../support/call-page';
import { expect, test } from '../support/fixtures';
import { signIn } from '../support/signed-in';

const ANN = 'ann@northwind.example';
const BEN = 'ben@northwind.example';

const openRooms = (page: Page) => page.getByRole('button', { name: 'Call Rooms', exact: true }).click();

// Two browsers with pictures and sound take their time on a busy machine.
test.use({ contextOptions: CHEAP_SCREEN });
test.slow();

test('a room is made, its link leads a colleague into the call, and others see that it is live', async ({
  openAs,
  service,
  takePage,
}) => {
  const ann = await openAs(ANN);
  await openRooms(ann);
  await ann.getByRole('button', { name: 'Create new room' }).click();
  await ann.getByLabel('Name (optional)').fill('Design crit');
  await ann.keyboard.press('Enter');
  const link = await ann.getByRole('dialog').locator('code').innerText();

  // Whoever has no account isn't offered what the room doesn't allow.
  const ben = await takePage();
  await ben.goto(link);
  await expect(ben.getByRole('button', { name: 'Join in browser' })).toBeVisible();
  await expect(ben.getByRole('button', { name: 'Join without a Halvio account' })).toBeHidden();

  await signIn(ben, service, BEN);
  await ben.goto(service.url);
  await openRooms(ben);
  await muteSpeaker(ann);
  await ann.getByRole('button', { name: 'Join now' }).click();
  await useSmallPictures(ann);
  const camera = call(ann).getByRole('button', { name: 'Toggle Camera' });
  await camera.click();
  await expect(camera).toHaveAttribute('aria-pressed', 'true');

  await expect(ben.getByRole('region', { name: 'Live now' })).toContainText('Design crit');
  await ben.goto(link);
  await muteSpeaker(ben);
  await ben.getByRole('button', { name: 'Join in browser' }).click();
  await expect.poll(() => pictureTime(ben)).toBeGreaterThan(0);
  await expect(ann.getByText('You’re in this call')).toBeVisible();
});

test('a mere link asks before it joins a room, also one in another org', async ({ openAs, service }) => {
  const there = await signInForTest(service, 'kaya@lantern.example');
  const room = { name: 'Dailies', callType: 'AudioCall', audience: { audienceType: 'Org' } };
  await there.send('POST', 'api/v1/orgs/[org]/callRooms', room);
  const [{ id } = { id: '' }] = await there.get<CallRoom[]>('api/v1/orgs/[org]/callRooms');

  const ann = await openAs(ANN, `/?callRoom=${id}`);
  const question = ann.getByRole('dialog', { name: 'Join this call?' });
  await expect(question).toContainText('Lantern Studio');
  await expect(call(ann)).toBeHidden();
  await question.getByRole('button', { name: 'Join call' }).click();
  await expect(call(ann)).toBeVisible();
  await expect(ann.getByText('Lantern Studio').first()).toBeVisible();
});
