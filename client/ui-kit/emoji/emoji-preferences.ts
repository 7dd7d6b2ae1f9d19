/** What a person uses most and which skin tone they chose, in this browser. */

// The keys of the picker that older clients had, so that nobody starts anew.
const FREQUENT_KEY = 'emoji-mart.frequently';
export const SKIN_TONE_KEY = 'emoji-mart.skin';

/** The quick reactions of somebody who has picked nothing yet. */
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

/** Short names, most used first. */
export function frequentlyUsedIds(): string[] {
  return Object.entries(readCounts() ?? {})
    .sort(([, a], [, b]) => b - a)
    .map(([id]) => id);
}

export function addFrequentlyUsed(id: string): void {
  // A first use doesn't take the place of the defaults.
  seedFrequentlyUsed();
  const counts = readCounts();
  writeCounts({ ...counts, [id]: (counts?.[id] ?? 0) + 1 });
}

/** An empty map stays empty: whoever has one already had the defaults. */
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

/** Where nothing can be stored, nothing is remembered. */
function write(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // Private window, or full.
  }
}
