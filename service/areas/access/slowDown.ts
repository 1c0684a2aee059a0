import { AppError } from '../../core/appError.ts'
import { Shares } from '../../database/Shares.ts'

/** Tries for one name from one address. */
interface Tries {
  name: string
  address: string
  /** Failures since the last success; a quarter of an hour without one forgets them. */
  failed: number
  lastFailure: number
  underWay: number
  /** Those that wait for the outcome of others. */
  waiting: { begin: () => void; refuse: (reason: Error) => void }[]
}
const known = new Map<string, Tries>()
const forgetAfter = 15 * 60_000
const free = 3
const mostWaiting = 5
/** From so many failing names an address takes turns, and so does a name from so many failing addresses. */
const mostFailing = 30
const turnLength = 3000
const longestWait = 30_000
/** When the last turn of such an address or name comes. */
const turns = new Map<string, number>()

/** Checking a password keeps a processor busy, so no address gets them all. */
const checks = new Shares(6)

/**
 * Runs a try that may be refused, such as a sign-in. Once three for a name have failed from an address, each further
 * one from there waits for those before it and some seconds more; other names and addresses notice nothing.
 */
export async function slowDown<T>(name: string, address: string, attempt: () => Promise<T>): Promise<T> {
  for (const [pair, { lastFailure, underWay }] of known)
    if (!underWay && Date.now() - lastFailure > forgetAfter) known.delete(pair)
  const pair = `${address} ${name}`
  const tries = known.get(pair) ?? { name, address, failed: 0, lastFailure: 0, underWay: 0, waiting: [] }
  known.set(pair, tries)
  await new Promise<void>((begin, refuse) => {
    tries.waiting.push({ begin, refuse })
    admit(tries)
  })
  try {
    const seconds = Math.min(tries.failed - free + 1, 10)
    if (seconds > 0) await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
    const result = await check(name, address, attempt)
    tries.failed = 0
    return result
  } catch (error) {
    if (error instanceof AppError && error.status !== 429)
      Object.assign(tries, { failed: tries.failed + 1, lastFailure: Date.now() })
    throw error
  } finally {
    tries.underWay--
    admit(tries)
  }
}

/** No more run at once than may still fail freely: who sends many guesses together gains nothing. */
function admit(tries: Tries) {
  while (tries.waiting.length && tries.underWay < Math.max(free - tries.failed, 1)) {
    tries.underWay++
    tries.waiting.shift()!.begin()
  }
  if (tries.failed < free) return
  for (const { refuse } of tries.waiting.splice(mostWaiting)) refuse(tooMany())
}

/** Tries are counted when their check begins, so that those who wait for it don't all pass as the first. */
async function check<T>(name: string, address: string, attempt: () => Promise<T>): Promise<T> {
  const first = await checks.run(async () => findCrowded(name, address) ?? { result: await attempt() }, address)
  if (typeof first !== 'string') return first.result
  await takeTurn(first)
  return checks.run(attempt, address)
}

/** A name that has signed in since doesn't count, so the slips of a large office don't add up. */
function findCrowded(name: string, address: string): string | undefined {
  const failing = [...known.values()].filter(({ failed }) => failed)
  if (failing.filter((tries) => tries.address === address).length >= mostFailing) return `from ${address}`
  return failing.filter((tries) => tries.name === name).length >= mostFailing ? `as ${name}` : undefined
}

async function takeTurn(crowded: string) {
  const turn = Math.max(turns.get(crowded) ?? 0, Date.now()) + turnLength
  if (turn - Date.now() > longestWait) throw tooMany()
  turns.set(crowded, turn)
  await new Promise((resolve) => setTimeout(resolve, turn - Date.now()))
  if (turns.get(crowded) === turn) turns.delete(crowded)
}

const tooMany = () => new AppError(429, 'too_many', 'Too many tries. Please wait a few minutes.')
