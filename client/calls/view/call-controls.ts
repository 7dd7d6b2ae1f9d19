/** Whose controls the screen of a call has. */
export type CallControls = 'Member' | 'Visitor';
