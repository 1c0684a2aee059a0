import { Worker } from 'node:worker_threads'

/**
 * Ends this process when it takes more megabytes in all than allowed. A thread of its own watches, since a busy one looks
 * at nothing else; what lies outside of Node's objects counts too.
 */
export function watchMemory(most: number): void {
  const watch = `setInterval(() => {
    if (process.memoryUsage.rss() > ${most * 2 ** 20}) process.kill(process.pid, 'SIGKILL')
  }, 50)`
  new Worker(watch, { eval: true }).unref()
}
