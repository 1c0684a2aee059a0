import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    testTimeout: 20_000,
    hookTimeout: 60_000,
    projects: [
      { extends: true, test: { name: 'plain', include: ['{common,client}/**/*.test.{ts,tsx}'] } },
      {
        extends: true,
        test: { name: 'service', include: ['service/**/*.test.ts'], globalSetup: 'service/testing/globalSetup.ts' },
      },
    ],
  },
})
