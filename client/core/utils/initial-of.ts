/** A plain letter that no accent follows, which would belong to it. */
const SIMPLE_START = /^[ -~](?:[ -~]|$)/;

const characters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** The first character as people see it, which may be several code units long. */
export function initialOf(name: string): string {
  // The segmenter is slow, and few names need it.
  if (SIMPLE_START.test(name)) {
    return name.charAt(0);
  }
  for (const { segment } of characters.segment(name)) {
    return segment;
  }
  return '';
}
