import { defineConfig } from 'vitest/config'

/** Tests that talk to a real database; it is made only when one of them runs. */
const withDatabase = ['service/**/*.test.ts', 'client/screens/**/*.test.ts']

// In UTC a time that is shifted the wrong way, or not at all, would look right.
process.env.TZ = 'Asia/Kuala_Lumpur'

export default defineConfig({
  test: {
    testTimeout: 300_000,
    experimental: { fsModuleCache: true },
    hookTimeout: 300_000,
    // A busy machine may take longer than a second to answer.
    expect: { poll: { timeout: 20_000 } },
    projects: [
      {
        extends: true,
        test: { name: 'plain', include: ['{common,client}/**/*.test.{ts,tsx}'], exclude: withDatabase },
      },
      {
        extends: true,
        test: {
          name: 'service',
          include: withDatabase,
          globalSetup: 'service/testing/globalSetup.ts',
          setupFiles: 'service/testing/forkBuilt.ts',
        },
      },
    ],
  },
})
