import { Page } from '@playwright/test';

import type { CallRoomEntrance, VisitorRequest } from '@common/protocol/call-room-records';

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
import { askToJoin, createRoom, openAsVisitor } from '../support/call-room';
import { expect, test } from '../support/fixtures';

const requests = (page: Page) => page.getByRole('list', { name: 'Visitors asking to join' });

// Two browsers with pictures and sound take their time on a busy machine.
test.use({ contextOptions: CHEAP_SCREEN });
test.slow();

test('a visitor knocks until somebody lets them in, and is out at once when they are removed', async ({
  openAs,
  service,
  takePage,
}) => {
  const roomId = await createRoom(service);
  const ann = await openAs('ann@northwind.example', `/?callRoom=${roomId}`);
  const visitor = await takePage();
  await openAsVisitor(visitor, service, roomId);

  await test.step('whoever is turned away can ask again', async () => {
    await askToJoin(visitor, 'Vera');
    await expect(visitor.getByRole('heading', { name: 'No one is in the call' })).toBeVisible();
    await muteSpeaker(ann);
    await ann.getByRole('button', { name: 'Join call' }).click();
    await expect(call(ann)).toBeVisible();

    await visitor.getByRole('button', { name: 'Ask again' }).press('Enter');
    await expect(visitor.getByRole('textbox', { name: 'Your Name' })).toHaveValue('Vera');
    await visitor.getByRole('button', { name: 'Ask To Join' }).press('Enter');
    await requests(ann).getByRole('button', { name: 'Deny Vera' }).click();
    await expect(visitor.getByRole('heading', { name: 'Request declined' })).toBeVisible();
  });

  await test.step('they get in also while their socket is down', async () => {
    // Cuts the socket of the next request, and keeps it from coming back.
    let isDown = true;
    await visitor.routeWebSocket(/id_token=/, (socket) => {
      if (isDown) {
        void socket.close();
      } else {
        socket.connectToServer();
      }
    });
    await visitor.getByRole('button', { name: 'Ask again' }).click();
    await visitor.getByRole('button', { name: 'Ask To Join' }).click();
    const news = 'You are in the call now. Your microphone is on.';
    const isTold = visitor.waitForFunction((text) => document.body.textContent.includes(text), news);
    await requests(ann).getByRole('button', { name: 'Allow Vera' }).click();
    await expect(call(visitor)).toBeFocused();
    await isTold;
    await expect(visitor.getByText(news)).not.toBeAttached();
    await call(visitor).getByRole('button', { name: 'Leave' }).click();
    await expect(visitor.getByRole('heading', { name: 'You left the call' })).toBeVisible();
    await expect(call(ann).getByRole('group', { name: 'Vera' })).toBeHidden();
    isDown = false;
  });

  await test.step('one of two lets them in, and the other removes them', async () => {
    const ben = await signInForTest(service, 'ben@northwind.example');
    const room = `api/v1/orgs/[org]/callRooms/${roomId}`;
    const entrance = await ben.send('POST', `${room}/join`);
    await sitIn(service, ((await entrance.json()) as CallRoomEntrance).token);
    await useSmallPictures(ann);
    await call(ann).getByRole('button', { name: 'Toggle Camera' }).click();

    await visitor.getByRole('button', { name: 'Ask again' }).click();
    await expect(visitor.getByLabel('Your camera preview')).toBeVisible();
    await watchCalls(visitor);
    await visitor.getByRole('button', { name: 'Ask To Join' }).click();
    await expect(requests(ann)).toContainText('Vera');
    const [request] = await ben.get<VisitorRequest[]>(`${room}/visitorRequests`);
    await ben.send('POST', `${room}/visitorRequests/${request?.requestId}/admit`);
    await expect.poll(() => pictureTime(visitor)).toBeGreaterThan(0);
    await expect.poll(() => loudness(visitor)).toBeGreaterThan(0.01);
    await expect(requests(ann)).toBeHidden();
    await expect(call(ann).getByRole('group', { name: 'Vera' })).toBeVisible();
    await expect(call(visitor).getByRole('button', { name: 'Pop out call' })).toHaveCount(0);

    await call(ann).getByRole('button', { name: 'Participants' }).click();
    await ann.getByRole('button', { name: 'Remove Vera from call' }).click();
    await ann.getByRole('dialog').getByRole('button', { name: 'Remove', exact: true }).click();
    await expect(visitor.getByRole('heading', { name: 'You were removed from the call' })).toBeVisible();
    expect((await devicesOf(visitor)).on).toBe(0);
    await expect(call(ann).getByRole('group', { name: 'Vera' })).toBeHidden();
  });
});
