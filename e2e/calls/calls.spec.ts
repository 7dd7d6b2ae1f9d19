import { Page } from '@playwright/test';

import { signInForTest } from '../../service/testing';
import { call, devicesOf, loudness, pictureTime, watchCalls } from '../support/call-page';
import { chatNamed, header } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';

const ANN = 'ann@northwind.example';
const BEN = 'ben@northwind.example';

const startCall = (page: Page) => header(page).getByRole('button', { name: 'Call', exact: true }).click();
const leaveCall = (page: Page) => call(page).getByRole('button', { name: 'Leave' }).click();
const newestCall = (page: Page) =>
  page.locator('halvio-message', { has: page.locator('halvio-call-message') }).last();

// Two browsers with pictures and sound take their time on a busy machine.
test.describe.configure({ timeout: 240_000 });

test('people see each other call in a channel, join, talk, and go on while they open a panel', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'autumn-release');
  const [ann, ben] = await Promise.all([openAs(ANN, `/${id}`), openAs(BEN, `/${id}`)]);
  await Promise.all([startCall(ann), watchCalls(ben)]);
  await call(ann).getByRole('button', { name: 'Toggle Camera' }).click();

  await header(ben).getByRole('button', { name: 'Join Call, people in it: 1' }).click();
  await expect.poll(() => pictureTime(ben), { timeout: 60_000 }).toBeGreaterThan(0);
  await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
  await expect(newestCall(ann)).toContainText('You and Ben Sato are in a call.');

  const picture = await call(ben).locator('video').elementHandle();
  await ben.getByRole('link', { name: 'random' }).click({ button: 'right' });
  await ben.getByRole('menuitem', { name: 'Open in Split View' }).click();
  await expect.poll(async () => (await call(ben).boundingBox())?.width).toBeLessThan(400);
  const before = await pictureTime(ben);
  await expect.poll(() => pictureTime(ben)).toBeGreaterThan(before);
  expect(await picture?.evaluate((video) => video.isConnected)).toBe(true);
  const panel = ben.getByRole('complementary', { name: 'Split View' });
  const room = async () => {
    const [window, side] = await Promise.all([call(ben).boundingBox(), panel.boundingBox()]);
    return window && side && side.x - window.x - window.width;
  };
  await expect.poll(room).toBeGreaterThan(0);
  // The panel now lies above the page, where a click elsewhere closes it.
  await ben.setViewportSize({ width: 1000, height: 720 });
  await expect(panel).toHaveClass(/floating/);
  await call(ben).getByRole('button', { name: 'Toggle Microphone' }).click();
  await expect(panel.getByRole('heading', { name: 'random', exact: true })).toBeVisible();

  await leaveCall(ben);
  await expect(call(ben)).toBeHidden();
  expect(await devicesOf(ben)).toEqual({ opened: 1, on: 0 });
  await expect(header(ann).getByRole('button', { name: 'Call Options 1' })).toBeVisible();
  await leaveCall(ann);
  await expect(newestCall(ben)).toContainText('Call ended');
});

test('a direct call rings wherever the other person is, until they decline or the caller gives up', async ({
  openAs,
  service,
}) => {
  const { userId } = await signInForTest(service, BEN);
  const chat = { type: 'Direct', memberUserIds: [userId] };
  const answer = await (
    await signInForTest(service, ANN)
  ).send('POST', 'api/v1/orgs/[org]/internalchats', chat);
  const id = answer.headers.get('Location')?.split('/').at(-1);
  const [ann, ben] = await Promise.all([openAs(ANN, `/${id}`), openAs(BEN)]);
  const ringer = ben.getByRole('alert').filter({ hasText: 'Join Call' });
  await startCall(ann);
  await expect(ringer).toContainText('Ann Keller');
  await ringer.getByRole('button', { name: 'Decline' }).click();
  await expect(ringer).toBeHidden();
  await leaveCall(ann);
  await expect(newestCall(ann)).toContainText('Ben Sato declined the call from you.');

  await startCall(ann);
  await expect(ringer).toBeVisible();
  await leaveCall(ann);
  await expect(ringer).toBeHidden();
  await expect(newestCall(ann)).toContainText('Call missed');
});

test('a link to a call only rings, and whoever leaves without a connection is out at once', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'autumn-release');
  const [ann, ben] = await Promise.all([openAs(ANN, `/${id}`), openAs(BEN)]);
  await startCall(ann);
  await expect(header(ben).getByRole('button', { name: 'Join Call' })).toBeVisible();
  const callId = service.context.db.get<{ id: string }>('SELECT id FROM calls ORDER BY rowid DESC')?.id;
  await ben.goto(`${service.url}/${id}?halvioCallId=${callId}&halvioCallChannelId=${id}&autoAcceptCall=1`);
  await watchCalls(ben);
  const ringer = ben.getByRole('alert').filter({ hasText: 'Join Call' });
  await expect(ringer).toContainText('autumn-release');
  await expect(ben).toHaveURL(`${service.url}/${id}`);
  expect(await devicesOf(ben)).toEqual({ opened: 0, on: 0 });

  await ben.getByRole('button', { name: 'Northwind Labs' }).click();
  await expect(ben.getByRole('dialog', { name: 'Organization' })).toBeVisible();
  await ringer.getByRole('button', { name: 'Join' }).click();
  await expect.poll(() => devicesOf(ben)).toEqual({ opened: 1, on: 1 });
  // The panel doesn't hide the call.
  await expect(call(ben)).toBeVisible();
  await ben.context().setOffline(true);
  await leaveCall(ben);
  await expect(call(ben)).toBeHidden();
  expect(await devicesOf(ben)).toEqual({ opened: 1, on: 0 });
  await ben.context().setOffline(false);
  await expect(ben.getByText('Having trouble connecting')).toBeHidden({ timeout: 60_000 });
  await header(ben).getByRole('button', { name: 'Join Call' }).click();
  await expect(call(ben)).toContainText('Call with 2 participants');
});

test('somebody in a call rings a colleague, who joins that call and nothing else', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'pricing');
  const [ann, mara] = await Promise.all([openAs(ANN, `/${id}`), openAs('mara@northwind.example')]);
  const choosePeople = async (name: string) => {
    await call(ann).getByRole('button', { name: 'Participants' }).click();
    await ann.getByRole('button', { name: 'Add people' }).click();
    await expect(ann.getByRole('combobox', { name: 'Add people' })).toBeFocused();
    await ann.keyboard.type(name);
  };
  await startCall(ann);
  await choosePeople('Mara');
  await ann.getByRole('option', { name: 'Mara Okafor' }).click();
  await ann.getByRole('button', { name: 'Add to call' }).click();

  const ringer = mara.getByRole('alert').filter({ hasText: 'Ann Keller invited you to a call' });
  await ringer.getByRole('button', { name: 'Join' }).click();
  await expect(call(mara)).toContainText('Call with 2 participants');
  await expect(mara.getByRole('link', { name: 'pricing' })).toBeHidden();

  // Whoever is there already can't be asked again.
  await choosePeople('a');
  await expect(ann.getByRole('option', { name: 'Ben Sato' })).toBeVisible();
  await expect(ann.getByRole('option', { name: 'Mara Okafor' })).toBeHidden();
});
