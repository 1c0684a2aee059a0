/** Failed tries by what they were about: a user name, an address. */
const failures = new Map<string, { count: number; at: number; last: Promise<unknown> }>()
const forgetAfter = 15 * 60_000

/**
 * Runs a try that may fail, such as a sign-in. After three failures in a row each further try about the same waits longer,
 * and they wait for each other, so that nobody gets far by guessing.
 */
export async function slowDown<T>(subjects: readonly string[], attempt: () => Promise<T>): Promise<T> {
  for (const [subject, { at }] of failures) if (Date.now() - at > forgetAfter) failures.delete(subject)
  const known = subjects.flatMap((subject) => failures.get(subject) ?? [])
  const count = Math.max(0, ...known.map((one) => one.count))
  if (count < 3) return settle(subjects, attempt())
  const before = Promise.allSettled(known.map(({ last }) => last))
  const turn = before.then(() => new Promise((resolve) => setTimeout(resolve, Math.min(count - 2, 10) * 1000)))
  for (const one of known) one.last = turn
  await turn
  return settle(subjects, attempt())
}

async function settle<T>(subjects: readonly string[], running: Promise<T>): Promise<T> {
  try {
    const result = await running
    for (const subject of subjects) failures.delete(subject)
    return result
  } catch (error) {
    for (const subject of subjects) {
      const known = failures.get(subject)
      failures.set(subject, { count: (known?.count ?? 0) + 1, at: Date.now(), last: known?.last ?? Promise.resolve() })
    }
    throw error
  }
}
