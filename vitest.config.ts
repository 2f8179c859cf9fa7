import { defineConfig } from 'vitest/config'

/** Databases and servers start slowly while the bundles are built beside them. */
const SLOW_START = 300_000

export default defineConfig({
  test: {
    projects: [
      {
        // Pure functions have no state that one file could leave to the next: four times as fast.
        test: {
          name: 'shared',
          include: ['shared/**/*.test.ts'],
          isolate: false,
          testTimeout: SLOW_START,
          hookTimeout: SLOW_START,
        },
      },
      {
        test: {
          name: 'apps',
          include: ['{apps,tools}/**/*.test.ts'],
          exclude: ['tools/phone/**', '**/node_modules/**'],
          setupFiles: ['tools/testSetup.ts'],
          testTimeout: SLOW_START,
          hookTimeout: SLOW_START,
        },
      },
      {
        // Needs the Android bundle.
        test: {
          name: 'phone',
          include: ['tools/phone/*.test.ts'],
          testTimeout: SLOW_START,
          hookTimeout: SLOW_START,
        },
      },
    ],
  },
})
