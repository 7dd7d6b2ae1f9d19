import { Page } from '@playwright/test';

import {
  CHEAP_SCREEN,
  call,
  loudness,
  muteSpeaker,
  useSmallPictures,
  watchCalls,
} from '../support/call-page';
import { chatNamed, header } from '../support/conversation-page';
import { expect, test } from '../support/media-server';

const picturesPlaying = (page: Page) =>
  call(page)
    .locator('video')
    .evaluateAll((videos: HTMLVideoElement[]) => videos.filter(({ currentTime }) => currentTime > 0).length);

// Two browsers with pictures and sound take their time on a busy machine.
test.use({ contextOptions: CHEAP_SCREEN });
test.slow();

test('needs Janus: a call comes back with the media server, and whoever was muted stays so', async ({
  openAs,
  service,
  janus,
}) => {
  const { id } = chatNamed(service, 'autumn-release');
  const [ann, ben] = await Promise.all([
    openAs('ann@northwind.example', `/${id}`),
    openAs('ben@northwind.example', `/${id}`),
  ]);
  await muteSpeaker(ann);
  await header(ann).getByRole('button', { name: 'Call', exact: true }).click();
  await useSmallPictures(ann);
  await call(ann).getByRole('button', { name: 'Toggle Camera' }).click();
  await call(ann).getByRole('button', { name: 'Toggle Screen Share' }).click();
  await watchCalls(ben);
  await header(ben).getByRole('button', { name: 'Join Call' }).click();
  await expect.poll(() => picturesPlaying(ben)).toBe(2);
  await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
  const microphone = call(ann).getByRole('button', { name: 'Toggle Microphone' });
  const annMuted = call(ben).getByRole('group', { name: 'Ann Keller' }).getByText('Microphone off');
  await microphone.click();
  await expect(annMuted).toBeAttached();

  await janus.kill();
  await expect(call(ben).getByText('Reconnecting…')).toBeVisible();
  await expect(call(ben).locator('video')).toHaveCount(0);
  await janus.run();
  await expect.poll(() => picturesPlaying(ben)).toBe(2);
  await expect(call(ben).getByText('Reconnecting…')).toBeHidden();
  await expect(annMuted).toBeAttached();
  await microphone.click();
  await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
});
