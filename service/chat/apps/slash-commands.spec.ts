/*
 * Sends slash commands to a running service over HTTP and checks the answers, the messages stored
 * for everybody and the events that single people hear. One service, one space and one bot last
 * for the whole run, and a new channel with both people and the bot is made before each test. The
 * bot's status, its address and its handler in `service.context.apps` are shared, so the tests
 * that replace them put them back at their end.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';

import type { Integration, SlashCommand } from '@common/protocol/org-records';

import { RunningService } from '../../service';
import { startForTest } from '../../testing';
import { TestPerson, idOf } from '../testing';
import { DEPLOY_BOT_URL } from './deploy-bot';

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let bot: Integration;
let space: string;
let channel: string;

const commandsOf = (chatPath: string) => `channels/${idOf(chatPath)}/slashCommands`;
/**
 * The response tells only whether the command was carried out. What the app says arrives as an
 * event, so tests look for it in `heardOf`.
 */
const give = (person: TestPerson, command: string, text = '') =>
  person.send('POST', commandsOf(channel), { command, text });

beforeAll(async () => {
  service = await startForTest();
  [ann, ben] = await TestPerson.signInAll(service, 'ann', 'ben');
  // Takes the first integration of the list, which has to be the one that offers `/deploy` and
  // `/deploys`.
  [bot] = (await ann.caller.get<Integration[]>('adminapi/v1/orgs/[org]/integrations')) as [Integration];
  space = (await ann.send('POST', 'spaces', { name: 'Apps' })).id;
  await ann.send('POST', `spaces/${space}/memberships`, {
    userIdsToAdd: [ben.userId, bot.botUser?.userId],
  });
});
afterAll(() => service.close());

beforeEach(async () => {
  channel = await ann.makeChannel(space, { memberUserIds: [ben.userId, bot.botUser?.userId ?? ''] });
  // Empties the arrays in place: assigning a new one to the destructured `heard` would change only
  // the local name.
  [ann, ben].forEach(({ heard }) => (heard.length = 0));
});

it('offers the commands of enabled apps where their bot is a member', async () => {
  const names = async (path: string) => (await ann.get<SlashCommand[]>(path)).map(({ command }) => command);
  const all = ['/giphy', '/deploy', '/deploys'];
  expect([await names('slashCommands'), await names(commandsOf(channel))]).toEqual([all, all]);
  // The bot isn't in this channel, so its commands are missing, while the client's own command
  // doesn't depend on members.
  expect(await names(commandsOf(await ann.makeChannel(space)))).toEqual(['/giphy']);

  const setStatus = (status: string) =>
    service.context.db.run(
      `UPDATE integrations SET record = json_set(record, '$.status', ?) WHERE id = ?`,
      status,
      bot.id,
    );
  setStatus('Disabled');
  // The bot is still a member here: its status alone takes the commands away.
  expect([await names('slashCommands'), await names(commandsOf(channel))]).toEqual([['/giphy'], ['/giphy']]);
  expect((await give(ann, '/deploys')).status).toBe(404);
  // The client keeps this one to itself, so no app is asked.
  expect((await give(ann, '/giphy')).status).toBe(404);
  setStatus('Enabled');
});

it('answers whoever gave the command, and writes for everybody what the app has done', async () => {
  // The pattern ignores case and the answer writes the place in small letters, so "Staging" is
  // reported as "staging".
  expect((await give(ann, '/deploy', 'almanac 7.4.0 to Staging')).status).toBe(204);
  await expect.poll(() => ann.heardOf('EphemeralMessagePosted')).toHaveLength(1);
  expect(await ben.newest(channel)).toMatchObject({
    userId: bot.botUser?.userId,
    integrationId: bot.id,
    body: [{ text: 'Deployed **almanac 7.4.0** to staging.' }],
  });
  // An asterisk isn't allowed in a release and " to " is missing, so the bot explains the usage
  // and posts nothing. The list below therefore has one entry.
  await give(ann, '/deploy', '*everything*');
  await give(ann, '/deploys');
  await expect.poll(() => ann.heardOf('EphemeralMessagePosted')).toHaveLength(3);
  const [, refusal, list] = ann.heardOf('EphemeralMessagePosted');
  expect(refusal).toMatchObject({ variant: 'error', channelId: idOf(channel) });
  expect(list?.text).toMatch(/^- \d{4}-\d\d-\d\d: Deployed almanac 7\.4\.0 to staging$/);
  expect(ben.heardOf('EphemeralMessagePosted')).toEqual([]);
});

it('refuses strangers, those who may not post, unknown commands and floods', async () => {
  const alone = await ann.makeChannel(space, { memberUserIds: [bot.botUser?.userId ?? ''] });
  const command = { command: '/deploys', text: '' };
  expect((await ben.send('POST', commandsOf(alone), command)).status).toBe(404);
  expect((await give(ben, '/nothing')).status).toBe(404);
  // Ten commands are allowed within ten seconds, so 2 of 12 are refused. The unknown command above
  // took none of them, as the pace is checked after the command is found.
  const answers = await Promise.all(Array.from({ length: 12 }, () => give(ben, '/deploys')));
  expect(answers.filter(({ status }) => status === 429)).toHaveLength(2);
  // The limit holds for each person separately.
  expect((await give(ann, '/deploys')).status).toBe(204);

  await ann.send('PATCH', channel, { groupsThatCanPost: 'AdminsAndModerators' });
  // The right to post is checked before the pace, so this is a 403 although Ben has used up his
  // commands.
  expect((await give(ben, '/deploys')).status).toBe(403);
});

it('offers GIFs unless their app is there and disabled', async () => {
  const apps = 'adminapi/v1/orgs/[org]/integrations';
  const offers = async () =>
    (await ben.get<SlashCommand[]>(commandsOf(channel))).some(({ command }) => command === '/giphy');
  const isThere = await offers();
  const app = (await ann.caller.get<Integration[]>(apps)).find(({ name }) => name === 'Giphy');
  const change = async (method: string, status?: string) => {
    expect((await ann.caller.send(method, `${apps}/${app?.id}`, status && { status })).ok).toBe(true);
    return offers();
  };
  expect([isThere, await change('PUT', 'Disabled'), await change('PUT', 'Enabled')]).toEqual([
    true,
    false,
    true,
  ]);
  await change('PUT', 'Disabled');
  // Deleted while it is disabled: only an existing record with that status hides GIFs, so without
  // a record they are back.
  expect(await change('DELETE')).toBe(true);
});

it('takes no answer from an app that was removed while it was working', async () => {
  const { apps } = service.context;
  const works = apps.get(DEPLOY_BOT_URL);
  const { promise, resolve } = Promise.withResolvers<{ text: string }>();
  // Resolves once the app has been called. The bot is then removed after the first check of access
  // and before the second, which is the one under test.
  const asked = new Promise<void>((isAsked) => {
    apps.set(DEPLOY_BOT_URL, () => {
      isAsked();
      return promise;
    });
  });
  // Not awaited here, since the response comes only after `resolve` below.
  const waiting = give(ann, '/deploys');
  await asked;
  await ann.send('DELETE', `${channel}/memberships/${bot.botUser?.userId}`);
  resolve({ text: 'Too late' });
  expect((await waiting).status).toBe(404);
  if (works) {
    apps.set(DEPLOY_BOT_URL, works);
  }
});

it('says so when the app fails or stays silent, and works on meanwhile', async () => {
  const { apps } = service.context;
  const works = apps.get(DEPLOY_BOT_URL);
  apps.set(DEPLOY_BOT_URL, () => Promise.reject(new Error('down')));
  expect((await give(ann, '/deploys')).status).toBe(502);
  // This promise never settles, so the 502 has to come from a time limit. Ben's message gets
  // through meanwhile because no transaction stays open during the wait.
  apps.set(DEPLOY_BOT_URL, () => new Promise(() => undefined));
  const waiting = give(ann, '/deploys');
  expect((await ben.post(channel, 'meanwhile')).status).toBe(204);
  expect((await waiting).status).toBe(502);
  expect(ann.heardOf('EphemeralMessagePosted')).toEqual([]);
  if (works) {
    apps.set(DEPLOY_BOT_URL, works);
  }
});

it('never calls a bot on this machine, unless the service was started for that', async () => {
  const calls: unknown[] = [];
  const server = createServer((request, response) => {
    calls.push(request.url);
    response.end();
  });
  // Port 0 lets the system choose a free port.
  await once(server.listen(0), 'listening');
  const { port } = server.address() as AddressInfo;
  const setAddress = (address: string) =>
    service.context.db.run(
      `UPDATE integrations SET record = json_set(record, '$.configuration.botEndpointUrl', ?) WHERE id = ?`,
      address,
      bot.id,
    );
  await ann.caller.send('POST', `adminapi/v1/orgs/[org]/integrations/${bot.id}/token/regenerate`, {});
  for (const host of ['localhost', '127.0.0.1']) {
    setAddress(`http://${host}:${port}/api/bot`);
    expect((await give(ann, '/deploys')).status).toBe(502);
  }
  setAddress(DEPLOY_BOT_URL);
  server.close();
  // A 502 alone could also follow a request that went wrong, so the server's own list shows that
  // none arrived.
  expect(calls).toEqual([]);
});
