/** The kind of controls that a call has: visitors can do less. */
export type CallControls = 'Member' | 'Visitor';
