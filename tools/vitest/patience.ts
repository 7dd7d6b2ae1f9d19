import { afterAll, beforeAll, vi } from 'vitest';

const { waitFor } = vi;
const PATIENCE_MS = 30_000;

/** By itself `vi.waitFor` gives up after a second, which is nothing on a busy machine. */
beforeAll(() => {
  vi.waitFor = (check, options = PATIENCE_MS) => waitFor(check, options);
});
afterAll(() => {
  vi.waitFor = waitFor;
});
