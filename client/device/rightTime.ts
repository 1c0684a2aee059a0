/** Milliseconds by which the right time is ahead of this device's clock. */
let ahead = 0

/** Less than this is the way of a reply and its whole seconds, not a wrong clock. */
const leastError = 5000

/** The time that it is, also on a device whose clock is wrong. */
export const rightTime = {
  /** Milliseconds since 1970. */
  now: (): number => Date.now() + ahead,

  /** Takes the time from the `Date` header of a reply that has just come. */
  learn(header: string | null): void {
    const error = Date.parse(header ?? '') - Date.now()
    if (!Number.isNaN(error)) ahead = Math.abs(error) < leastError ? 0 : error
  },
}
