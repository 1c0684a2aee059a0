/** One figure with the limit that it has to keep. */
export interface Figure {
  name: string
  value: number
  unit: string
  /** "most": the value may not be higher; "least": not lower. */
  limit: { most: number } | { least: number }
}

/** Value under which 95 of 100 measured values lie. */
export const percentile95 = (values: number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length * 0.95)] ?? Number.NaN

/** Duration of each of a number of runs, one after the other, in milliseconds. */
export async function timeRuns(runs: number, work: (run: number) => Promise<unknown>): Promise<number[]> {
  const times: number[] = []
  for (let run = 0; run < runs; run++) {
    const start = performance.now()
    await work(run)
    times.push(performance.now() - start)
  }
  return times
}

/** As `timeRuns`, for searches that all find rows; one that finds none would be quick for nothing. */
export const timeSearches = (runs: number, search: (run: number) => Promise<unknown>): Promise<number[]> =>
  timeRuns(runs, async (run) => {
    if (!hasRows(await search(run))) throw new Error(`Search ${run} finds nothing.`)
  })

/** Whether an answer holds a list that isn't empty. */
export const hasRows = (reply: unknown): boolean =>
  Array.isArray(reply) ? reply.length > 0 : reply instanceof Object && Object.values(reply).some(hasRows)

/**
 * Many clients that each send the next request when the last is answered; answers each request's duration and the whole
 * time.
 */
export async function runClients(
  clients: number,
  requests: number,
  send: (index: number) => Promise<unknown>,
): Promise<{ seconds: number; times: number[] }> {
  const times: number[] = []
  let next = 0
  const start = performance.now()
  await Promise.all(
    Array.from({ length: clients }, async () => {
      while (next < requests) {
        const index = next++
        const begun = performance.now()
        await send(index)
        times.push(performance.now() - begun)
      }
    }),
  )
  return { seconds: (performance.now() - start) / 1000, times }
}

export function printFigure({ name, value, unit, limit }: Figure): boolean {
  const isKept = 'most' in limit ? value <= limit.most : value >= limit.least
  const wanted = 'most' in limit ? `at most ${limit.most}` : `at least ${limit.least}`
  console.log(
    `${isKept ? '✓' : '✗'} ${name}: ${value < 10 ? value.toFixed(2) : Math.round(value).toLocaleString('en')} ${unit} (${wanted})`,
  )
  return isKept
}
