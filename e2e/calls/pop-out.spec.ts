import { Page } from '@playwright/test';

import { call, loudness, pictureTime, watchCalls } from '../support/call-page';
import { chatNamed, header } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';

const tile = (page: Page, name: string) => call(page).getByRole('group', { name });

// The call's own window loads for itself before it shows anything.
const A_WHOLE_CLIENT = { timeout: 60_000 };

// Two browsers with pictures and sound take their time on a busy machine.
test.describe.configure({ timeout: 240_000 });

test('a call moves into a window of its own and back, without a pause in its sound', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'autumn-release');
  const [ann, ben] = await Promise.all([
    openAs('ann@northwind.example', `/${id}`),
    openAs('ben@northwind.example', `/${id}`),
  ]);
  await Promise.all([
    header(ann).getByRole('button', { name: 'Call', exact: true }).click(),
    watchCalls(ben),
  ]);
  await call(ann).getByRole('button', { name: 'Toggle Camera' }).click();
  await header(ben).getByRole('button', { name: 'Join Call' }).click();
  await expect.poll(() => pictureTime(ben)).toBeGreaterThan(0);

  // The new window waits for its scripts, and the call is heard meanwhile.
  const arrival = Promise.withResolvers<void>();
  await ben.context().route('**/*.js', async (route) => {
    await arrival.promise;
    await route.continue();
  });
  const opening = ben.waitForEvent('popup');
  await call(ben).getByRole('button', { name: 'Pop out call' }).click();
  const popOut = await opening;
  await expect(call(ben)).toBeHidden();
  await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
  arrival.resolve();
  await expect.poll(() => pictureTime(popOut), A_WHOLE_CLIENT).toBeGreaterThan(0);

  await expect(tile(ann, 'Ben Sato').getByText('Microphone off')).toBeHidden();
  await call(popOut).getByRole('button', { name: 'Toggle Microphone', pressed: true }).click();
  await expect(tile(ann, 'Ben Sato').getByText('Microphone off')).toBeAttached();
  await expect(call(popOut).getByRole('button', { name: 'Toggle Microphone', pressed: false })).toBeVisible();

  // Loading it again doesn't lose the call.
  await popOut.reload();
  await expect.poll(() => pictureTime(popOut), A_WHOLE_CLIENT).toBeGreaterThan(0);
  await expect(call(ben)).toBeHidden();

  await call(popOut).getByRole('button', { name: 'Dock call' }).click();
  await expect.poll(() => pictureTime(ben)).toBeGreaterThan(0);
  expect(popOut.isClosed()).toBe(true);
  await expect(call(ann)).toContainText('Call with 2 participants');
});
