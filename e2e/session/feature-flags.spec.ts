import { expect, test } from '../support/fixtures';

test('the flag kit gets its flags from the service, and changes of them while it is open', async ({
  page,
  service,
}) => {
  await page.goto(`${service.url}/welcome`);
  await page.addScriptTag({ path: 'node_modules/launchdarkly-js-client-sdk/dist/ldclient.min.js' });
  await page.evaluate(async (url) => {
    const kit = (window as unknown as { LDClient: typeof import('launchdarkly-js-client-sdk') }).LDClient;
    const client = kit.initialize(
      'environment',
      { kind: 'user', key: 'ann' },
      { baseUrl: url, streamUrl: url, eventsUrl: url },
    );
    const show = () => (document.title = `calls ${client.variation('enable-calls')}`);
    client.on('change', show);
    await client.waitForInitialization(5);
    show();
    window.addEventListener('close-flags', () => void client.close());
  }, service.url);

  await expect(page).toHaveTitle('calls true');
  await expect.poll(() => service.context.flags.openStreams).toBe(1);
  service.context.flags.set('enable-calls', false);
  await expect(page).toHaveTitle('calls false');
  await page.evaluate(() => window.dispatchEvent(new Event('close-flags')));
  await expect.poll(() => service.context.flags.openStreams).toBe(0);
});
