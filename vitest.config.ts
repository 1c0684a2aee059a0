import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['{common,client,service}/**/*.test.{ts,tsx}'],
    testTimeout: 20_000,
    hookTimeout: 60_000,
  },
})
