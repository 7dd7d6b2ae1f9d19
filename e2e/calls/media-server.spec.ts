import { Page } from '@playwright/test';

import { TestJanus, hasJanus } from '../../service/calls/media/testing';
import { startService } from '../../service/service';
import { loudness, pictureTime, watchCalls } from '../support/call-page';
import { chatNamed } from '../support/conversation-page';
import { test as base, expect } from '../support/fixtures';

const test = base.extend<{ janus: TestJanus }>({
  janus: async ({}, use) => {
    const janus = await TestJanus.start();
    await use(janus);
    await janus.remove();
  },
  service: async ({ template, janus }, use) => {
    const mediaServer = janus.options;
    const service = await startService({ port: 0, data: 'memory', copyOf: template, mediaServer });
    await use(service);
    await service.close();
  },
});

const call = (page: Page) => page.getByRole('region', { name: 'Call' });
const header = (page: Page) => page.locator('halvio-channel-header').first();

// Two browsers with pictures and sound take their time on a busy machine.
test.describe.configure({ timeout: 240_000 });

test.skip(!hasJanus, 'Janus is not installed');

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
  await header(ann).getByRole('button', { name: 'Call', exact: true }).click();
  await call(ann).getByRole('button', { name: 'Toggle Camera' }).click();
  await watchCalls(ben);
  await header(ben).getByRole('button', { name: 'Join Call' }).click();
  await expect.poll(() => pictureTime(ben)).toBeGreaterThan(0);
  await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
  const microphone = call(ann).getByRole('button', { name: 'Toggle Microphone' });
  const annMuted = call(ben).getByRole('group', { name: 'Ann Keller' }).getByText('Microphone off');
  await microphone.click();
  await expect(annMuted).toBeAttached();

  await janus.kill();
  await expect(call(ben).getByText('Reconnecting…')).toBeVisible();
  await expect(call(ben).locator('video')).toHaveCount(0);
  await janus.run();
  await expect.poll(() => pictureTime(ben)).toBeGreaterThan(0);
  await expect(call(ben).getByText('Reconnecting…')).toBeHidden();
  await expect(annMuted).toBeAttached();
  await microphone.click();
  await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
});
