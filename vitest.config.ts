import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        // Pure functions have no state that one file could leave to the next: four times as fast.
        test: { name: 'shared', include: ['shared/**/*.test.ts'], isolate: false },
      },
      {
        // Databases and servers start slowly while the bundles are built beside them.
        test: {
          name: 'apps',
          include: ['{apps,tools}/**/*.test.ts'],
          testTimeout: 30_000,
          hookTimeout: 30_000,
        },
      },
    ],
  },
})
