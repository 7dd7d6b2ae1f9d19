import { Page } from '@playwright/test';

import type { CallTokenRecord } from '@common/protocol/call-records';

import { signInForTest } from '../../service/testing';
import { sitIn } from '../support/call-guest';
import {
  CHEAP_SCREEN,
  call,
  devicesOf,
  loudness,
  muteSpeaker,
  pictureTime,
  useSmallPictures,
  watchCalls,
} from '../support/call-page';
import { chatNamed, header } from '../support/conversation-page';
import { waitForScriptOf } from '../support/first-screen';
import { expect, test } from '../support/fixtures';
import { leftBar } from '../support/left-bar';
import { accountButton, expectLive } from '../support/signed-in';

const ANN = 'ann@northwind.example';
const BEN = 'ben@northwind.example';
const MARA = 'mara@northwind.example';

const startCall = (page: Page) => header(page).getByRole('button', { name: 'Call', exact: true }).click();
const leaveCall = (page: Page) => call(page).getByRole('button', { name: 'Leave' }).click();
const openSettings = async (page: Page) => {
  await accountButton(page).click();
  await page.getByRole('menuitem', { name: 'Account settings' }).click();
};
const newestCall = (page: Page) =>
  page.locator('halvio-message', { has: page.locator('halvio-call-message') }).last();
const idOf = ({ headers }: Response) => headers.get('Location')?.split('/').at(-1);
const tile = (page: Page, name: string) => call(page).getByRole('group', { name });

// Two browsers with pictures and sound take their time on a busy machine.
test.use({ contextOptions: CHEAP_SCREEN });
test.slow();

test('people see each other call in a channel, join, talk, and go on wherever the call is shown', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'autumn-release');
  const [ann, ben] = await Promise.all([openAs(ANN, `/${id}`), openAs(BEN, `/${id}`)]);
  await Promise.all([muteSpeaker(ann), watchCalls(ben), useSmallPictures(ann)]);
  await startCall(ann);
  await call(ann).getByRole('button', { name: 'Toggle Camera' }).click();

  await header(ben).getByRole('button', { name: 'Join Call, people in it: 1' }).click();
  await expect.poll(() => pictureTime(ben)).toBeGreaterThan(0);
  await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
  await expect(newestCall(ann)).toContainText('You and Ben Sato are in a call.');
  expect(await devicesOf(ben)).toEqual({ opened: 1, on: 1 });

  await test.step('in a window of its own and back, without a pause in the sound', async () => {
    // The new window waits for its scripts, and the call is heard meanwhile.
    const arrival = Promise.withResolvers<void>();
    await ben.context().route('**/*.js', async (route) => {
      await arrival.promise;
      await route.continue();
    });
    const opening = ben.waitForEvent('popup');
    await call(ben).getByRole('button', { name: 'Pop out call' }).click();
    const popOut = await opening;
    await expect(call(ben)).toBeHidden();
    await expect.poll(() => loudness(ben)).toBeGreaterThan(0.01);
    arrival.resolve();
    await expect.poll(() => pictureTime(popOut)).toBeGreaterThan(0);
    // The browser keeps no scripts while it has to ask for each of them here.
    await ben.context().unroute('**/*.js');

    await expect(tile(ann, 'Ben Sato').getByText('Microphone off')).toBeHidden();
    await call(popOut).getByRole('button', { name: 'Toggle Microphone', pressed: true }).click();
    await expect(tile(ann, 'Ben Sato').getByText('Microphone off')).toBeAttached();
    await expect(
      call(popOut).getByRole('button', { name: 'Toggle Microphone', pressed: false }),
    ).toBeVisible();

    // Loading it again doesn't lose the call.
    await popOut.reload();
    await expect.poll(() => pictureTime(popOut)).toBeGreaterThan(0);
    await expect(call(ben)).toBeHidden();

    // This closes the window, perhaps before it could tell of the click.
    const dock = call(popOut).getByRole('button', { name: 'Dock call' });
    await dock.evaluate((button: HTMLElement) => setTimeout(() => button.click()));
    await expect.poll(() => pictureTime(ben)).toBeGreaterThan(0);
    expect(popOut.isClosed()).toBe(true);
    await expect(call(ann)).toContainText('Call with 2 participants');
  });

  await test.step('above the page where a wide channel list or an open panel takes its room', async () => {
    const width = async () => (await call(ben).boundingBox())?.width;
    await leftBar(ben).getByRole('separator').press('ArrowRight');
    await expect.poll(width).toBeLessThan(400);
    await ben.setViewportSize({ width: 1280, height: 720 });
    await expect.poll(width).toBeGreaterThan(400);
    const picture = await call(ben).locator('video').elementHandle();
    await ben.getByRole('link', { name: 'random' }).click({ button: 'right' });
    await ben.getByRole('menuitem', { name: 'Open in Split View' }).click();
    await expect.poll(width).toBeLessThan(400);
    const before = await pictureTime(ben);
    await expect.poll(() => pictureTime(ben)).toBeGreaterThan(before);
    expect(await picture?.evaluate((video) => video.isConnected)).toBe(true);
    const panel = ben.getByRole('complementary', { name: 'Split View' });
    const room = async () => {
      const [window, side] = await Promise.all([call(ben).boundingBox(), panel.boundingBox()]);
      return window && side && side.x - window.x - window.width;
    };
    await expect.poll(room).toBeGreaterThan(0);
    // The panel now lies above the page, where a click elsewhere closes it. The call's buttons change their row while it
    // finds its place.
    await ben.setViewportSize({ width: 1000, height: 720 });
    await expect(panel).toHaveClass(/floating/);
    await call(ben).getByRole('heading').click();
    await expect(panel.getByRole('heading', { name: 'random', exact: true })).toBeVisible();
    await panel.getByRole('button', { name: 'Close', exact: true }).click();
  });

  await test.step('with its buttons in reach while another call rings', async () => {
    const mara = await signInForTest(service, MARA);
    const { userId } = await signInForTest(service, BEN);
    const chats = 'api/v1/orgs/[org]/internalchats';
    const chat = await mara.send('POST', chats, { type: 'Direct', memberUserIds: [userId] });
    const calls = `${chats}/${idOf(chat)}/calls`;
    const callId = idOf(await mara.send('POST', calls, { callType: 'VideoCall' }));
    await sitIn(service, (await mara.get<CallTokenRecord>(`${calls}/${callId}/token`)).token);
    const ringer = ben.getByRole('alert').filter({ hasText: 'Mara Okafor' });
    const room = async () => {
      const leave = call(ben).getByRole('button', { name: 'Leave' });
      const [card, button] = await Promise.all([ringer, leave].map((one) => one.boundingBox()));
      return card && button && card.y - button.y - button.height;
    };
    await expect.poll(room).toBeGreaterThan(0);
    await ringer.getByRole('button', { name: 'Decline' }).click();
    await expect(ringer).toBeHidden();
  });

  await test.step('above the settings, which cover the page', async () => {
    await openSettings(ben);
    // A screen reader tells only of the dialog.
    const control = (name: string) =>
      ben
        .locator('halvio-call-dock')
        .getByRole('button', { name, includeHidden: true })
        .filter({ visible: true });
    const microphone = control('Toggle Microphone');
    const isOn = await microphone.getAttribute('aria-pressed');
    await microphone.click();
    await expect(microphone).toHaveAttribute('aria-pressed', String(isOn !== 'true'));

    const dialog = ben.getByRole('dialog');
    // Shift and Tab lead to the last control that is there.
    await expect(dialog.getByRole('button', { name: 'Change Password' })).toBeVisible();
    await dialog.getByRole('button', { name: 'Close' }).press('Shift+Tab');
    await ben.keyboard.press('Tab');
    await expect(control('Move call')).toBeFocused();
    await microphone.focus();
    await ben.keyboard.press('Escape');
    await expect(dialog).toBeHidden();
    await expect(microphone).toBeFocused();

    // What somebody types next must not end in the chat behind the dialog.
    await openSettings(ben);
    await expect(dialog.locator(':focus')).toBeVisible();
    await control('Leave').press('Enter');
    await expect(call(ben)).toBeHidden();
    await expect(dialog.locator(':focus')).toBeVisible();
    await ben.keyboard.press('Escape');
  });

  await expect(call(ben)).toBeHidden();
  expect((await devicesOf(ben)).on).toBe(0);
  await expect(header(ann).getByRole('button', { name: 'Call Options 1' })).toBeVisible();
  await leaveCall(ann);
  await expect(newestCall(ben)).toContainText('Call ended');
});

test('a call rings at whoever is asked for, until they answer or the caller gives up', async ({
  openAs,
  service,
}) => {
  const caller = await signInForTest(service, ANN);
  const { userId } = await signInForTest(service, MARA);
  const chat = { type: 'Direct', memberUserIds: [userId] };
  await caller.send('POST', 'api/v1/orgs/[org]/internalchats', chat);
  const { id } = chatNamed(service, 'pricing');
  const [ann, mara] = await Promise.all([openAs(ANN, `/${id}`), openAs(MARA)]);
  await expectLive(mara);
  await Promise.all([ann, mara].map(muteSpeaker));

  const firstName = mara.getByRole('textbox', { name: 'First Name' });

  await test.step('in a call that runs, which they join and nothing else', async () => {
    await openSettings(mara);
    await firstName.fill('Maria');
    // A newer client is deployed: from now on, nothing more of hers can be loaded.
    await waitForScriptOf(mara, 'halvio-call-ringer');
    await waitForScriptOf(mara, 'halvio-call-dock');
    await mara.route('**/*.js*', (route) => route.fulfill({ status: 404 }));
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
    await mara.unroute('**/*.js*');
    await expect(mara.getByRole('link', { name: 'pricing' })).toBeHidden();
    // The settings make room for the call, and what was typed there isn't lost.
    await expect(firstName).toBeHidden();
    await openSettings(mara);
    await expect(firstName).toHaveValue('Maria');
    await mara.keyboard.press('Escape');

    // Whoever is there already can't be asked again.
    await choosePeople('a');
    await expect(ann.getByRole('option', { name: 'Ben Sato' })).toBeVisible();
    await expect(ann.getByRole('option', { name: 'Mara Okafor' })).toBeHidden();
    await ann.keyboard.press('Escape');
    await ann.keyboard.press('Escape');
    await Promise.all([leaveCall(ann), leaveCall(mara)]);
  });

  await test.step('directly', async () => {
    await ann.getByRole('button', { name: /^Messages/ }).click();
    await ann.getByRole('link', { name: 'Mara Okafor' }).click();
    const ringer = mara.getByRole('alert').filter({ hasText: 'Join Call' });
    await startCall(ann);
    await expect(ringer).toContainText('Ann Keller');
    const room = async () => {
      const [card, bar] = await Promise.all(
        [ringer, mara.locator('.input-area')].map((one) => one.boundingBox()),
      );
      return card && bar && bar.y - card.y - card.height;
    };
    // The composer stays in reach.
    await expect.poll(room).toBeGreaterThan(0);
    // The caller learns of it only before they leave.
    const declined = mara.waitForResponse('**/calls/rejections');
    await ringer.getByRole('button', { name: 'Decline' }).click();
    await expect(ringer).toBeHidden();
    await declined;
    await leaveCall(ann);
    await expect(newestCall(ann)).toContainText('Mara Okafor declined the call from you.');

    await startCall(ann);
    await expect(ringer).toBeVisible();
    await leaveCall(ann);
    await expect(ringer).toBeHidden();
    await expect(newestCall(ann)).toContainText('Call missed');
  });
});

test('a link to a call only rings, and whoever leaves without a connection is out at once', async ({
  openAs,
  service,
}) => {
  const { id, space_id } = chatNamed(service, 'autumn-release');
  const ann = await signInForTest(service, ANN);
  const callPath = `api/v1/orgs/[org]/spaces/${space_id}/channels/${id}/call`;
  await ann.send('POST', callPath, { callType: 'VideoCall' });
  const { token, callId } = await ann.get<CallTokenRecord>(`${callPath}/token`);
  await sitIn(service, token);

  const ben = await openAs(BEN, `/${id}?halvioCallId=${callId}&halvioCallChannelId=${id}&autoAcceptCall=1`);
  await Promise.all([watchCalls(ben), muteSpeaker(ben)]);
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
  await expect(ben.getByText('Having trouble connecting')).toBeHidden();
  await header(ben).getByRole('button', { name: 'Join Call' }).click();
  await expect(call(ben)).toContainText('Call with 2 participants');
});
