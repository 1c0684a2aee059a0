import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** The walk over every page takes longest by far, so it begins first. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isWalk = ({ moduleId }: TestSpecification) => moduleId.includes('everyPage')
    const sorted = await super.sort(files)
    return [...sorted.filter(isWalk), ...sorted.filter((file) => !isWalk(file))]
  }
}

export default defineConfig({
  root: import.meta.dirname,
  test: {
    include: ['**/*.journey.ts'],
    globalSetup: './startApp.ts',
    testTimeout: 600_000,
    hookTimeout: 300_000,
    // A busy machine may take longer than a second to answer.
    expect: { poll: { timeout: 20_000 } },
    // Each file has its own browser; the machine's cores are shared with the service and the database.
    maxWorkers: Math.ceil(Math.min(availableParallelism(), 8) / 2),
    sequence: { sequencer: LongestFirst },
    maxConcurrency: 3,
  },
})
