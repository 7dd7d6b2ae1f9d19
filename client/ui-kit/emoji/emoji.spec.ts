import { TestBed } from '@angular/core/testing';

import { emojiCategories, findEmojis } from './emoji-catalog';
import { EmojiDataAdapter } from './emoji-data-adapter';
import {
  emojiByNative,
  emojiBySpriteCell,
  emojiNamed,
  nativeEmojiFor,
  parseEmojiName,
  spriteCellFor,
  spriteCellForUnified,
} from './emoji-index';
import { createEmojiLookup, resolveEmojiForDisplay } from './emoji-lookup';
import { addFrequentlyUsed, frequentlyUsedIds, seedFrequentlyUsed } from './emoji-preferences';
import { CustomEmojiMap } from './emoji-record';
import { EmojiSearchService } from './emoji-search.service';

const FREQUENT = 'emoji-mart.frequently';

beforeEach(() => localStorage.clear());

describe('names and tones', () => {
  it.each([
    ['+1', '👍'],
    ['thumbsup', '👍'],
    ['+1::skin-tone-1', '👍'],
    [':+1::skin-tone-3:', '👍🏼'],
    [':heart::skin-tone-4:', '❤️'],
    // An emoji of two people gets the same tone for both.
    [':people_holding_hands::skin-tone-3:', '🧑🏼‍🤝‍🧑🏼'],
    [':no-such-emoji:', null],
    [':constructor:', null],
    // A name without an emoji before the tone.
    ['::skin-tone-3', null],
  ])('draws %s as %s', (name, native) => {
    const { baseId, skinTone } = parseEmojiName(name);
    expect(nativeEmojiFor(baseId, skinTone)).toBe(native);
    expect(spriteCellFor(baseId, skinTone)).toEqual(
      native &&
        spriteCellForUnified([...native].map((c) => c.codePointAt(0)?.toString(16).toUpperCase()).join('-')),
    );
  });

  it('finds a cell by a code with or without its selector', () => {
    const heart = spriteCellFor('heart');
    expect(heart).not.toBeNull();
    expect([spriteCellForUnified('2764-FE0F'), spriteCellForUnified('2764')]).toEqual([heart, heart]);
    expect(spriteCellForUnified('1F44D-FE0F')).toEqual(spriteCellFor('+1'));
  });

  it('leads from text and from cells back to the name', () => {
    const { sx, sy } = spriteCellFor('wave', 5) ?? { sx: -1, sy: -1 };
    expect(emojiBySpriteCell(sx, sy)).toEqual({ id: 'wave', native: '👋🏾', colons: ':wave::skin-tone-5:' });
    expect(emojiByNative('❤')).toEqual({ id: 'heart', colons: ':heart:' });
    expect(emojiByNative('x')).toBeNull();
  });
});

describe('search', () => {
  const firstOf = (query: string) => findEmojis(query)[0]?.id;

  it.each([
    ['heart', 'heart'],
    ['thumbsup', '+1'],
    ['Thumbs down', '-1'],
    ['fire eng', 'fire_engine'],
    ['weep', 'joy'],
    [':)', 'slightly_smiling_face'],
    [';)', 'wink'],
    [':-P', 'stuck_out_tongue'],
    ['8^D', 'smile'],
    [':tad', 'tada'],
    [':tada:', 'tada'],
    ['qwertz', undefined],
    [':', undefined],
    [' ', undefined],
  ])('finds first for %j: %s', (query, id) => {
    expect(firstOf(query)).toBe(id);
  });

  it('puts short names first and drops what only a keyword fits where names fit', async () => {
    const service = TestBed.inject(EmojiSearchService);
    const ids = async (query: string) => (await service.search(query)).map(({ id }) => id);
    const fire = await ids('fire');
    expect(fire.slice(0, 2)).toEqual(['fire', 'fireworks']);
    expect(fire).toHaveLength(new Set(fire).size);
    expect(fire).toContain('heart_on_fire');
    expect(await ids('red heart')).toEqual(['heart']);
    expect(await ids('lol haha')).toContain('rolling_on_the_floor_laughing');
    expect((await ids(':D'))[0]).toBe('smile');
    // Many emoji match a few letters; a familiar one should come first.
    expect([(await ids('he'))[0], (await ids('sm'))[0]]).toEqual(['heart', 'smile']);
  });
});

describe('what a person uses most', () => {
  it.each([
    ['nothing', null, ['+1', 'heart', 'joy', 'tada', 'cry', 'fire', 'clap', 'eyes', 'pray']],
    ['an empty map', '{}', []],
    ['a list', '[1]', ['+1', 'heart', 'joy', 'tada', 'cry', 'fire', 'clap', 'eyes', 'pray']],
    ['counts that are none', '{"fire":"3","tada":2,"eyes":2,"wave":5}', ['wave', 'tada', 'eyes']],
  ])('starts from %s', (_, stored, ids) => {
    if (stored) {
      localStorage.setItem(FREQUENT, stored);
    }
    seedFrequentlyUsed();
    expect(frequentlyUsedIds()).toEqual(ids);
  });

  it('counts uses', () => {
    localStorage.setItem(FREQUENT, '{"tada":1,"fire":1}');
    addFrequentlyUsed('fire');
    addFrequentlyUsed('wave');
    expect(frequentlyUsedIds()).toEqual(['fire', 'tada', 'wave']);
  });
});

describe('look-ups of messages and reactions', () => {
  const custom: CustomEmojiMap = new Map([
    ['party', { name: 'party', imageUrl: 'data:image/png;base64,AA' }],
    ['tada', { name: 'tada', imageUrl: 'data:image/png;base64,AB' }],
    ['undrawn', { name: 'undrawn' }],
  ]);

  it('draws a missing tone plain and leaves only unknown names', () => {
    const lookUp = createEmojiLookup(
      TestBed.inject(EmojiSearchService),
      TestBed.inject(EmojiDataAdapter),
      () => custom,
    );
    expect(
      [
        'wave::skin-tone-2',
        'heart::skin-tone-4',
        'tada',
        'party',
        'undrawn',
        'nobody',
        'nobody::skin-tone-2',
      ].map((id) => lookUp(id)),
    ).toEqual([
      { native: '👋🏻' },
      { native: '❤️' },
      { native: '🎉' },
      { native: '', imageUrl: 'data:image/png;base64,AA' },
      undefined,
      undefined,
      undefined,
    ]);
  });

  it('shows reactions in the own tone, the emoji of the org before the standard ones', () => {
    const search = TestBed.inject(EmojiSearchService);
    search.chooseSkinTone(4);
    const colonsOf = (name: string) => resolveEmojiForDisplay(name, custom, search)?.colons;
    expect([':wave::skin-tone-2:', 'fire', ':tada:', 'nobody'].map(colonsOf)).toEqual([
      ':wave::skin-tone-4:',
      ':fire:',
      ':tada:',
      undefined,
    ]);
    expect(resolveEmojiForDisplay('tada', custom, search)?.custom?.imageUrl).toBe('data:image/png;base64,AB');
    const renamed = new Map([
      ['orange', { name: 'orange', currentName: 'tangerine' }],
      ['tangerine', { name: 'tangerine' }],
    ]);
    expect(resolveEmojiForDisplay(':orange:', renamed, search)?.colons).toBe(':tangerine:');

    localStorage.clear();
    window.dispatchEvent(new StorageEvent('storage', { key: null }));
    expect(colonsOf('wave')).toBe(':wave:');
  });
});

it('knows every emoji of the picker by a cell of its own', () => {
  const ids = emojiCategories.flatMap(({ emojis }) => emojis.map(({ id }) => id));
  const cells = ids.map((id) => JSON.stringify(emojiNamed(id)?.cell));
  expect(new Set(cells).size).toBe(ids.length);
});
