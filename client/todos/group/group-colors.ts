/** The colours of groups. A group keeps its colour as an index into this list. */
export const COLOR_PRESETS = [
  'neutral',
  'blue',
  'green',
  'purple',
  'teal',
  'orange',
  'pink',
  'red',
  'yellow',
] as const;

export const knownColor = (color = 0) => (COLOR_PRESETS[color] ? color : 0);

/** The colour as a style; nothing for groups that look like everything else. */
export function accentOf(color: number | undefined): string | undefined {
  const known = knownColor(color);
  return known ? `var(--color-icon-${COLOR_PRESETS[known]})` : undefined;
}
