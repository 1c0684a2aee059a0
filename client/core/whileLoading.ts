import { events } from './events.ts'

/** What runs under the overlay of the page on screen. */
let running = new Set<object>()
events.on('routeChanged', () => {
  running = new Set()
})

/**
 * Runs a piece of work under the loading overlay, which takes all input until the last such work of the page has ended in
 * one way or another.
 */
export async function whileLoading<T>(work: () => Promise<T>): Promise<T> {
  const [one, all] = [{}, running]
  all.add(one)
  events.emit('beginLoading', true)
  try {
    return await work()
  } finally {
    all.delete(one)
    if (!all.size) events.emit('endLoading')
  }
}
