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
  /** A name for people. The five bare skin tones have none, because they can't be picked. */
  readonly name: string;
  /** Code points in upper-case hexadecimal, joined by "-". */
  readonly unified: string;
  readonly cell: SpriteCell;
  /** One entry for each skin tone; empty if there are none. */
  readonly skins: readonly EmojiEntry[];
}

const SKIN_TONES = ['1F3FB', '1F3FC', '1F3FD', '1F3FE', '1F3FF'];

const byShortName = new Map<string, EmojiEntry>();
const byUnified = new Map<string, EmojiEntry>();
/** The entries in the order of the sheet, which is filled column by column. */
const byCell: EmojiEntry[] = [];

// The build writes one line for each emoji; its script describes the format.
for (const line of sheet.lines.split('\n')) {
  const [names = '', unified = '', name = '', tones = ''] = line.split('|');
  const shortNames = names.split(' ') as [string, ...string[]];
  const draw = (code: string, skins: readonly EmojiEntry[]): EmojiEntry => {
    const cell = { sx: Math.trunc(byCell.length / sheet.columns), sy: byCell.length % sheet.columns };
    const drawn = { shortNames, name, unified: code, cell, skins };
    byUnified.set(code, drawn);
    byCell.push(drawn);
    return drawn;
  };
  const skins: EmojiEntry[] = [];
  const entry = draw(unified, skins);
  if (tones === '+') {
    skins.push(...inAllTones(unified).map((code) => draw(code, [])));
  } else if (tones) {
    const drawn = tones.split(' ').map((code) => draw(code, []));
    // Emoji of two people also have variants with two different tones, which are left out.
    skins.push(...drawn.filter((skin) => new Set(skin.unified.match(/1F3F[B-F]/g)).size === 1));
  }
  for (const shortName of shortNames) {
    byShortName.set(shortName, entry);
  }
}

/** A skin tone stands after the first code point and replaces a variation selector. */
function inAllTones(unified: string): string[] {
  const [, first = '', others = ''] = /^(\w+)(?:-FE0F)?(.*)/.exec(unified) ?? [];
  return SKIN_TONES.map((tone) => `${first}-${tone}${others}`);
}

/** Every emoji by its short name and by each alias. */
export const emojiEntries: ReadonlyMap<string, EmojiEntry> = byShortName;

/** Windows draws from the sprite sheet, every other system its own glyphs. Fixed for the page. */
export const useNativeEmoji = !navigator.userAgent.includes('Win');

if (!useNativeEmoji) {
  writeSpriteStyles(sheet.columns);
}

/** The size of emoji in a row of quick reactions, in pixels. */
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

/** Finds an emoji by its code points, with or without the variation selector FE0F. */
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

/** The end of an emoji's name for a skin tone; 1 means none. */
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
  const entry = byCell[sx * sheet.columns + sy];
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
