import type * as Electron from 'electron';

/** The parts of Electron that a class asks for. It gets them handed in: a test hands in its own. */
export type Runtime<Name extends keyof typeof Electron> = Pick<typeof Electron, Name>;
