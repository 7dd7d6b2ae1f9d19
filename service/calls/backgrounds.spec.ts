import { afterAll, beforeAll, describe, expect, it } from 'vitest';

import type { CallBackground } from '@common/protocol/call-records';

import { RunningService } from '../service';
import { PIXEL, PIXEL_URL, TestCaller, signInForTest, startForTest } from '../testing';

const OWN = 'api/v1/user/calls/backgroundImage';
const OF_ORG = 'api/v1/orgs/[org]/calls/backgroundImages';

let service: RunningService;
let ann: TestCaller;
let mara: TestCaller;

beforeAll(async () => {
  service = await startForTest();
  [ann, mara] = (await Promise.all(
    ['ann@northwind.example', 'mara@northwind.example'].map((email) => signInForTest(service, email)),
  )) as [TestCaller, TestCaller];
});
afterAll(() => service.close());

const statusOf = async (answer: Promise<Response>) => (await answer).status;
const picture = (name: string, imageData = PIXEL_URL) => ({ name, imageData });
const dataUrl = (content: Buffer) => `data:image/png;base64,${content.toString('base64')}`;

describe('background pictures for calls', () => {
  it('keeps one for each person, which only they can see', async () => {
    expect(await statusOf(ann.send('GET', OWN))).toBe(404);
    await ann.send('POST', OWN, picture('old.png'));
    await ann.send('POST', OWN, picture('new.png'));
    expect(await ann.get<CallBackground>(OWN)).toEqual({ id: expect.any(String), name: 'new.png' });

    const image = await ann.send('GET', `${OWN}/image`);
    expect(Buffer.from(await image.arrayBuffer())).toEqual(PIXEL);
    const thumbnail = await ann.send('GET', `${OWN}/thumbnail`);
    expect(thumbnail.headers.get('Content-Type')).toContain('image/webp');

    expect(await statusOf(mara.send('GET', `${OWN}/image`))).toBe(404);
    expect(await statusOf(ann.send('DELETE', OWN))).toBe(204);
    expect(await statusOf(ann.send('GET', `${OWN}/thumbnail`))).toBe(404);
  });

  it('shows those of the org to all members, and lets its administrators change them', async () => {
    expect(await statusOf(mara.send('POST', OF_ORG, picture('mine.png')))).toBe(403);
    await ann.send('POST', OF_ORG, picture('office.png'));
    const [office] = await mara.get<CallBackground[]>(OF_ORG);
    expect(office?.name).toBe('office.png');
    expect(await statusOf(mara.send('GET', `${OF_ORG}/${office?.id}/image`))).toBe(200);
    expect(await statusOf(mara.send('DELETE', `${OF_ORG}/${office?.id}`))).toBe(403);

    const elsewhere = await signInForTest(service, 'ann@northwind.example', 'Lantern Studio');
    expect(await statusOf(elsewhere.send('GET', `${OF_ORG}/${office?.id}/image`))).toBe(404);
    expect(await statusOf(ann.send('DELETE', `${OF_ORG}/${office?.id}`))).toBe(204);
    expect(await mara.get(OF_ORG)).toEqual([]);
  });

  it.each([
    ['a text that is named like a picture', dataUrl(Buffer.from('hello')), 400],
    ['more than 10 MB', dataUrl(Buffer.concat([PIXEL, Buffer.alloc(10 * 1024 * 1024)])), 413],
    // Its small picture would never come, and it would fill the memory of whoever chooses it.
    ['billions of pixels', dataUrl(Buffer.from(PIXEL).fill(0x40, 16, 24)), 413],
  ])('refuses %s', async (_, imageData, status) => {
    expect(await statusOf(ann.send('POST', OWN, picture('x.png', imageData)))).toBe(status);
  });
});
