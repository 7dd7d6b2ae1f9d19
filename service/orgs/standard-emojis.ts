import { createRequire } from 'node:module';

/** Code points in hexadecimal, joined by "-". */
interface Drawing {
  readonly unified: string;
}

interface Entry extends Drawing {
  readonly short_names: readonly string[];
  readonly skin_variations?: Readonly<Record<string, Drawing>>;
}

const SKIN_TONES = ['1F3FB', '1F3FC', '1F3FD', '1F3FE', '1F3FF'];

let byName: ReadonlyMap<string, Entry> | undefined;

function entryOf(name: string): Entry | undefined {
  // Read when it is first needed, since the list is long.
  byName ??= new Map(
    (createRequire(import.meta.url)('emoji-datasource/emoji.json') as Entry[]).flatMap((entry) =>
      entry.short_names.map((shortName) => [shortName, entry] as const),
    ),
  );
  return byName.get(name);
}

/** Whether ":name:" is an emoji that everybody has, also by one of its other names. */
export const isStandardEmoji = (name: string): boolean => entryOf(name) !== undefined;

/** The emoji itself for its name in a message, such as "wave::skin-tone-3". */
export function standardEmoji(id: string): string | undefined {
  const [name = '', tone] = id.split('::skin-tone-');
  const entry = entryOf(name);
  const { unified } = entry?.skin_variations?.[SKIN_TONES[Number(tone) - 2] ?? ''] ?? entry ?? {};
  return unified && String.fromCodePoint(...unified.split('-').map((code) => parseInt(code, 16)));
}
