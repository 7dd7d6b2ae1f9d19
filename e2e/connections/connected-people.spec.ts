import { signInForTest } from '../../service/testing';
import { chatNamed, composer, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { expectLive } from '../support/signed-in';
import { seeToast } from '../support/toast';

const LIST = 'adminapi/v1/orgs/[org]/externalConnections';

const NO_DIRECT_MESSAGES = /^The connection between the organizations doesn.t allow direct messages\.$/;

test('somebody of a connected org visits, writes, and is out as soon as one org wants it', async ({
  openAs,
  service,
}) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const kaya = await signInForTest(service, 'kaya@lantern.example', 'Lantern Studio');
  const { userId } = await signInForTest(service, 'yusuf@lantern.example');
  const [{ id = '' } = {}] = await ann.get<{ id?: string }[]>(LIST);
  const [mara, yusuf] = [await openAs('mara@northwind.example'), await openAs('yusuf@lantern.example')];
  await Promise.all([expectLive(mara), expectLive(yusuf)]);

  await ann.send('POST', `${LIST}/${id}/memberships`, { userIds: [userId] });
  const [proposal] = await kaya.get<{ id: string }[]>(`${LIST}/${id}/amendments`);
  await kaya.send('POST', `${LIST}/${id}/amendments/${proposal?.id}/accept`, {});
  await yusuf.getByRole('button', { name: 'Northwind Labs' }).click();
  await expect(yusuf.getByText('No channels or direct messages have been started.')).toBeVisible();

  const visitor = await signInForTest(service, 'yusuf@lantern.example', 'Northwind Labs');
  const channel = chatNamed(service, 'autumn-release');
  const space = `api/v1/orgs/[org]/spaces/${channel.space_id}`;
  for (const place of [space, `${space}/channels/${channel.id}`]) {
    await ann.send('POST', `${place}/memberships`, { userIdsToAdd: [visitor.userId] });
  }
  const host = await signInForTest(service, 'mara@northwind.example');
  const talk = await host.send('POST', 'api/v1/orgs/[org]/internalchats', {
    type: 'Direct',
    memberUserIds: [visitor.userId],
  });
  for (const page of [mara, yusuf]) {
    await page.goto(`${service.url}/${talk.headers.get('Location')?.split('/').at(-1)}`);
    await expect(composer(page)).toBeVisible();
  }
  await ann.send('PUT', `${LIST}/${id}/allowDirectMessages`, false);
  await expect(yusuf.getByRole('heading', { name: 'announcements', exact: true })).toBeVisible();
  await expect(mara.getByText(NO_DIRECT_MESSAGES)).toHaveCount(1);
  await mara.getByRole('button', { name: 'Call', exact: true }).click();
  await expect(mara.getByText(NO_DIRECT_MESSAGES)).toHaveCount(2);

  await yusuf.getByRole('link', { name: 'autumn-release' }).click();
  await mara.goto(`${service.url}/${channel.id}`);
  await write(yusuf, 'Hello from the studio');
  await expect(row(mara, 'Hello from the studio')).toContainText('Yusuf Demir');
  await composer(yusuf).pressSequentially('And another');
  const members = await kaya.get<{ id: string; userId: string }[]>(`${LIST}/${id}/memberships`);
  const membership = members.find((one) => one.userId === userId);
  await kaya.send('DELETE', `${LIST}/${id}/memberships/${membership?.id}`);
  await seeToast(yusuf, 'You can no longer visit Northwind Labs.');
  await expect(yusuf.getByRole('heading', { name: 'front-desk', exact: true })).toBeVisible();
  await expect(row(mara, 'Hello from the studio')).toContainText('Deleted User');
});

test('whose connection ends while their computer sleeps is taken home when it wakes up', async ({
  openAs,
  service,
}) => {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const [{ id = '' } = {}] = await ann.get<{ id?: string }[]>(LIST);
  const kaya = await openAs('kaya@lantern.example');
  await kaya.getByRole('button', { name: 'Northwind Labs' }).click();
  await expect(kaya.getByRole('heading', { name: 'design', exact: true })).toBeVisible();
  await expectLive(kaya);
  await kaya.context().setOffline(true);
  await expect(kaya.getByText('Having trouble connecting')).toBeVisible();
  await ann.send('DELETE', `${LIST}/${id}`);
  await kaya.context().setOffline(false);
  await seeToast(kaya, 'You can no longer visit Northwind Labs.');
  await expect(kaya.getByRole('heading', { name: 'front-desk', exact: true })).toBeVisible();
});
