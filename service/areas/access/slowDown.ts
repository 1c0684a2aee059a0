import { createHmac, randomBytes } from 'node:crypto'
import { AppError } from '../../core/appError.ts'
import { networkOf } from '../../core/networkOf.ts'
import { Shares } from '../../database/Shares.ts'

/** Tries for one name from one address; all of a home's IPv6 addresses count as one. */
interface Tries {
  name: string
  address: string
  /** What may hold many addresses of one customer. */
  site: string
  /** Failures since the last success; a quarter of an hour without one forgets them. */
  failed: number
  /** Prints of what was guessed: a program that goes on trying one old password learns nothing new. */
  guesses: Set<string>
  lastFailure: number
  underWay: number
  /** Those that wait for the outcome of others. */
  waiting: { begin: () => void; refuse: (reason: Error) => void }[]
}
const known = new Map<string, Tries>()
/** Without it nobody can tell a guess from its print. */
const seal = randomBytes(32)
const forgetAfter = 15 * 60_000
const free = 3
const mostWaiting = 5
/** With so many failing names a site takes turns, and so does a name with so many failing sites. */
const mostFailing = 30
/** Failures after which a name takes turns like strangers also where it has succeeded before: they may be there, too. */
const mostAtHome = 10
const turnLength = 3000
const longestWait = 30_000
/** When the last turn of such a site or name comes. */
const turns = new Map<string, number>()

/** Checking a password keeps a processor busy, so no address gets them all. */
const checks = new Shares(6)
/** The same for those who needn't queue behind strangers. */
const checksAtHome = new Shares(6)

interface Door {
  /** What is tried, such as a password. */
  guess?: string
  /** Whether the name has succeeded from there before. */
  isAtHome?: () => Promise<boolean>
  /** Told of the 10th, 100th, 1000th … failure of a name or from an address. */
  onGuessing?: (failures: number, address: string) => void
}

/**
 * Runs a try that may be refused, such as a sign-in. Once three for a name have failed from an address, each further
 * one from there waits for those before it and some seconds more; other names and addresses notice nothing.
 */
export async function slowDown<T>(name: string, from: string, attempt: () => Promise<T>, door: Door = {}): Promise<T> {
  const address = networkOf(from)
  for (const [pair, { lastFailure, underWay }] of known)
    if (!underWay && Date.now() - lastFailure > forgetAfter) known.delete(pair)
  const pair = `${address} ${name}`
  const tries = known.get(pair) ?? {
    name,
    address,
    site: networkOf(from, 48),
    failed: 0,
    guesses: new Set<string>(),
    lastFailure: 0,
    underWay: 0,
    waiting: [],
  }
  known.set(pair, tries)
  await new Promise<void>((begin, refuse) => {
    tries.waiting.push({ begin, refuse })
    admit(tries)
  })
  try {
    const seconds = Math.min(tries.failed - free + 1, 10)
    if (seconds > 0) await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
    const isAtHome = tries.failed < mostAtHome && (await door.isAtHome?.())
    const result = await (isAtHome ? checksAtHome.run(attempt, address) : check(tries, attempt))
    tries.failed = 0
    tries.guesses.clear()
    return result
  } catch (error) {
    const guess = door.guess && createHmac('sha256', seal).update(door.guess).digest('base64')
    const isNew = !guess || !tries.guesses.has(guess)
    if (error instanceof AppError && error.status !== 429 && isNew) {
      if (guess) tries.guesses.add(guess)
      Object.assign(tries, { failed: tries.failed + 1, lastFailure: Date.now() })
      const failures = countFailures(tries)
      if (/^10+$/.test(String(failures))) door.onGuessing?.(failures, address)
    }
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

/** Failures for the same name or from the same address, whichever are more. */
function countFailures({ name, address }: Tries): number {
  const count = (isMeant: (tries: Tries) => boolean) =>
    [...known.values()].filter(isMeant).reduce((sum, { failed }) => sum + failed, 0)
  return Math.max(
    count((tries) => tries.name === name),
    count((tries) => tries.address === address),
  )
}

/** Tries are counted when their check begins, so that those who wait for it don't all pass as the first. */
async function check<T>(tries: Tries, attempt: () => Promise<T>): Promise<T> {
  const first = await checks.run(async () => findCrowded(tries) ?? { result: await attempt() }, tries.address)
  if (typeof first !== 'string') return first.result
  await takeTurn(first)
  return checks.run(attempt, tries.address)
}

/** A name that has signed in since doesn't count, so the slips of a large office don't add up. */
function findCrowded({ name, site }: Tries): string | undefined {
  const failing = [...known.values()].filter(({ failed }) => failed)
  if (failing.filter((tries) => tries.site === site).length >= mostFailing) return `from ${site}`
  const sites = new Set(failing.filter((tries) => tries.name === name).map((tries) => tries.site))
  return sites.size >= mostFailing ? `as ${name}` : undefined
}

async function takeTurn(crowded: string) {
  const turn = Math.max(turns.get(crowded) ?? 0, Date.now()) + turnLength
  if (turn - Date.now() > longestWait) throw tooMany()
  turns.set(crowded, turn)
  await new Promise((resolve) => setTimeout(resolve, turn - Date.now()))
  if (turns.get(crowded) === turn) turns.delete(crowded)
}

const tooMany = () => new AppError(429, 'too_many', 'Too many tries. Please wait a few minutes.')
