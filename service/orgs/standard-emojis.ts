import { createRequire } from 'node:module';

let names: ReadonlySet<string> | undefined;

/** Whether ":name:" is an emoji that everybody has, also by one of its other names. */
export function isStandardEmoji(name: string): boolean {
  // Read when it is first needed, since the list is long.
  names ??= new Set(
    (createRequire(import.meta.url)('emoji-datasource/emoji.json') as { short_names: string[] }[]).flatMap(
      ({ short_names }) => short_names,
    ),
  );
  return names.has(name);
}
