/**
 * Hands out a limited number of places, so that no one holder gets them all: whoever asks gets another place only while
 * he holds fewer than are free. The first takes half at most, the next half of the rest. The members of a holder share
 * his part in the same way.
 */
export class Shares {
  #free: number
  readonly #held = new Map<string, number>()
  readonly #waiting = new Map<string, Waiting>()

  constructor(places: number) {
    this.#free = places
  }

  /** Runs work as soon as its holder may have a place, and his member, if one asks. */
  async run<T>(work: () => Promise<T>, holder: string, member?: string): Promise<T> {
    const holders = member === undefined ? [holder] : [holder, `${holder}\n${member}`]
    await new Promise<void>((admit) => {
      const last = holders.at(-1)!
      const line = this.#waiting.get(last)
      if (line) line.queue.push(admit)
      else this.#waiting.set(last, { holders, queue: [admit] })
      this.#admit()
    })
    try {
      return await work()
    } finally {
      this.#count(holders, -1)
      this.#admit()
    }
  }

  /** Whoever is served goes to the end of the line, and the other members of his holder with him, before him. */
  #admit() {
    for (const [last, line] of this.#waiting) {
      if (!this.#hasRoom(line.holders)) continue
      this.#count(line.holders, 1)
      line.queue.shift()!()
      const others = [...this.#waiting].filter(([, one]) => one !== line && one.holders[0] === line.holders[0])
      for (const [name, one] of [...others, [last, line] as const]) {
        this.#waiting.delete(name)
        if (one.queue.length) this.#waiting.set(name, one)
      }
    }
  }

  #hasRoom(holders: readonly string[]): boolean {
    let free = this.#free
    for (const holder of holders) {
      const held = this.#held.get(holder) ?? 0
      if (held >= free) return false
      // What he can still get until he holds as many as are free.
      free = Math.ceil((free - held) / 2)
    }
    return true
  }

  #count(holders: readonly string[], change: number) {
    this.#free -= change
    for (const holder of holders) {
      const held = (this.#held.get(holder) ?? 0) + change
      if (held) this.#held.set(holder, held)
      else this.#held.delete(holder)
    }
  }
}

interface Waiting {
  /** The holder, and his member if one waits. */
  holders: readonly string[]
  queue: (() => void)[]
}
