import { defineConfig } from 'vitest/config'

export default defineConfig({
  root: import.meta.dirname,
  test: {
    include: ['**/*.journey.ts'],
    globalSetup: './startApp.ts',
    testTimeout: 60_000,
    hookTimeout: 120_000,
    // A busy machine may take longer than a second to answer.
    expect: { poll: { timeout: 10_000 } },
    // Each file has its own browser; the machine's cores are shared with the service and the database.
    maxWorkers: 4,
    maxConcurrency: 3,
  },
})
