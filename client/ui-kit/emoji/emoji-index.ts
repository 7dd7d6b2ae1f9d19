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

const { columns } = sheet;
const aliases: Readonly<Record<string, string>> = sheet.aliases;

/** An emoji, and everything else that is drawn for it. */
interface Drawn {
  readonly entry: EmojiEntry;
  readonly variants: readonly EmojiEntry[];
}

/** What the build has written about an emoji; its script describes the format. */
interface Written {
  readonly text: string;
  readonly firstCell: number;
}

const emojis = new Map<string, Written>();
let cells = 0;
for (const text of sheet.emojis) {
  emojis.set(text.slice(0, text.indexOf('|')), { text, firstCell: cells });
  const tones = text.slice(text.lastIndexOf('|') + 1);
  cells += 1 + (tones === '+' ? SKIN_TONES : tones.split(' ').filter(Boolean)).length;
}

const known = new Map<Written, Drawn>();

/** Reads an emoji when it is first needed, since a screen shows only a few of them. */
function drawnAs(written: Written): Drawn {
  const drawn = known.get(written) ?? readEmoji(written);
  known.set(written, drawn);
  return drawn;
}

function readEmoji({ text, firstCell }: Written): Drawn {
  const [id = '', unified = '', name = '', others = '', tones = ''] = text.split('|');
  const shortNames = [id, ...others.split(' ').filter(Boolean)] as const;
  const draw = (code: string, index: number, skins: readonly EmojiEntry[]): EmojiEntry => ({
    shortNames,
    name,
    unified: code,
    cell: cellAt(firstCell + index),
    skins,
  });
  const codes = tones === '+' ? inAllTones(unified) : tones.split(' ').filter(Boolean);
  const variants = codes.map((code, index) => draw(code, index + 1, []));
  // Emoji of two people also have variants with two different tones, which are left out.
  const skins = variants.filter((skin) => new Set(skin.unified.match(/1F3F[B-F]/g)).size === 1);
  return { entry: draw(unified, 0, skins), variants };
}

/** The sheet is filled column by column. */
const cellAt = (index: number): SpriteCell => ({ sx: Math.trunc(index / columns), sy: index % columns });

/** A skin tone stands after the first code point and replaces a variation selector. */
function inAllTones(unified: string): string[] {
  const [, first = '', others = ''] = /^(\w+)(?:-FE0F)?(.*)/.exec(unified) ?? [];
  return SKIN_TONES.map((tone) => `${first}-${tone}${others}`);
}

/** Finds an emoji by its short name or an alias. */
export function emojiNamed(shortName: string): EmojiEntry | undefined {
  const id = (Object.hasOwn(aliases, shortName) && aliases[shortName]) || shortName;
  const written = emojis.get(id);
  return written && drawnAs(written).entry;
}

let byUnified: ReadonlyMap<string, EmojiEntry> | undefined;

/** Everything that is drawn, by its code points. */
function everythingDrawn(): ReadonlyMap<string, EmojiEntry> {
  byUnified ??= new Map(
    [...emojis.values()]
      .map(drawnAs)
      .flatMap(({ entry, variants }) => [entry, ...variants])
      .map((drawn) => [drawn.unified, drawn]),
  );
  return byUnified;
}

/** Windows draws from the sprite sheet, every other system its own glyphs. Fixed for the page. */
export const useNativeEmoji = !navigator.userAgent.includes('Win');

if (!useNativeEmoji) {
  writeSpriteStyles(columns);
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
  const entry = emojiNamed(shortName);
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
function entryOfUnified(unified: string): EmojiEntry | undefined {
  const drawn = everythingDrawn();
  return drawn.get(unified) ?? drawn.get(unified.replaceAll('-FE0F', '')) ?? drawn.get(`${unified}-FE0F`);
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
  const entry = [...everythingDrawn().values()].find(({ cell }) => cell.sx === sx && cell.sy === sy);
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
