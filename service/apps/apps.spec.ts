/*
 * Runs a real service and checks over HTTP how apps behave: webhooks that post into channels, bots
 * that are called with signed requests, and apps from the catalog, some of which must be installed
 * first. The service, the space and the two main users are shared by the whole run, so an app that
 * one test leaves behind is still there for the next. Each test gets a new channel, which keeps
 * its messages apart. Events and calls to the bot arrive at a time of their own, so the tests poll
 * for them.
 */
import { createHmac } from 'node:crypto';
import { once } from 'node:events';
import { IncomingMessage, createServer } from 'node:http';
import { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';

import type {
  CreatedIntegration,
  IntegrationCatalogEntry,
  IntegrationCredentials,
  IntegrationInstallation,
  Webhook,
} from '@common/protocol/integration-records';
import type { Integration } from '@common/protocol/org-records';

import { TestPerson, idOf } from '../chat/testing';
import { RunningService } from '../service';
import { PIXEL_URL, startForTest } from '../testing';

const APPS = 'adminapi/v1/orgs/[org]/integrations';

let service: RunningService;
let ann: TestPerson;
let mara: TestPerson;
let space: string;
let channel: string;

beforeAll(async () => {
  // The bot in these tests listens on localhost, hence the option.
  service = await startForTest({ allowLocalBots: true });
  [ann, mara] = await TestPerson.signInAll(service, 'ann', 'mara');
  space = await ann.makeSpace('Apps', mara);
});
afterAll(() => service.close());

beforeEach(async () => {
  channel = await ann.makeChannel(space, { memberUserIds: [mara.userId] });
});

/**
 * Parses the answer without looking at its status, so it suits only requests that are meant to
 * succeed. Tests of refusals send theirs directly.
 */
const make = async <T = CreatedIntegration>(body: object, path = APPS): Promise<T> =>
  (await (await ann.caller.send('POST', path, body)).json()) as T;
const appOf = (id: string, person = ann) => person.caller.get<Integration>(`${APPS}/${id}`);

/**
 * Sends as an app, with a token instead of a user's session. A string goes out unchanged, which
 * allows bodies that aren't JSON. No content type is set for JSON, so fetch labels the text as
 * text/plain.
 */
const post = (path: string, token: string, body: unknown, headers = {}) =>
  fetch(`${service.url}/api/${path}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, ...headers },
    body: typeof body === 'string' ? body : JSON.stringify(body),
  });

describe('webhooks', () => {
  let app: CreatedIntegration;
  let hook: string;

  const makeHook = async (targetId = idOf(channel), person = ann) => {
    const path = `${APPS}/${app.integrationId}/webhooks`;
    const body = { name: 'Builds', targetType: 'Channel', targetId, action: 'PostMessage' };
    const response = await person.caller.send('POST', path, body);
    // The new id is the last part of the Location header. A refused request has none, and the id
    // is then empty.
    return { status: response.status, id: response.headers.get('Location')?.split('/').pop() ?? '' };
  };

  // A new app for each test, so that a disabled app or a replaced token doesn't reach the next
  // one.
  beforeEach(async () => {
    app = await make({ type: 'IncomingWebhook', name: 'Build server' });
    hook = (await makeHook()).id;
  });

  it('post like any member, under the name of the app, even without a content type', async () => {
    expect((await post(`hooks/${hook}`, app.token, { text: '**Build 7** passed' })).status).toBe(204);
    const { botUser } = await appOf(app.integrationId);
    expect(botUser?.name).toBe('Build server');
    expect(await mara.newest(channel)).toMatchObject({
      userId: botUser?.userId,
      integrationId: app.integrationId,
      body: [{ text: '**Build 7** passed' }],
    });
    // The body starts with a byte order mark, which JSON.parse would refuse; the service has to
    // take it off first.
    expect((await post(`hooks/${hook}`, app.token, '\uFEFF{"text":"**Build 7** passed"}')).status).toBe(204);
    await expect.poll(() => mara.heardOf('MessagePostedV2').at(-1)?.message.chatId).toBe(idOf(channel));
  });

  it('tell strangers nothing, not even which addresses exist', async () => {
    // A wrong token, an unknown hook, and both at once. The first also sends a broken body and
    // still has to get 401, so the token must be judged before the body is parsed.
    const answers = await Promise.all([
      post(`hooks/${hook}`, 'wrong', 'no JSON'),
      post('hooks/unknown', app.token, { text: 'hello' }),
      post('hooks/unknown', '', { text: 'hello' }),
    ]);
    expect(new Set(answers.map(({ status }) => status))).toEqual(new Set([401]));
    // The texts have to be equal too, since a different wording would give away which hook exists.
    expect(new Set(await Promise.all(answers.map((answer) => answer.text()))).size).toBe(1);
    // With the right token the body counts: broken JSON, a list, a missing text, a blank one and a
    // number are all refused.
    for (const body of ['no JSON', '[]', {}, { text: ' ' }, { text: 7 }]) {
      expect((await post(`hooks/${hook}`, app.token, body)).status).toBe(400);
    }
  });

  it('stop while they or their app are disabled, and take only the newest token', async () => {
    const path = `${APPS}/${app.integrationId}`;
    const speak = async (token = app.token) => (await post(`hooks/${hook}`, token, { text: 'hi' })).status;
    // Switches off first the app, then the hook alone. Posting again after each proves that the
    // refusal came from that switch and that enabling takes it back.
    for (const target of [path, `${path}/webhooks/${hook}`]) {
      await ann.caller.send('PUT', target, { status: 'Disabled' });
      expect(await speak()).toBe(403);
      await ann.caller.send('PUT', target, { status: 'Enabled' });
      expect(await speak()).toBe(204);
    }
    const { token } = await make<IntegrationCredentials>({}, `${path}/token/regenerate`);
    // The old token is tried first and has to fail, although the hook and its app are both
    // enabled.
    expect([await speak(), await speak(token)]).toEqual([401, 204]);
  });

  it('go only where their admin can read, and keep a target that another admin chose', async () => {
    const ben = await TestPerson.signIn(service, 'ben@northwind.example');
    // The second admin may manage apps but isn't a member of this channel, so it can't become a
    // target of theirs.
    expect((await makeHook(idOf(channel), ben)).status).toBe(404);
    const path = `${APPS}/${app.integrationId}/webhooks/${hook}`;
    // Sends no target, so the hook keeps the one it has, even though this admin couldn't choose
    // it.
    expect((await ben.caller.send('PUT', path, { name: 'Renamed' })).status).toBe(204);
    expect(await ben.caller.get<Webhook>(path)).toMatchObject({ name: 'Renamed', targetId: idOf(channel) });
    expect((await mara.caller.send('GET', `${APPS}/${app.integrationId}/webhooks`)).status).toBe(403);
  });
});

describe('bots', () => {
  // Filled by the server below and emptied by next and beforeEach. The tests take requests out in
  // order, so what is left over shows a call that nobody expected.
  const received: { body: string; signature: unknown }[] = [];
  let reply: string | undefined;
  const server = createServer(async (request, response) => {
    received.push({ body: await textOf(request), signature: request.headers['x-halvio-signature'] });
    // Without a reply the bot answers 204 and says nothing; a test that wants an answer sets reply
    // before it triggers the call.
    response.writeHead(reply === undefined ? 204 : 200).end(reply);
  });
  let bot: CreatedIntegration;
  let botUserId: string;

  beforeAll(async () => {
    // Port 0 lets the system choose a free one, which is known only once the server is listening.
    await once(server.listen(0), 'listening');
    const botEndpointUrl = `http://localhost:${(server.address() as AddressInfo).port}/api/bot`;
    const slashCommands = [{ command: '/hello', description: 'Say hello', handlerType: 'Integration' }];
    // The service doesn't know theme; a later test checks that it is kept.
    const configuration = { type: 'Bot', botEndpointUrl, slashCommands, theme: 'green' };
    bot = await make({ type: 'Bot', name: 'Greeter', configuration });
    botUserId = (await appOf(bot.integrationId)).botUser?.userId ?? '';
    await ann.send('POST', `spaces/${space}/memberships`, { userIdsToAdd: [botUserId] });
  });
  afterAll(() => server.close());
  beforeEach(async () => {
    // Empties the same array instead of making a new one, since the server's handler goes on
    // writing to it.
    received.length = 0;
    reply = undefined;
    // The channel is new for each test, so the bot has to join again. Its membership in the space
    // lasts from beforeAll.
    await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [botUserId] });
  });

  // Waits for the oldest request not yet looked at and takes it out. The signature is an HMAC with
  // SHA-256 over the body as text, so it is compared before the parsing; JSON written anew might
  // differ in its bytes.
  const next = async () => {
    await expect.poll(() => received.length).toBeGreaterThan(0);
    const { body, signature } = received.shift() ?? { body: '' };
    expect(signature).toBe(
      createHmac('sha256', bot.signingSecret ?? '')
        .update(body)
        .digest('hex'),
    );
    return JSON.parse(body) as Record<string, unknown>;
  };

  it('get signed commands and mentions, and answer in the channel', async () => {
    // The two fields go different ways: text reaches only the person who gave the command, message
    // is posted for the whole channel.
    reply = JSON.stringify({ text: 'Only for you', message: 'Hello everybody' });
    const invoked = await mara.send('POST', `channels/${idOf(channel)}/slashCommands`, {
      command: '/hello',
      text: 'there',
    });
    expect(invoked.status).toBe(204);
    expect(await next()).toMatchObject({
      type: 'SlashCommand',
      command: '/hello',
      text: 'there',
      channelId: idOf(channel),
      user: { id: mara.userId, name: 'Mara Okafor' },
    });
    expect(await ann.newest(channel)).toMatchObject({
      userId: botUserId,
      body: [{ text: 'Hello everybody' }],
    });
    await expect.poll(() => mara.heardOf('EphemeralMessagePosted').at(-1)?.text).toBe('Only for you');

    // Must not reach the bot. If it did, next would return this message first and the check for
    // the mention would fail.
    await mara.post(channel, 'nobody is meant');
    await mara.post(channel, `<@${botUserId}|Greeter> how are you?`);
    const mention = await next();
    expect(mention).toMatchObject({ type: 'Mention', text: `<@${botUserId}|Greeter> how are you?` });

    // The bot gets a complete address to answer to, while post puts the service's address and
    // /api/ in front itself.
    const postUrl = String(mention['postUrl']).replace(`${service.url}/api/`, '');
    // The bot names itself here, and the empty list at the end expects that its own message
    // doesn't call it again.
    expect((await post(postUrl, bot.token, { text: `Fine, <@${botUserId}|Greeter>` })).status).toBe(204);
    expect(await mara.newest(channel)).toMatchObject({ integrationId: bot.integrationId });
    expect(received).toEqual([]);
  });

  it('hear once of a message that names them only after an edit', async () => {
    await mara.post(channel, 'how are you?');
    const { id } = await mara.newest(channel);
    const edit = (text: string) =>
      mara.send('PUT', `${channel}/messages/${id}`, { body: [{ type: 'TextMessageBlock', text }] });
    await edit(`<@${botUserId}|Greeter> how are you?`);
    expect(await next()).toMatchObject({ type: 'Mention', messageId: id });
    // The bot was named before this edit already, so no second call may follow. The next message
    // proves it: were there a call for the edit, it would come first and lack the words 'And you'.
    await edit(`<@${botUserId}|Greeter> how are you today?`);
    await mara.post(channel, `And you, <@${botUserId}|Greeter>?`);
    expect(await next()).toMatchObject({ text: expect.stringContaining('And you') });
  });

  it('can do nothing but write into their channels', async () => {
    const elsewhere = idOf(await ann.makeChannel(space));
    const speak = (id: string, token = bot.token) =>
      post(`bots/channels/${id}/messages`, token, { text: 'hi' });
    // Four refusals with different reasons: a channel the bot isn't in gives 404, a wrong token
    // 401, its token on the API for users 401, and a channel where only admins and moderators may
    // post 403.
    expect((await speak(elsewhere)).status).toBe(404);
    expect((await speak(idOf(channel), 'wrong')).status).toBe(401);
    const headers = { Authorization: `Bearer ${bot.token}` };
    const read = await fetch(`${service.url}/api/v1/orgs/${ann.caller.orgId}/spaces`, { headers });
    expect(read.status).toBe(401);
    await ann.send('PATCH', channel, { groupsThatCanPost: 'AdminsAndModerators' });
    expect((await speak(idOf(channel))).status).toBe(403);
  });

  it('keep unknown fields of their configuration, and show their address only to admins', async () => {
    const { configuration } = await appOf(bot.integrationId);
    expect(configuration).toMatchObject({
      theme: 'green',
      botEndpointUrl: expect.stringContaining('/api/bot'),
    });
    // The same app read by a member who can't manage apps: the configuration comes without the
    // address.
    expect((await appOf(bot.integrationId, mara)).configuration).not.toHaveProperty('botEndpointUrl');
    expect((await mara.caller.send('PUT', `${APPS}/${bot.integrationId}`, { configuration })).status).toBe(
      403,
    );
  });

  it('are refused with texts for each field, and with the app that has a command already', async () => {
    // Gives back the status and the parsed body together. The comparisons fix the exact set of
    // paths, while any text will do, so the wording can change without breaking them.
    const refusal = async (configuration: object, name = 'Other') => {
      const response = await ann.caller.send('POST', APPS, { type: 'Bot', name, configuration });
      return [response.status, await response.json()];
    };
    const botEndpointUrl = 'https://bots.example/api/bot';
    const command = { command: '/deploy', description: 'Again' };
    expect(await refusal({ botEndpointUrl: 'ftp://bots.example' })).toEqual([
      400,
      { 'configuration.botEndpointUrl': [expect.any(String)] },
    ]);
    expect(await refusal({ botEndpointUrl }, ' ')).toEqual([400, { name: [expect.any(String)] }]);
    // Both faults of one command come back in a single answer: the capital letter breaks the
    // pattern, and the empty description breaks the rule that there has to be one.
    expect(await refusal({ botEndpointUrl, slashCommands: [{ command: '/Big', description: '' }] })).toEqual([
      400,
      {
        'configuration.slashCommands[0].command': [expect.any(String)],
        'configuration.slashCommands[0].description': [expect.any(String)],
      },
    ]);
    // Relies on the org having an enabled app called Deploy Bot with this command from the start;
    // the tests here don't make it.
    expect(await refusal({ botEndpointUrl, slashCommands: [command] })).toEqual([
      409,
      { error: 'SlashCommandConflict', command: '/deploy', conflictingIntegrationName: 'Deploy Bot' },
    ]);
    // Nothing of a refused bot is left.
    const names = (await ann.caller.get<Integration[]>(APPS)).map(({ name }) => name);
    expect(names).not.toContain('Other');
  });

  it('change their name and face for everybody, and leave with their app', async () => {
    const { integrationId } = await make({
      type: 'Bot',
      name: 'Guest',
      configuration: { botEndpointUrl: 'https://bots.example/' },
    });
    const path = `${APPS}/${integrationId}`;
    // Two separate changes, so that the check below also proves that changing the colour leaves
    // the new name alone.
    await ann.caller.send('PUT', path, { botUser: { name: 'Host' } });
    await ann.caller.send('PUT', path, { botUser: { avatarColor: 7 } });
    // 7 is accepted and 8 refused; the refused change must leave the 7 in place.
    expect((await ann.caller.send('PUT', path, { botUser: { avatarColor: 8 } })).status).toBe(400);
    await ann.caller.send('POST', `${path}/botUser/photo`, { imageData: PIXEL_URL });
    const { botUser } = await appOf(integrationId);
    expect(botUser).toMatchObject({
      name: 'Host',
      avatarColor: 7,
      photoUrl: expect.stringMatching(/version=1$/),
    });
    expect((await ann.caller.send('DELETE', path)).status).toBe(204);
    expect((await ann.caller.send('GET', path)).status).toBe(404);
    // The bot's user has to go with the app, not just the app itself.
    expect((await ann.caller.send('GET', `adminapi/v1/orgs/[org]/users/${botUser?.userId}`)).status).toBe(
      404,
    );
  });
});

it('adds each app of the catalog once', async () => {
  const entryOf = async () =>
    (await ann.caller.get<IntegrationCatalogEntry[]>(`${APPS}/catalog`)).find(
      ({ id }) => id === 'monitoring',
    );
  // The catalog entry starts as not enabled, so no other test in this run may add it before.
  expect(await entryOf()).toMatchObject({ type: 'IncomingWebhook', isEnabledForOrg: false });
  const { token } = await make({ catalogEntryId: 'monitoring' });
  expect(token).toEqual(expect.any(String));
  expect(await entryOf()).toMatchObject({ isEnabledForOrg: true });
  expect((await ann.caller.send('POST', APPS, { catalogEntryId: 'monitoring' })).status).toBe(400);
  expect((await mara.caller.send('POST', APPS, { catalogEntryId: 'giphy' })).status).toBe(403);
});

// Signs in to another org, so nothing here depends on the apps that the tests above leave behind.
it('works with an app that has to be installed once its own page has allowed that', async () => {
  const kaya = await TestPerson.signIn(service, 'kaya@lantern.example', 'Lantern Studio');
  const answer = await kaya.caller.send('POST', APPS, { catalogEntryId: 'timesheets' });
  const { integrationId, installUrl } = (await answer.json()) as IntegrationInstallation;
  const path = `${APPS}/${integrationId}`;
  const status = async () => (await appOf(integrationId, kaya)).status;
  // Answers the install page as its form would. The redirect isn't followed, so that its target
  // can be read; without a target the status is returned, as for the used link below.
  const decide = async (url: string, decision: string) => {
    const body = new URLSearchParams({ answer: decision });
    const response = await fetch(url, { method: 'POST', body, redirect: 'manual' });
    return response.headers.get('Location')?.replace(service.url, '') ?? response.status;
  };
  expect((await fetch(installUrl)).status).toBe(200);
  // While the installation is pending, an admin can't get around the app's page by enabling it
  // directly.
  expect((await kaya.caller.send('PUT', path, { status: 'Enabled' })).status).toBe(400);
  const page = `/settings/integrations/${integrationId}`;
  // The elements run in order, so the status is read only after the decision has been made.
  expect([await decide(installUrl, 'deny'), await status()]).toEqual([
    `${page}?install=error`,
    'PendingInstall',
  ]);
  // The refusal has used up the link, so allowing through the same one fails, and a new one has to
  // be asked for.
  expect(await decide(installUrl, 'allow')).toBe(410);

  const again = (await (await kaya.caller.send('POST', `${path}/install`, {})).json()) as {
    installUrl: string;
  };
  expect([await decide(again.installUrl, 'allow'), await status()]).toEqual([page, 'Enabled']);
});

async function textOf(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) {
    chunks.push(chunk as Buffer);
  }
  // Joined before decoding, since a character of several bytes may be split between two chunks.
  return Buffer.concat(chunks).toString('utf8');
}
