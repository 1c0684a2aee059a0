import { logFault, markTold } from '../core/logFault.ts'

/** Notes whether the database answers: its loss is told once, not for each call that fails, and so is its return. */
export class Presence {
  #lostAt?: number
  #begun = 0

  async watch<T>(work: () => Promise<T>): Promise<T> {
    const begun = ++this.#begun
    try {
      const result = await work()
      // What had begun before the loss may still end well.
      if (this.#lostAt !== undefined && begun > this.#lostAt) {
        this.#lostAt = undefined
        logFault('The database answers again')
      }
      return result
    } catch (error) {
      if (isLost(error as NodeJS.ErrnoException)) this.#lose(error as Error)
      throw error
    }
  }

  #lose(error: Error) {
    if (this.#lostAt === undefined)
      logFault(`The database does not answer: ${error.message || (error as NodeJS.ErrnoException).code}`)
    this.#lostAt = this.#begun
    markTold(error)
  }
}

/** Whether a call failed since the database is away or starting: nothing was stored, and it may succeed later. */
export const isLost = ({ code, message, syscall }: NodeJS.ErrnoException): boolean =>
  /^(08|57P0)|^ECONN|^EPIPE$/.test(code ?? '') ||
  syscall === 'connect' ||
  /^Connection terminated|connection error/.test(message)
