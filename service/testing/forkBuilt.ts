import { vi } from 'vitest'

// A process runs only what has been built; the service in a test runs from its sources.
vi.mock('node:child_process', async (original) => {
  const real = await original<typeof import('node:child_process')>()
  const start = (path: string, options: object) =>
    real.fork(path.replace(/service(?=.areas)/, 'build/service'), options)
  return { ...real, fork: vi.fn(start) }
})
