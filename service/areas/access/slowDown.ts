import { AppError } from '../../core/appError.ts'

/** Tries about one subject, such as a user name, in a quarter of an hour. */
interface Tries {
  /** Those that failed and those under way: who sends many guesses at once gains nothing. */
  count: number
  since: number
  /** How many wait for their turn, and when the last of them begins. */
  waiting: number
  last: Promise<unknown>
}
const known = new Map<string, Tries>()
const forgetAfter = 15 * 60_000
const mostWaiting = 20

/**
 * Runs a try that may fail, such as a sign-in. Once more tries about a subject have failed than `free` allows it, each
 * further one waits for those before it and some seconds more, so that nobody gets far by guessing.
 */
export async function slowDown<T>(free: Readonly<Record<string, number>>, attempt: () => Promise<T>): Promise<T> {
  for (const [subject, { since }] of known) if (Date.now() - since > forgetAfter) known.delete(subject)
  const all = Object.keys(free).map(
    (subject) =>
      [subject, known.get(subject) ?? { count: 0, since: Date.now(), waiting: 0, last: Promise.resolve() }] as const,
  )
  const slowed = all.flatMap(([subject, tries]) =>
    tries.count >= free[subject]! ? [{ tries, seconds: Math.min(tries.count - free[subject]! + 1, 10) }] : [],
  )
  if (slowed.some(({ tries }) => tries.waiting >= mostWaiting))
    throw new AppError(429, 'too_many', 'Too many tries. Please wait a few minutes.')
  for (const [subject, tries] of all) {
    tries.count++
    known.set(subject, tries)
  }
  await Promise.all(slowed.map(({ tries, seconds }) => takeTurn(tries, seconds)))
  const result = await attempt()
  for (const [, tries] of all) tries.count--
  return result
}

async function takeTurn(tries: Tries, seconds: number) {
  tries.waiting++
  tries.last = tries.last.then(() => new Promise((resolve) => setTimeout(resolve, seconds * 1000)))
  await tries.last
  tries.waiting--
}
