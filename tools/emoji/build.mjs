// Cuts the emoji data sets to what the client reads: how each emoji is drawn, which every view needs, and
// what finds it, which loads with the first search.
import { createRequire } from 'node:module';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';

const require = createRequire(import.meta.url);
const entries = require('emoji-datasource/emoji.json');
const picker = require('@emoji-mart/data/sets/15/native.json');

const SKIN_MODIFIERS = ['1F3FB', '1F3FC', '1F3FD', '1F3FE', '1F3FF'];

/** One variation for each tone first. Emoji of two people also have those that mix tones. */
function inOrderOfTones(variations) {
  const tonesOf = ({ unified }) =>
    new Set(unified.split('-').filter((code) => SKIN_MODIFIERS.includes(code)));
  const plain = SKIN_MODIFIERS.flatMap(
    (tone) => variations.find((skin) => tonesOf(skin).size === 1 && tonesOf(skin).has(tone)) ?? [],
  );
  return [...plain, ...variations.filter((skin) => !plain.includes(skin))];
}

/** [short names, unified code, sheet column, sheet row, [[unified, column, row] for each skin], name] */
const sheet = entries.map(({ short_name, short_names, unified, sheet_x, sheet_y, skin_variations }) => [
  [short_name, ...short_names.filter((name) => name !== short_name)].join(' '),
  unified,
  sheet_x,
  sheet_y,
  inOrderOfTones(Object.values(skin_variations ?? {})).map((skin) => [
    skin.unified,
    skin.sheet_x,
    skin.sheet_y,
  ]),
  picker.emojis[short_name]?.name ?? '',
]);

/** Emoji by emoticon. Several share ":)": it means the one that also answers to ":-)". */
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
  'emoji-sheet.json': sheet,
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
  // An unchanged file keeps its time: `npm start` builds the client when anything in it is newer.
  if (!existsSync(file) || readFileSync(file, 'utf8') !== text) {
    writeFileSync(file, text);
  }
}
