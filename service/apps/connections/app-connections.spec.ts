import { afterAll, beforeAll, expect, it } from 'vitest';

import type { IntegrationConnections } from '@common/protocol/integration-records';

import { RunningService } from '../../service';
import { TestCaller, TestSocket, signInForTest, startForTest } from '../../testing';

const MINE = 'adminapi/v1/orgs/[org]/me/integrationConnections';
const APPS = 'adminapi/v1/orgs/[org]/integrations';

let service: RunningService;
let ann: TestCaller;
let mara: TestCaller;
beforeAll(async () => {
  service = await startForTest();
  ann = await signInForTest(service, 'ann@northwind.example');
  mara = await signInForTest(service, 'mara@northwind.example');
});
afterAll(() => service.close());

const appOf = async (person: TestCaller) =>
  (await person.get<IntegrationConnections[]>(MINE))[0] as IntegrationConnections;
const ask = async () => {
  const { integrationId } = await appOf(ann);
  const answer = await ann.send('POST', `${APPS}/${integrationId}/connect`, {});
  return ((await answer.json()) as { connectUrl: string }).connectUrl;
};
const answer = async (url: string, fields: Record<string, string>) => {
  const response = await fetch(url, {
    method: 'POST',
    body: new URLSearchParams(fields),
    redirect: 'manual',
  });
  return `${response.status} ${new URL(response.headers.get('Location') ?? 'none:', url).search}`;
};

it('links an account at an app when its owner agrees, once for each request', async () => {
  const [own, other] = [await ann.listen(), await mara.listen()];
  const url = await ask();
  expect((await fetch(url)).status).toBe(200);
  expect((await appOf(ann)).connections).toEqual([]);
  expect(await answer(url, { answer: 'allow', account: ' ' })).toBe('400 ');
  expect(await answer(url, { answer: 'allow', account: 'ann.k' })).toBe('303 ?connect=success');
  expect([(await fetch(url)).status, await answer(url, { answer: 'allow', account: 'eve' })]).toEqual([
    410,
    '410 ',
  ]);

  const { integrationId, connections } = await appOf(ann);
  expect(connections).toMatchObject([{ externalAccountLabel: 'ann.k', status: 'Active' }]);
  expect((await appOf(mara)).connections).toEqual([]);
  const changesIn = ({ events }: TestSocket) =>
    events.filter(({ type }) => type === 'IntegrationConnectionChanged');
  await expect.poll(() => changesIn(own)).toMatchObject([{ integrationId }]);
  expect(changesIn(other)).toEqual([]);

  expect(await answer(await ask(), { answer: 'allow', account: 'second' })).toBe(
    '303 ?connect=error&reason=ConnectionLimitReached',
  );
  expect(await answer(await ask(), { answer: 'deny', account: '' })).toBe('303 ?connect=error');

  const path = `${APPS}/${integrationId}/connections/${connections[0]?.connectionId}`;
  expect((await mara.send('DELETE', path)).status).toBe(404);
  expect((await ann.send('DELETE', path)).status).toBe(204);
  expect((await appOf(ann)).connections).toEqual([]);
  own.close();
  other.close();
});

it('links nothing with an app that is switched off', async () => {
  const url = await ask();
  const { integrationId } = await appOf(ann);
  await ann.send('PUT', `${APPS}/${integrationId}`, { status: 'Disabled' });
  expect(await answer(url, { answer: 'allow', account: 'ann.k' })).toBe('410 ');
  expect((await ann.send('POST', `${APPS}/${integrationId}/connect`, {})).status).toBe(409);
  expect(await ann.get(MINE)).toEqual([]);
});
