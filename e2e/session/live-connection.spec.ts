import { expect, test } from '../support/fixtures';
import { chatLink } from '../support/left-bar';
import { expectLive, logOut, signIn } from '../support/signed-in';
import { startChannel } from '../support/start-channel';

test('a signed-in person stays connected through a reload and a lost network, until they log out', async ({
  page,
  service,
}) => {
  await signIn(page, service);
  await page.goto(service.url);
  await expectLive(page);
  await page.reload();
  await expectLive(page);

  await page.context().setOffline(true);
  await expect(page.getByText('Having trouble connecting')).toBeVisible();
  await page.context().setOffline(false);
  await expectLive(page);

  await logOut(page);
  await expect(page).toHaveURL(/\/login$/);
  await page.goto(service.url);
  await expect(page).toHaveURL(/\/login\?next_route=%2F$/);
});

test('what happens between the first answers and the live connection shows once that is open', async ({
  page,
  service,
}) => {
  const { id, spaceId, ann, ben, say } = await startChannel(service);
  const channels = `api/v1/orgs/[org]/spaces/${spaceId}/channels`;
  const create = async (channelName: string) => {
    const channel = { type: 'Private', name: channelName, memberUserIds: [ben.userId] };
    return (await ann.send('POST', channels, channel)).headers.get('Location')?.split('/').at(-1);
  };
  const closed = await create('soon-closed');
  await say(ann, 'before');

  const { promise: mayConnect, resolve: connect } = Promise.withResolvers<void>();
  await page.routeWebSocket(/id_token=/, async (socket) => {
    await mayConnect;
    socket.connectToServer();
  });
  await signIn(page, service, 'ben@northwind.example');
  await page.goto(`${service.url}/${id}`);
  const message = page.locator('halvio-message');
  await expect(message.getByText('before')).toBeVisible();
  await expect(chatLink(page, 'soon-closed')).toBeVisible();

  await ann.send('PATCH', `${channels}/${id}`, { name: 'renamed' });
  await ann.send('POST', `${channels}/${closed}/archive`);
  await create('just-created');
  await say(ann, 'meanwhile');
  connect();
  await expect(chatLink(page, 'renamed')).toBeVisible();
  await expect(chatLink(page, 'just-created')).toBeVisible();
  await expect(chatLink(page, 'soon-closed')).toBeHidden();
  await expect(message.getByText('meanwhile')).toBeVisible();
});
