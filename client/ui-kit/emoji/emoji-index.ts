import sheet from './generated/emoji-sheet.json';
import { writeSpriteStyles } from './sprite-styles';

/** Column and row on the sprite sheet. */
export interface SpriteCell {
  readonly sx: number;
  readonly sy: number;
}

export interface EmojiEntry {
  /** The name in messages, and its aliases after it. */
  readonly shortNames: readonly [string, ...string[]];
  /** For people to read. The five bare skin tones have none: they are no emoji to pick. */
  readonly name: string;
  /** Code points in upper-case hexadecimal, joined by "-". */
  readonly unified: string;
  readonly cell: SpriteCell;
  /** One for each skin tone, or none. */
  readonly skins: readonly EmojiEntry[];
}

type Drawn = [unified: string, sx: number, sy: number];
type SheetRow = [names: string, ...Drawn, skins: Drawn[], name: string];

const SKIN_TONES = 5;

const byShortName = new Map<string, EmojiEntry>();
const byUnified = new Map<string, EmojiEntry>();
const byCell = new Map<string, EmojiEntry>();

for (const [names, unified, sx, sy, variations, name] of sheet as unknown as SheetRow[]) {
  const shortNames = names.split(' ') as [string, ...string[]];
  const drawn = variations.map(([code, x, y]): EmojiEntry => ({
    shortNames,
    name,
    unified: code,
    cell: { sx: x, sy: y },
    skins: [],
  }));
  const entry: EmojiEntry = {
    shortNames,
    name,
    unified,
    cell: { sx, sy },
    skins: drawn.slice(0, SKIN_TONES),
  };
  for (const shortName of shortNames) {
    byShortName.set(shortName, entry);
  }
  for (const one of [entry, ...drawn]) {
    byUnified.set(one.unified, one);
    byCell.set(`${one.cell.sx},${one.cell.sy}`, one);
  }
}

/** Every emoji by its short name and by each alias. */
export const emojiEntries: ReadonlyMap<string, EmojiEntry> = byShortName;

/** Cells a side of the square sheet. */
export const sheetSize = 1 + Math.max(...[...byUnified.values()].flatMap(({ cell }) => [cell.sx, cell.sy]));

/** Windows draws from the sprite sheet, every other system its own glyphs. Fixed for the page. */
export const useNativeEmoji = !navigator.userAgent.includes('Win');

if (!useNativeEmoji) {
  writeSpriteStyles(sheetSize);
}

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

function drawnEntry(shortName: string, skinTone = 1): EmojiEntry | undefined {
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
export function entryOfUnified(unified: string): EmojiEntry | undefined {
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

/** A tone counts from 1, which is none. */
export function skinToneSuffix(tone: number): string {
  return tone > 1 ? `:skin-tone-${tone}:` : '';
}

export function skinToneSuffixOf(unified: string): string {
  const modifier = SKIN_MODIFIER.exec(unified)?.[1];
  return modifier ? skinToneSuffix(parseInt(modifier, 16) - 9) : '';
}

function namesOf({ shortNames: [id] }: EmojiEntry, unified: string): { id: string; colons: string } {
  return { id, colons: `:${id}:${skinToneSuffixOf(unified)}` };
}

export function emojiBySpriteCell(
  sx: number,
  sy: number,
): { id: string; native: string; colons: string } | null {
  const entry = byCell.get(`${sx},${sy}`);
  return entry ? { ...namesOf(entry, entry.unified), native: nativeFromUnified(entry.unified) } : null;
}

export function emojiByNative(native: string): { id: string; colons: string } | null {
  const unified = unifiedOf(native);
  const entry = entryOfUnified(unified);
  return entry ? namesOf(entry, unified) : null;
}

export function createSpriteSpan(unified: string): HTMLSpanElement {
  const span = document.createElement('span');
  span.className = emojiSpriteClass(spriteCellForUnified(unified));
  return span;
}
