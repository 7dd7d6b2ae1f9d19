/** The emoji that a person uses most and their skin tone, stored in this browser. */

// Older clients stored them under these keys, so nobody loses their choices.
const FREQUENT_KEY = 'emoji-mart.frequently';
export const SKIN_TONE_KEY = 'emoji-mart.skin';

/** Quick reactions for people who haven't used any emoji yet. */
export const DEFAULT_FREQUENT_EMOJIS = [
  '+1',
  'heart',
  'joy',
  'tada',
  'cry',
  'fire',
  'clap',
  'eyes',
  'pray',
] as const;

type UseCounts = Readonly<Record<string, number>>;

/** The short names of the emoji that were used most, in that order. */
export function frequentlyUsedIds(): string[] {
  return Object.entries(readCounts() ?? {})
    .sort(([, a], [, b]) => b - a)
    .map(([id]) => id);
}

export function addFrequentlyUsed(id: string): void {
  // Stores the defaults first, since a new person would have only this emoji otherwise.
  seedFrequentlyUsed();
  const counts = readCounts();
  writeCounts({ ...counts, [id]: (counts?.[id] ?? 0) + 1 });
}

/** Stores the defaults for a new person. An empty map isn't filled: they have had the defaults before. */
export function seedFrequentlyUsed(): void {
  if (!readCounts()) {
    const { length } = DEFAULT_FREQUENT_EMOJIS;
    writeCounts(Object.fromEntries(DEFAULT_FREQUENT_EMOJIS.map((id, index) => [id, length - index])));
  }
}

/** ":skin-tone-N:", or nothing for the plain emoji. */
export function readSkinToneSuffix(): string {
  const tone = read(SKIN_TONE_KEY);
  return tone && /^[2-6]$/.test(tone) ? `:skin-tone-${tone}:` : '';
}

/** From 1 (none) to 6. */
export function writeSkinTone(tone: number): void {
  write(SKIN_TONE_KEY, String(tone));
}

function readCounts(): UseCounts | undefined {
  try {
    const stored: unknown = JSON.parse(read(FREQUENT_KEY) ?? 'null');
    return stored && typeof stored === 'object' && !Array.isArray(stored)
      ? Object.fromEntries(Object.entries(stored).filter(([, count]) => Number.isFinite(count)))
      : undefined;
  } catch {
    return undefined;
  }
}

function writeCounts(counts: UseCounts): void {
  write(FREQUENT_KEY, JSON.stringify(counts));
}

function read(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** If the browser can't store it, the value is forgotten. */
function write(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // The storage is full, or a private window refuses it.
  }
}
