import { setTimeout as pause } from 'node:timers/promises'
import { beforeEach } from 'vitest'

const day = 86_400_000
/** The demo companies are eight hours ahead of UTC. */
const ahead = 8 * 3_600_000
/** What a journey may take on a busy machine. */
const longest = 180_000

/** Call at the top of a file whose journeys read today what they have saved: in a day's last minutes they wait. */
export function stayWithinOneDay(): void {
  beforeEach(async () => {
    const left = day - ((Date.now() + ahead) % day)
    if (left < longest) await pause(left + 1000)
  })
}
