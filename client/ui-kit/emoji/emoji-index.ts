import sheet from './emoji-sheet.json';

/** Column and row on the sprite sheet. */
export interface SpriteCell {
  readonly sx: number;
  readonly sy: number;
}

interface SpriteEntry {
  readonly shortName: string;
  /** Code points in upper-case hexadecimal, joined by "-". */
  readonly unified: string;
  readonly cell: SpriteCell;
  readonly skins: readonly SpriteEntry[];
}

type SheetRow = [names: string, unified: string, sx: number, sy: number, skins: [string, number, number][]];

const byShortName = new Map<string, SpriteEntry>();
const byUnified = new Map<string, SpriteEntry>();
const byCell = new Map<string, SpriteEntry>();

for (const [names, unified, sx, sy, skins] of sheet as unknown as SheetRow[]) {
  const shortNames = names.split(' ');
  const shortName = shortNames[0] ?? names;
  const entry: SpriteEntry = {
    shortName,
    unified,
    cell: { sx, sy },
    skins: skins.map(([code, x, y]) => ({ shortName, unified: code, cell: { sx: x, sy: y }, skins: [] })),
  };
  for (const name of shortNames) {
    byShortName.set(name, entry);
  }
  for (const drawn of [entry, ...entry.skins]) {
    byUnified.set(drawn.unified, drawn);
    byCell.set(`${drawn.cell.sx},${drawn.cell.sy}`, drawn);
  }
}

/** Cells a side of the square sheet. */
export const sheetSize = 1 + Math.max(...[...byUnified.values()].flatMap(({ cell }) => [cell.sx, cell.sy]));

/** Windows draws from the sprite sheet, every other system its own glyphs. Fixed for the page. */
export const useNativeEmoji = !navigator.userAgent.includes('Win');

/** Pixels of an emoji in a row of quick reactions. */
export const emojiDisplaySize = useNativeEmoji ? 20 : 24;

const SKIN_MODIFIER = /(?:^|-)1F3F([B-F])(?:-|$)/;

export function unifiedOf(native: string): string {
  return Array.from(native, (character) =>
    (character.codePointAt(0) ?? 0).toString(16).toUpperCase().padStart(4, '0'),
  ).join('-');
}

export function nativeFromUnified(unified: string): string {
  return unified && String.fromCodePoint(...unified.split('-').map((code) => parseInt(code, 16)));
}

/** Splits ":name::skin-tone-N:", with or without the outer colons. */
export function parseEmojiName(name: string): { baseId: string; skinTone?: number } {
  const inner = name.replace(/^:/, '').replace(/:$/, '');
  const [, baseId, tone] = /^(.+)::skin-tone-([1-6])$/.exec(inner) ?? [];
  return baseId ? { baseId, skinTone: Number(tone) } : { baseId: inner };
}

function drawnEntry(shortName: string, skinTone = 1): SpriteEntry | undefined {
  const entry = byShortName.get(shortName);
  return entry?.skins[skinTone - 2] ?? entry;
}

export function nativeEmojiFor(shortName: string, skinTone?: number): string | null {
  const entry = drawnEntry(shortName, skinTone);
  return entry ? nativeFromUnified(entry.unified) : null;
}

export function spriteCellFor(shortName: string, skinTone?: number): SpriteCell | null {
  return drawnEntry(shortName, skinTone)?.cell ?? null;
}

/** Codes travel with and without the selector FE0F. */
function entryOfUnified(unified: string): SpriteEntry | undefined {
  return (
    byUnified.get(unified) ??
    byUnified.get(unified.replaceAll('-FE0F', '')) ??
    byUnified.get(`${unified}-FE0F`)
  );
}

export function spriteCellForUnified(unified: string): SpriteCell | null {
  return entryOfUnified(unified)?.cell ?? null;
}

export function emojiSpriteClass(cell: SpriteCell | null): string {
  return cell ? `qv-ql-emoji-sprite sx-${cell.sx} sy-${cell.sy}` : 'qv-ql-emoji-sprite';
}

export function skinToneSuffixOf(unified: string): string {
  const modifier = SKIN_MODIFIER.exec(unified)?.[1];
  return modifier ? `:skin-tone-${parseInt(modifier, 16) - 9}:` : '';
}

export function emojiBySpriteCell(
  sx: number,
  sy: number,
): { id: string; native: string; colons: string } | null {
  const entry = byCell.get(`${sx},${sy}`);
  return (
    (entry && {
      id: entry.shortName,
      native: nativeFromUnified(entry.unified),
      colons: `:${entry.shortName}:${skinToneSuffixOf(entry.unified)}`,
    }) ??
    null
  );
}

export function emojiByNative(native: string): { id: string; colons: string } | null {
  const unified = unifiedOf(native);
  const entry = entryOfUnified(unified);
  return entry ? { id: entry.shortName, colons: `:${entry.shortName}:${skinToneSuffixOf(unified)}` } : null;
}

export function createSpriteSpan(unified: string): HTMLSpanElement {
  const span = document.createElement('span');
  span.className = emojiSpriteClass(spriteCellForUnified(unified));
  return span;
}
