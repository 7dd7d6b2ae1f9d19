import { startService } from '../../service/service';
import { startEmbedDemo } from '../../tools/embed-demo/server';
import { expect, test } from '../support/fixtures';
import { enterByCode } from '../support/signed-in';

// On a busy machine a whole sign-in takes a while.
test.slow();

/** Her org takes only sign-ins with its own provider, so the pop-up passes through that one's pages. */
const IRIS = 'iris@juniper.example';

test('visitors of another site sign in through a pop-up and stay signed in, on listed sites only', async ({
  page,
  template,
}) => {
  let clientUrl = '';
  const demo = await startEmbedDemo(0, () => clientUrl);
  const [listed, unlisted] = ['127.0.0.1', 'localhost'].map((host) => `http://${host}:${demo.port}`);
  const service = await startService({
    port: 0,
    data: 'memory',
    copyOf: template,
    embedHosts: [listed ?? ''],
  });
  clientUrl = service.url;

  // As browsers do for a frame in another site and its pop-up; Playwright switches that off.
  await page.context().addInitScript(() => {
    BroadcastChannel.prototype.postMessage = () => undefined;
  });
  await page.goto(unlisted ?? '');
  await expect.poll(() => page.frames().at(-1)?.url()).toMatch(/^chrome-error:/);

  await page.goto(listed ?? '');
  const opener = page.getByRole('button', { name: 'Open Halvio Chat' });
  await opener.click();
  const embed = page.frameLocator('#halvio-embed-root iframe');
  const popupOpens = page.waitForEvent('popup');
  await embed.getByRole('button', { name: 'Login' }).click();
  const popup = await popupOpens;
  await enterByCode(popup, service, IRIS);
  await popup.getByRole('button', { name: 'Juniper Press' }).click();
  await popup.getByRole('link', { name: 'Continue with Juniper ID' }).click();
  await popup.getByLabel('Email address').fill(IRIS);
  await popup.getByLabel('Password').fill(service.demoAccounts[0]?.password ?? '');
  const popupCloses = popup.waitForEvent('close');
  await popup.getByLabel('Password').press('Enter');
  await popupCloses;
  const chat = embed.locator('halvio-embedded-shell');
  await expect(chat).toBeVisible();

  await page.reload();
  await opener.click();
  await expect(chat).toBeVisible();
  await service.close();
  await demo.close();
});
