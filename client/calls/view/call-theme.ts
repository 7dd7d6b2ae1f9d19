export const CALL_THEMES = [
  'default',
  'red',
  'pink',
  'purple',
  'blue',
  'green',
  'teal',
  'yellow',
  'orange',
] as const;
/** The colour around a call. */
export type CallTheme = (typeof CALL_THEMES)[number];
