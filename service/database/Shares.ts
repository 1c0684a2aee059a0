/**
 * Hands out a limited number of places, so that no one holder gets them all: whoever asks gets another place only while
 * he holds fewer than are free. The first takes half at most, the next half of the rest.
 */
export class Shares {
  #free: number
  readonly #held = new Map<string, number>()
  readonly #waiting = new Map<string, (() => void)[]>()

  constructor(places: number) {
    this.#free = places
  }

  /** Runs work as soon as its holder may have a place. */
  async run<T>(holder: string, work: () => Promise<T>): Promise<T> {
    await new Promise<void>((admit) => {
      const queue = this.#waiting.get(holder)
      if (queue) queue.push(admit)
      else this.#waiting.set(holder, [admit])
      this.#admit()
    })
    try {
      return await work()
    } finally {
      this.#count(holder, -1)
      this.#admit()
    }
  }

  /** Who is served goes to the end of the line. */
  #admit() {
    for (const [holder, queue] of this.#waiting) {
      if ((this.#held.get(holder) ?? 0) >= this.#free) continue
      this.#count(holder, 1)
      queue.shift()!()
      this.#waiting.delete(holder)
      if (queue.length) this.#waiting.set(holder, queue)
    }
  }

  #count(holder: string, change: number) {
    this.#free -= change
    const held = (this.#held.get(holder) ?? 0) + change
    if (held) this.#held.set(holder, held)
    else this.#held.delete(holder)
  }
}
