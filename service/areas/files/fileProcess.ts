/**
 * The process that opens users' pictures and workbooks and writes workbooks, so that their seconds of work and their
 * memory never weigh on the service.
 */
import { AppError } from '../../core/appError.ts'
import { watchMemory } from '../../core/watchMemory.ts'
import { readSheet } from './readSheet.ts'
import { shrinkPicture } from './shrinkPicture.ts'
import { writeExport } from './writeExport.ts'

const jobs = { readSheet, shrinkPicture, writeExport }

export type Jobs = typeof jobs

export type JobAnswer =
  { result: unknown } | { refusal: Pick<AppError, 'message' | 'fields' | 'more'> } | { fault: string }

// Pictures lie outside of what Node itself limits.
watchMemory(1500)

async function answer([name, input]: [keyof Jobs, never]): Promise<JobAnswer> {
  try {
    return { result: await jobs[name](input) }
  } catch (error) {
    if (error instanceof AppError) {
      const { message, fields, more } = error
      return { refusal: { message, fields, more } }
    }
    return { fault: (error as Error).stack ?? String(error) }
  }
}

process.on('message', async (job: [keyof Jobs, never]) => process.send!(await answer(job)))
process.on('disconnect', () => process.exit())
