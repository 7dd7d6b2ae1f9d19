const characters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** The first character as people see it, which may be several code units long. */
export function initialOf(name: string): string {
  for (const { segment } of characters.segment(name)) {
    return segment;
  }
  return '';
}
