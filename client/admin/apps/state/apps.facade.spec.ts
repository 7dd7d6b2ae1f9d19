/*
 * Tests `AppsFacade` and `WebhooksFacade` together with `OrgsFacade`, from a signed-in page with
 * faked requests and socket messages. Each test calls `start`, which loads one bot, and then plays
 * the service: `answer` settles a waiting request and `push` sends an event. The order of the
 * answers matters, as many commands send a second request only after the first has been answered.
 */
import { TestBed } from '@angular/core/testing';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { Integration } from '@common/protocol/org-records';

import { AppsFacade } from './apps.facade';
import { WebhooksFacade } from './webhooks.facade';

/**
 * `theme` is a setting the client has no code for here. It shows whether unknown settings survive
 * an update.
 */
const BOT: Integration = {
  id: 'bot',
  name: 'Greeter',
  type: 'Bot',
  status: 'Enabled',
  catalogEntryId: null,
  configuration: {
    type: 'Bot',
    botEndpointUrl: 'https://bots.example/',
    theme: 'green',
    slashCommands: [{ command: '/hello', handlerType: 'Integration' }],
  },
  botUser: { userId: 'user-of-bot', name: 'Greeter', photoUrl: 'face.png' },
};

async function start() {
  const page = startSignedIn();
  // All three facades are created before any event is pushed, so their listeners are in place. The
  // cast gives back the types that `map` loses.
  const [orgs, apps, webhooks] = [OrgsFacade, AppsFacade, WebhooksFacade].map((type) =>
    TestBed.inject<unknown>(type),
  ) as [OrgsFacade, AppsFacade, WebhooksFacade];
  page.requests('/integrations')[0]?.flush([BOT]);
  await page.pass();
  // The message is spread last, so its own `type` replaces the empty one.
  const push = (message: object) => page.bus.publish('MessageReceived', { type: '', ...message });
  // Answers the first request found for the path and returns the body that the client had sent,
  // not the answer. Without such a request it returns undefined.
  const answer = async (path: string, body: object | null, status = 200) => {
    const [request] = page.requests(path);
    request?.flush(body, { status, statusText: 'x' });
    await page.pass();
    return request?.request.body as unknown;
  };
  return { ...page, orgs, apps, webhooks, push, answer };
}

// Keeps the silenced console of one test from reaching the next.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('gives the credentials of a new app even if the app itself cannot be read', async () => {
  const { apps, answer, feedback } = await start();
  // The failed read below is logged rather than thrown, and this keeps the test output quiet.
  vi.spyOn(console, 'error').mockReturnValue();
  const created = apps.createCustomIntegration({ type: 'IncomingWebhook', name: 'Builds' });
  await answer('/integrations', { integrationId: 'new', token: 'secret' });
  // This is the read that follows the creation. Its 404 must neither reject `created` nor show an
  // error.
  await answer('/integrations/new', null, 404);
  expect(await created).toEqual({ integrationId: 'new', token: 'secret' });
  expect(feedback.errors).toEqual([]);
});

it('asks for new credentials once at a time, or a dead token could stay on screen', async () => {
  const { apps, answer } = await start();
  const first = apps.regenerateToken('bot');
  // `first` is still waiting for its answer, so this call returns at once and sends nothing.
  expect(await apps.regenerateToken('bot')).toBeUndefined();
  await answer('/integrations/bot/token/regenerate', { token: 'new' });
  expect(await first).toEqual({ token: 'new' });
});

it('changes the configuration that the bot has by now, and keeps what it does not know', async () => {
  const { apps, answer } = await start();
  const commands = [{ command: '/by-somebody-else', handlerType: 'Integration' }];
  const current = { ...BOT, configuration: { ...BOT.configuration, slashCommands: commands } };
  // Not awaited, since the facade reads the bot once more after the update and that request stays
  // unanswered here.
  void apps.updateBotConfig('bot', () => ({ botEndpointUrl: 'https://new.example/' }));
  await answer('/integrations/bot', current);
  // The command comes from the fresh read and not from `BOT`, and only the endpoint is replaced.
  expect(await answer('/integrations/bot', null)).toEqual({
    configuration: {
      type: 'Bot',
      botEndpointUrl: 'https://new.example/',
      theme: 'green',
      slashCommands: commands,
    },
  });
});

it('follows the apps as the service tells of them, and says so to the chats', async () => {
  const { orgs, push, answer, bus } = await start();
  const changes = vi.fn();
  bus.on('IntegrationChanged').subscribe(changes);
  const bot = () => orgs.integrationsMap().get('bot');

  push({
    type: 'IntegrationUpdated',
    integrationId: 'bot',
    botUser: { userId: 'user-of-bot', name: 'Host' },
  });
  // The event named neither the status nor the photo, so both are kept.
  expect(bot()).toMatchObject({ status: 'Enabled', botUser: { name: 'Host', photoUrl: 'face.png' } });
  push({ type: 'IntegrationBotUserPhotoDeleted', integrationId: 'bot' });
  expect(bot()?.botUser?.photoUrl).toBeUndefined();
  push({ type: 'IntegrationUpdated', integrationId: 'unknown', name: 'Ghost' });
  // The update and the deleted photo count. The event for an app that isn't held adds nothing.
  expect(changes).toHaveBeenCalledTimes(2);

  push({ type: 'IntegrationCreated', integrationId: 'own', name: 'Own', catalogEntryId: null });
  // The event alone isn't enough for the list. The new app is read from the service first.
  await answer('/integrations/own', { ...BOT, id: 'own' });
  push({ type: 'IntegrationDeleted', integrationId: 'bot' });
  expect(orgs.integrations().map(({ id }) => id)).toEqual(['own']);
  // Creation and deletion add one each to the earlier two.
  expect(changes).toHaveBeenCalledTimes(4);
});

it('reads the webhooks of the shown app again, because events do not say whose they are', async () => {
  const { webhooks, push, answer } = await start();
  webhooks.shownAppId.set('a');
  void webhooks.loadWebhooks('a');
  await answer('/integrations/a/webhooks', []);
  push({ type: 'WebhookCreated', webhookId: 'of-another-app', name: 'Elsewhere' });
  // The old list stays until the new answer is there.
  expect(webhooks.webhooksOf('a')).toEqual([]);
  await answer('/integrations/a/webhooks', [{ id: 'mine' }]);
  expect(webhooks.webhooksOf('a')).toEqual([{ id: 'mine' }]);
  // A deletion takes effect without another answer from the service.
  push({ type: 'WebhookDeleted', webhookId: 'mine' });
  expect(webhooks.webhooksOf('a')).toEqual([]);
});
