/** Where the device keeps its clock's error: a station may be started without a connection. */
const record = 'clockError'

/** Less than this is the way of a reply and its whole seconds, not a wrong clock. */
const leastError = 5000
/** Whoever sets a clock by hand is right to the minute. */
const byHand = 90_000

/** Milliseconds by which the right time was ahead of this device's clock when they were last compared. */
let ahead = Number(globalThis.localStorage?.getItem(record) ?? 0)
/** The right time at which the browser's own count of milliseconds began. Nobody can set that. */
let begin = Date.now() + ahead - performance.now()

/** The time that it is, also on a device whose clock is wrong, and when somebody sets that. */
export const rightTime = {
  /** Milliseconds since 1970. */
  now(): number {
    const shown = Date.now()
    // Behind the right time by as long as the device has slept, on most; never ahead of it.
    const counted = begin + performance.now()
    const isSetBack = shown + ahead < counted - leastError
    const isSetRight = Math.abs(shown - counted) < Math.min(Math.abs(ahead) / 2, byHand)
    return isSetBack || isSetRight ? counted : shown + ahead
  },

  /** Takes the time from the `Date` header of a reply that has just come. */
  learn(header: string | null): void {
    const error = Date.parse(header ?? '') - Date.now()
    if (Number.isNaN(error)) return
    if (Math.abs(error - ahead) >= leastError) {
      ahead = Math.abs(error) < leastError ? 0 : error
      try {
        localStorage.setItem(record, String(ahead))
      } catch {
        // It holds for this page.
      }
    }
    begin = Date.now() + ahead - performance.now()
  },
}
