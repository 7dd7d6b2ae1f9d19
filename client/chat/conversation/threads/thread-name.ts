const MAX_LENGTH = 36;
const MAX_SUFFIX = 999;
const FALLBACK = 'Thread';

/** Proposes a name from the first words of the message that a thread hangs on. */
export function defaultThreadName(text: string, takenNames: readonly string[]): string {
  const taken = new Set(takenNames.map((name) => name.toLowerCase()));
  // Emoji are left out, and the blanks around them shouldn't stay.
  let words = text
    .replace(/[^A-Za-z0-9 `\-',.]/g, '')
    .trim()
    .split(/ +/);
  for (;;) {
    const base = leadingWords(words);
    const name = untaken(base.join(' '), taken);
    if (name.length <= MAX_LENGTH) {
      return name;
    }
    // With its number the name is too long: try one word less.
    words = base.slice(0, -1);
  }
}

function leadingWords(words: readonly string[]): readonly string[] {
  const [first = ''] = words;
  if (!first || first.length > MAX_LENGTH) {
    return [FALLBACK];
  }
  const tooMany = words.findIndex((_, index) => words.slice(0, index + 1).join(' ').length > MAX_LENGTH);
  return tooMany < 0 ? words : words.slice(0, tooMany);
}

function untaken(base: string, taken: ReadonlySet<string>): string {
  let name = base;
  for (let suffix = 1; taken.has(name.toLowerCase()) && suffix <= MAX_SUFFIX; suffix++) {
    name = `${base} ${suffix}`;
  }
  return name;
}
