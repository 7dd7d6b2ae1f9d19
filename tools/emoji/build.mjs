// Reduces the emoji data sets to what the client needs, in two files: one for drawing emoji, which every view
// needs, and one for finding them, which loads with the first search.
import { createRequire } from 'node:module';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';

const require = createRequire(import.meta.url);
const entries = require('emoji-datasource/emoji.json');
const picker = require('@emoji-mart/data/sets/15/native.json');

const SKIN_MODIFIERS = ['1F3FB', '1F3FC', '1F3FD', '1F3FE', '1F3FF'];

/**
 * A skin tone stands after the first code point and replaces a variation selector. `emoji-index.ts` does the
 * same.
 */
const inAllTones = (unified) =>
  SKIN_MODIFIERS.map((tone) => unified.replace(/^(\w+)(-FE0F)?/, `$1-${tone}`)).join(' ');

/**
 * The emoji in the order of their cells on the sprite sheet, and their names in messages by their aliases. A text tells
 * that name, the code points, the name for people and the aliases, followed by "+" for the usual skin tones or by the
 * code points of all variants. Each of these has the next cell.
 */
function writeSheet() {
  const columns = Math.ceil(Math.sqrt(entries.flatMap(codesOf).length));
  const emojis = new Map();
  const aliases = {};
  let cells = 0;
  for (const entry of entries) {
    const { short_name, short_names, unified } = entry;
    for (const { sheet_x, sheet_y } of codesOf(entry)) {
      if (sheet_x * columns + sheet_y !== cells++) {
        throw new Error(`The emoji ${short_name} isn't where its place in the data says.`);
      }
    }
    const others = short_names.filter((name) => name !== short_name);
    const tones = codesOf(entry)
      .slice(1)
      .map((tone) => tone.unified)
      .join(' ');
    const name = picker.emojis[short_name]?.name ?? '';
    const variants = tones === inAllTones(unified) ? '+' : tones;
    emojis.set(short_name, [short_name, unified, name, others.join(' '), variants].join('|'));
    others.forEach((alias) => (aliases[alias] = short_name));
  }
  const ambiguous = Object.keys(aliases).filter((alias) => emojis.has(alias));
  if (ambiguous.length) {
    throw new Error(`These names mean several emoji: ${ambiguous.join(', ')}`);
  }
  return { columns, emojis: [...emojis.values()], aliases };
}

const codesOf = (entry) => [entry, ...Object.values(entry.skin_variations ?? {})];

/** Emoji by emoticon. Several emoji have ":)", which means the one that also has ":-)". */
const emoticons = {};
for (const { id, emoticons: texts = [] } of Object.values(picker.emojis)) {
  for (const text of texts) {
    const isMeantMost = texts.includes(`${text[0]}-${text.slice(1)}`);
    const others = emoticons[text] ?? [];
    emoticons[text] = isMeantMost ? [id, ...others] : [...others, id];
  }
}

/** The one path of an icon of the library, on its canvas of 256 units. */
const iconPath = (name) =>
  / d="([^"]+)"/.exec(
    readFileSync(require.resolve(`@phosphor-icons/core/assets/regular/${name}.svg`), 'utf8'),
  )[1];

const categoryIcons = {
  frequent: 'clock',
  people: 'smiley',
  nature: 'leaf',
  foods: 'fork-knife',
  activity: 'basketball',
  places: 'airplane-tilt',
  objects: 'lightbulb',
  symbols: 'heart',
  flags: 'flag',
  custom: 'sparkle',
};

const catalog = {
  categories: picker.categories.map(({ id, emojis }) => [
    id,
    emojis.map((emoji) => [emoji, picker.emojis[emoji].keywords.join(' ')]),
  ]),
  emoticons,
};

const files = {
  'emoji-sheet.json': writeSheet(),
  'emoji-catalog.json': catalog,
  'category-icons.json': Object.fromEntries(
    Object.entries(categoryIcons).map(([category, name]) => [category, iconPath(name)]),
  ),
};

const folder = new URL('../../client/ui-kit/emoji/generated/', import.meta.url);
mkdirSync(folder, { recursive: true });
for (const [name, content] of Object.entries(files)) {
  const file = new URL(name, folder);
  const text = JSON.stringify(content);
  // An unchanged file isn't written, since `npm start` builds the client when one of its sources is newer.
  if (!existsSync(file) || readFileSync(file, 'utf8') !== text) {
    writeFileSync(file, text);
  }
}
