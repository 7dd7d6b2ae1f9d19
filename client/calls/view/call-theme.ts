/** The colour around a call. */
export type CallTheme =
  'default' | 'red' | 'pink' | 'purple' | 'blue' | 'green' | 'teal' | 'yellow' | 'orange';
