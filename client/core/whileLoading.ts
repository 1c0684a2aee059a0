import { events } from './events.ts'

/**
 * Runs a piece of work under the loading overlay, which takes all input until the work has ended in one way or another.
 */
export async function whileLoading<T>(work: () => Promise<T>): Promise<T> {
  events.emit('beginLoading', true)
  try {
    return await work()
  } finally {
    events.emit('endLoading')
  }
}
