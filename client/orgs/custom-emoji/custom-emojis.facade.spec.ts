import { TestBed } from '@angular/core/testing';

import { customEmojiNameOf } from '@client/ui-kit/emoji/custom-emoji-class';
import { CustomEmojiRecord } from '@common/protocol/emoji-records';
import { EmojiUploadGroup } from '@common/protocol/people-records';

import { startSignedIn } from '../testing/signed-in-page';
import { customEmojiRules } from './custom-emoji-styles';
import { CustomEmojisFacade } from './custom-emojis.facade';
import { mayManageEmojis } from './emoji-keepers';

const PNG = 'data:image/png;base64,iVBORw0KGgo=';
const emoji = (name: string, fields: Partial<CustomEmojiRecord> = {}): CustomEmojiRecord => ({
  id: `id-${name}`,
  name,
  imageData: PNG,
  ...fields,
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function start() {
  const page = startSignedIn();
  const facade = TestBed.inject(CustomEmojisFacade);
  const images = () => page.requests('/emojis/custom/images');
  const answer = async (emojis: readonly CustomEmojiRecord[], total?: number) => {
    await page.pass();
    const [request] = images();
    request?.flush([...emojis], { headers: total === undefined ? {} : { 'X-Total-Count': `${total}` } });
    await page.pass();
    return request?.request.params.get('skip');
  };
  const names = () => [...facade.customEmojiMap().keys()];
  const push = (type: string, fields: object) => page.bus.publish('MessageReceived', { type, ...fields });
  return { ...page, facade, images, answer, names, push };
}

it('reads the emoji in pages, once for all who ask', async () => {
  const { facade, answer, names, images } = start();
  const all = Array.from({ length: 65 }, (_, index) => emoji(`e${index}`));
  void facade.loadCustomEmojis();
  expect(await answer(all.slice(0, 30), 65)).toBe('0');
  expect(await answer(all.slice(30, 60), 65)).toBe('30');
  expect(facade.loaded()).toBe(false);
  expect(await answer(all.slice(60), 65)).toBe('60');
  expect(names()).toHaveLength(65);
  expect([facade.loaded(), facade.loadingCustomEmojis(), images()]).toEqual([true, false, []]);
});

it('keeps what it has when a load fails, and tells of it', async () => {
  const { facade, answer, names, images, feedback, bus, pass } = start();
  await answer([emoji('party')]);
  bus.publish('BackOnline');
  await pass();
  expect(names()).toEqual(['party']);
  images()[0]?.flush(null, { status: 400, statusText: 'Bad Request' });
  await pass();
  expect(names()).toEqual(['party']);
  expect(facade.loadingCustomEmojis()).toBe(false);
  expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to load emojis']);
});

it('reads them again by itself when the service had too much to do', async () => {
  const { answer, names, images, feedback, pass } = start();
  await pass();
  for (const delay of [1000, 2000]) {
    images()[0]?.flush(null, { status: 429, statusText: 'Too Many Requests' });
    await pass(delay);
  }
  await answer([emoji('party')]);
  expect(names()).toEqual(['party']);
  expect(feedback.errors).toHaveLength(1);
});

it('follows what others do with the emoji of the org', async () => {
  const { facade, answer, names, requests, push, pass } = start();
  await answer([emoji('party')]);

  push('OrgCustomEmojiUpdated', { emojiId: 'id-party' });
  await pass();
  requests('/custom/id-party')[0]?.flush({ id: 'id-party', name: 'feast' });
  await pass();
  expect(names()).toEqual(['feast']);
  expect(facade.customEmojiMap().get('feast')?.imageUrl).toBe(PNG);
  expect(document.getElementById('halvio-custom-emoji-styles')?.textContent).toMatch(
    /^\.qv-ql-emoji-custom-feast \{.*\}$/,
  );

  push('OrgCustomEmojiCreated', { emojiId: 'id-new' });
  await pass();
  requests('/custom/id-new')[0]?.flush({ id: 'id-new', name: 'new' });
  requests('/custom/id-new/image')[0]?.flush(new Blob(['GIF'], { type: 'image/gif; v=1.0' }));
  vi.useRealTimers();
  await vi.waitFor(() => expect(names()).toEqual(['feast', 'new']));
  expect(facade.customEmojiMap().get('new')?.imageUrl).toBe('data:image/gif;base64,R0lG');

  push('OrgCustomEmojiDeleted', { emojiId: 'id-party' });
  push('OrgCustomEmojiDeleted', { emojiId: 'id-new' });
  TestBed.tick();
  expect(names()).toEqual([]);
  expect(document.getElementById('halvio-custom-emoji-styles')?.textContent).toBe('');
});

it('goes on reading former names, unless a new emoji has one', async () => {
  const { facade, answer } = start();
  await answer([emoji('feast', { formerNames: ['party', 'fun'] }), emoji('fun', { imageData: 'data:new' })]);
  const images = ['feast', 'party', 'fun'].map((name) => facade.customEmojiMap().get(name)?.imageUrl);
  expect(images).toEqual([PNG, PNG, 'data:new']);
  expect(facade.packEmojis().map(({ name }) => name)).toEqual(['feast', 'fun']);
  TestBed.tick();
  expect(document.getElementById('halvio-custom-emoji-styles')?.textContent).toContain('custom-party ');
});

it('reads the list again when it changed while it was being read', async () => {
  const { answer, names, push, pass } = start();
  await pass();
  push('OrgCustomEmojiDeleted', { emojiId: 'id-gone' });
  await answer([emoji('gone'), emoji('party')]);
  await answer([emoji('party')]);
  expect(names()).toEqual(['party']);
});

it('counts a rename as done when only reading it again fails', async () => {
  const { facade, answer, names, requests, feedback, pass } = start();
  await answer([emoji('party')]);
  const renaming = facade.renameEmoji('id-party', { name: 'feast' });
  requests('/custom/id-party')[0]?.flush(null);
  await pass();
  requests('/custom/id-party')[0]?.flush(null, { status: 400, statusText: 'Bad Request' });
  await answer([emoji('feast')]);
  expect(await renaming).toBe(true);
  expect(names()).toEqual(['feast']);
  expect(feedback.errors).toEqual([]);
});

it.each([
  [EmojiUploadGroup.Everyone, [true, true, true, true]],
  [EmojiUploadGroup.OrgOwnersAdminsOnly, [true, false, false, false]],
  [EmojiUploadGroup.OrgOwnersAdminsAndSpecificUsers, [true, true, true, false]],
])('lets %s manage emoji', (groupsThatCanUploadEmojis, expected) => {
  const settings = {
    groupsThatCanUploadEmojis,
    userIdsThatCanUploadEmojis: ['named'],
    userGroupIdsThatCanUploadEmojis: ['keepers'],
  };
  const nobody = { userId: 'other', groupIds: new Set<string>(), isOwnerOrAdmin: false };
  const people = [
    { ...nobody, isOwnerOrAdmin: true },
    { ...nobody, userId: 'named' },
    { ...nobody, groupIds: new Set(['keepers']) },
    nobody,
  ];
  expect(people.map((person) => mayManageEmojis(settings, person))).toEqual(expected);
  expect(people.map((person) => mayManageEmojis(undefined, person))).not.toContain(true);
});

describe('the style sheet', () => {
  const SERVICE = 'https://chat.example/';

  it.each([
    [PNG, PNG],
    ['https://cdn.example/a b.png', 'https://cdn.example/a%20b.png'],
    ['/emojis/1.gif', 'https://chat.example/emojis/1.gif'],
    ['https://x.example/"); } body { display: none } a { b: url("', /^https:\/\/x\.example\/%22[^"{]*%7B/],
    ['http://elsewhere.example/a.png', undefined],
    ['javascript:alert(1)', undefined],
    ['data:image/svg+xml;base64,AAAA', undefined],
    ['data:image/png;base64,AA"); } *{', undefined],
    [undefined, undefined],
  ])('draws from %j: %s', (imageUrl, address) => {
    const drawn = /url\("(.*?)"\)/.exec(customEmojiRules([{ name: 'a', imageUrl }], SERVICE))?.[1];
    if (address instanceof RegExp) {
      expect(drawn).toMatch(address);
    } else {
      expect(drawn).toBe(address);
    }
  });

  it('has a working rule for any name', () => {
    const style = document.createElement('style');
    document.head.append(style);
    for (const name of ['a+b', '1.5', 'ä{}', 'x:y']) {
      const span = document.createElement('span');
      span.className = `qv-ql-emoji-custom qv-ql-emoji-custom-${name}`;
      document.body.append(span);
      style.textContent = customEmojiRules([{ name, imageUrl: PNG }], SERVICE);
      expect(getComputedStyle(span).width, name).toBe('22px');
      expect(customEmojiNameOf(span)).toBe(name);
    }
  });
});
