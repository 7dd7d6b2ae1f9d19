import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

import { chatNamed, header } from '../support/conversation-page';
import { expect, test } from '../support/desktop-fixtures';

// The small browser has no screen to share.
test.use({ desktopBrowser: 'chromium' });

test('only the client gets a camera, and shares a screen also after a reload with the choice open', async ({
  appOf,
  openAs,
  service,
}) => {
  // Two people in a call take their time on a busy machine.
  test.slow();
  const { page } = await appOf();
  const otherSite = createServer((_request, response) => response.end('<!doctype html>')).listen(0);
  await page.evaluate(
    (port) => {
      const frame = document.createElement('iframe');
      Object.assign(frame, { src: `http://localhost:${port}/`, name: 'other', allow: 'camera *' });
      document.body.append(frame);
    },
    (otherSite.address() as AddressInfo).port,
  );
  await expect.poll(() => page.frame('other')?.url()).toMatch(/^http/);
  const openCamera = () => navigator.mediaDevices.getUserMedia({ video: true }).then(() => 'open', String);
  expect(await page.frame('other')?.evaluate(openCamera)).toContain('NotAllowedError');
  expect(await page.evaluate(openCamera)).toBe('open');
  otherSite.close();

  const { id } = chatNamed(service, 'autumn-release');
  await page.evaluate((hash) => (location.hash = hash), `#/${id}`);
  const share = page.getByRole('button', { name: 'Toggle Screen Share' });
  const sources = page.getByRole('dialog', { name: 'Share your screen' });
  await header(page).getByRole('button', { name: 'Call', exact: true }).click();
  await share.click();
  await expect(sources).toBeVisible();
  await page.reload();

  await header(page).getByRole('button', { name: /Call/ }).click();
  await share.click();
  await sources.getByRole('tab', { name: 'Window' }).click();
  await sources.getByRole('button', { name: 'autumn-release' }).click();
  await sources.getByRole('button', { name: 'Share' }).click();
  await expect(share).toHaveAttribute('aria-pressed', 'true');

  const ben = await openAs('ben@northwind.example', `/${id}`);
  await ben
    .getByRole('button', { name: /^Join Call/ })
    .first()
    .click();
  await expect(ben.locator('halvio-call-participant-screen-share video')).toBeVisible();
});
