// Keeps of the emoji data set what drawing an emoji by its name takes: a twentieth of its size.
import { createRequire } from 'node:module';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const entries = createRequire(import.meta.url)('emoji-datasource/emoji.json');

/** [names, unified code, sheet column, sheet row, [[unified, column, row] for each skin tone]] */
const compact = entries.map(({ short_name, short_names, unified, sheet_x, sheet_y, skin_variations }) => [
  [short_name, ...short_names.filter((name) => name !== short_name)].join(' '),
  unified,
  sheet_x,
  sheet_y,
  Object.values(skin_variations ?? {}).map((skin) => [skin.unified, skin.sheet_x, skin.sheet_y]),
]);

const file = new URL('../../client/ui-kit/emoji/emoji-sheet.json', import.meta.url);
const text = JSON.stringify(compact);
// An unchanged file keeps its time: `npm start` builds the client when anything in it is newer.
if (!existsSync(file) || readFileSync(file, 'utf8') !== text) {
  writeFileSync(file, text);
}
