import type * as Electron from 'electron';

/** The parts of Electron that a class uses. They are passed in, so that tests can replace them. */
export type Runtime<Name extends keyof typeof Electron> = Pick<typeof Electron, Name>;
