import { defineConfig } from 'vitest/config';

/** Units that need no browser; the client's run through `ng test`. */
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    include: ['{common,desktop,embed,service,tools}/**/*.spec.ts'],
    passWithNoTests: true,
    testTimeout: 30_000,
    hookTimeout: 60_000,
    // As for the browser tests: none for people who work here.
    retry: Number(process.env['HALVIO_RETRIES'] ?? 0),
  },
});
