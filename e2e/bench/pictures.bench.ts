import sharp from 'sharp';

import { uploadFile } from '../../service/chat/files/testing';
import { signInForTest } from '../../service/testing';
import { chatNamed } from '../support/conversation-page';
import { test } from '../support/fixtures';
import { frameTimes, lateFrames, ms, openingTime } from './measures';

const PICTURES = 200;
const VISITS = 11;

test('measures a conversation with many pictures', async ({ openAs, service }) => {
  const ben = await signInForTest(service, 'ben@northwind.example');
  const [chat, other] = [chatNamed(service, 'beta-feedback'), chatNamed(service, 'autumn-release')];
  const path = `api/v1/orgs/${ben.orgId}/spaces/${chat.space_id}/channels/${chat.id}`;
  const picture = await sharp({ create: { width: 640, height: 480, channels: 3, background: 'teal' } })
    .jpeg()
    .toBuffer();
  for (let index = 0; index < PICTURES; index++) {
    const fileId = await uploadFile(ben, `${service.url}/${path}`, 'dune.jpg', picture);
    const body = [{ type: 'TextMessageBlock', text: `Picture ${index}` }];
    await ben.send('POST', `${path}/messages`, { body, fileIds: [fileId] });
  }

  const page = await openAs(undefined, `/${chat.id}`);
  await page.locator('halvio-file-download img').last().waitFor();
  const scrolling = await frameTimes(page, '.scroll-box', 'halvio-channel-welcome');
  const [times, timesWithout]: [number[], number[]] = [[], []];
  for (let visit = 0; visit < VISITS; visit++) {
    const withoutPictures = '.messages:not(:has(halvio-file-download)) halvio-message';
    timesWithout.push(await openingTime(page, `a[href="/${other.id}"]`, withoutPictures));
    times.push(await openingTime(page, `a[href="/${chat.id}"]`, 'halvio-file-download'));
  }
  const median = (all: readonly number[]) => ms(all.toSorted((a, b) => a - b)[VISITS >> 1] ?? NaN);
  console.table({
    'click to pictures, loaded': median(times),
    'click to texts, loaded': median(timesWithout),
    'late frames, scrolling through them': lateFrames(scrolling),
  });
});
