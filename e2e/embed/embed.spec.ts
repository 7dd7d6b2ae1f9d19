import type { EmbedApi } from '../../embed/embed-api';
import { startService } from '../../service/service';
import { signInForTest } from '../../service/testing';
import { startEmbedDemo } from '../../tools/embed-demo/server';
import { chatNamed } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { enterByCode, storedSession } from '../support/signed-in';
import { mention, write } from '../support/written';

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
  await page.addStyleTag({ content: 'div, button, iframe { min-width: 500px; margin: 9px; padding: 9px; }' });
  const places = await page.evaluate(() => {
    const { HalvioEmbed: api } = window as unknown as { HalvioEmbed: EmbedApi };
    const position = { top: '9px', left: '9px' };
    const embed = api.create({ target: document.body, mode: 'launcher', height: '9000px', position });
    const place = () => {
      const { x, y, width, height } = embed.container?.getBoundingClientRect() ?? new DOMRect();
      return [x, y, width, height];
    };
    const closed = place();
    embed.show();
    const open = place();
    embed.destroy();
    return { closed, open, windowHeight: innerHeight };
  });
  // It leaves the rest of the site's page to the site, and stays in the window, where it can be closed, whatever the site
  // says of all its elements.
  expect(places.closed).toEqual([9, 9, 56, 56]);
  expect(places.open).toEqual([9, 9, 400, places.windowHeight - 29]);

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

test('the badge of a closed embed tells of messages and mentions, until they are read and answered there', async ({
  page,
  template,
}) => {
  let clientUrl = '';
  const demo = await startEmbedDemo(0, () => clientUrl);
  const site = `http://127.0.0.1:${demo.port}`;
  const service = await startService({ port: 0, data: 'memory', copyOf: template, embedHosts: [site] });
  clientUrl = service.url;
  const chat = chatNamed(service, 'engineering');

  // Ann has been on this site before.
  await page.addInitScript(
    (values) => {
      for (const [key, value] of Object.entries(values)) {
        localStorage.setItem(`halvio-embed:halvio-ui-${key}`, value ?? '');
      }
    },
    await storedSession(service),
  );
  await page.goto(site);
  const opener = page.getByRole('button', { name: 'Open Halvio Chat' });
  const badge = page.locator('.halvio-unread-badge');
  const embed = page.frameLocator('#halvio-embed-root iframe');
  const list = embed.getByRole('navigation', { name: 'Product' });

  // Everything that waits for her is read, and the panel is closed with the list in it.
  await opener.click();
  await expect(embed.locator('halvio-channel').getByRole('textbox', { name: /^Message #/ })).toBeVisible();
  await expect(list).toBeHidden();
  await embed.getByRole('button', { name: 'Channels' }).click();
  await embed.getByRole('button', { name: 'Spaces and more' }).click();
  await embed.getByRole('menuitem', { name: 'Mark All as Read' }).click();
  await embed.getByRole('button', { name: 'Mark All as Read' }).click();
  await expect(badge).toBeHidden();
  await embed.getByRole('button', { name: 'Minimize' }).click();

  await write(service, 'ben', 'engineering', 'The kettle is on.');
  await expect(badge).toHaveText('1');
  await expect(badge).toHaveCSS('background-color', 'rgb(107, 114, 128)');
  await mention(service, 'ben', 'ann', 'engineering');
  await expect(badge).toHaveCSS('background-color', 'rgb(239, 68, 68)');

  await opener.click();
  await list.getByRole('link', { name: /engineering/ }).click();
  await expect(embed.locator('halvio-message', { hasText: 'have you seen this?' })).toBeVisible();
  const answer = embed.getByRole('textbox', { name: 'Message #engineering' });
  await answer.pressSequentially('With milk, please.');
  await answer.press('Enter');
  const ben = await signInForTest(service, 'ben@northwind.example');
  const messages = `api/v1/orgs/[org]/spaces/${chat.space_id}/channels/${chat.id}/messages`;
  await expect.poll(async () => JSON.stringify(await ben.get(messages))).toContain('With milk, please.');
  await embed.getByRole('button', { name: 'Minimize' }).click();
  await expect(badge).toBeHidden();
  await expect(opener).toBeVisible();

  await service.close();
  await demo.close();
});
