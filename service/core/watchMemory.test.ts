/*
 * Runs the built watcher in a child process that outgrows its limit and then blocks its own event
 * loop for good.
 */
import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { expect, test } from 'vitest'

test('a process that is too busy to look at its own memory is ended all the same', () => {
  const built = join(import.meta.dirname, '..', '..', 'build', 'service', 'core', 'watchMemory.js')
  // Forty buffers of 10 MB make 400 MB against the 300 allowed, and filling them with ones makes
  // the memory really taken.
  const work = `const { watchMemory } = await import(${JSON.stringify(built)})
    watchMemory(300)
    const taken = Array.from({ length: 40 }, () => Buffer.alloc(1e7, 1))
    while (taken.length);`
  const { signal } = spawnSync(process.execPath, ['--input-type=module', '-e', work], { timeout: 60_000 })
  expect(signal).toBe('SIGKILL')
})
