import { defineConfig } from 'vitest/config';

/** Units that need no browser; the client's run through `ng test`. */
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    // Spec files share a process, since loading their modules takes longer than most of them.
    isolate: false,
    maxWorkers: '50%',
    passWithNoTests: true,
    // Long limits for busy machines: starting a service again takes half a minute there.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'service',
          include: ['{common,service}/**/*.spec.ts'],
          setupFiles: ['tools/vitest/patience.ts', 'tools/vitest/real-time.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'programs',
          // After the others, since a process serves one project only.
          sequence: { groupOrder: 1 },
          include: ['{desktop,embed,tools}/**/*.spec.ts'],
          setupFiles: ['tools/vitest/patience.ts', 'tools/vitest/fresh-modules.ts'],
        },
      },
    ],
  },
});
