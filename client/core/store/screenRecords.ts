import { change, read, write } from './device.ts'
import { companyOf } from './sessionRecords.ts'

/** Clock records that a station couldn't send yet, per company. */
export interface ClockQueueEntry<T = unknown> {
  compId: number
  data: T[]
}

/** Layouts of an entry screen; `path` is its entity name followed by "Entry". */
export interface StoredEntryLayout<T = unknown> {
  path: string
  full: T[]
  quick: T[]
}

export interface EntryModeChoice {
  path: string
  mode: 'full' | 'quick'
}

async function currentCompany(): Promise<number> {
  const company = companyOf(await read<string>('BT'))
  if (Number.isNaN(company)) throw new Error('No session is stored.')
  return company
}

/** What single screens keep between runs. */
export const screenRecords = {
  /** Adds clock records to the current company's queue. */
  async saveClockTime<T>(records: readonly T[]): Promise<void> {
    const compId = await currentCompany()
    await change<ClockQueueEntry<T>[]>('CLOCKTIMES', (stored) => {
      const queues = stored ?? []
      const own = queues.find((queue) => Number(queue.compId) === compId)
      if (!own) return [...queues, { compId, data: [...records] }]
      return queues.map((queue) => (queue === own ? { ...queue, data: [...(queue.data ?? []), ...records] } : queue))
    })
  },

  /** The current company's queue; nothing when it has none. */
  async getClockTimes<T>(): Promise<ClockQueueEntry<T> | undefined> {
    const compId = await currentCompany()
    return (await read<ClockQueueEntry<T>[]>('CLOCKTIMES'))?.find((queue) => Number(queue.compId) === compId)
  },

  /** Replaces the records of the current company's queue; a company without one gets none. */
  async updateClockTime<T>(records: readonly T[]): Promise<void> {
    const compId = await currentCompany()
    await change<ClockQueueEntry<T>[]>('CLOCKTIMES', (stored) => {
      if (!stored) throw new Error('No clocks are queued.')
      return stored.map((queue) => (Number(queue.compId) === compId ? { ...queue, data: [...records] } : queue))
    })
  },

  /** Takes records out of their company's queue. A failure is kept, so that it can be looked at later. */
  async removeClockTime({ compId, data }: ClockQueueEntry): Promise<void> {
    // By their content: another tab may have added to the queue or taken from it since they were read.
    const sent = new Set(data.map((record) => JSON.stringify(record)))
    try {
      await change<ClockQueueEntry[]>('CLOCKTIMES', (stored) =>
        (stored ?? []).flatMap((queue) => {
          if (queue.compId !== compId) return [queue]
          const left = queue.data.filter((record) => !sent.has(JSON.stringify(record)))
          return left.length ? [{ compId, data: left }] : []
        }),
      )
    } catch (failure) {
      await write('rm_clock_logs', String(failure))
      throw failure
    }
  },

  saveEmployeeList: (cache: unknown): Promise<void> => write('EMPLOYEES', cache),
  getEmployeeList: <T>(): Promise<T | null> => read<T>('EMPLOYEES'),

  setDailyPunctualFilter: (filter: unknown): Promise<void> => write('DAILY_PUNCTUAL_FILTER', filter),
  getDailyPunctualFilter: <T>(): Promise<T | null> => read<T>('DAILY_PUNCTUAL_FILTER'),

  setDailyPunctualColumns: (columns: unknown): Promise<void> => write('daily_punctual_columns', columns),
  getDailyPunctualColumns: <T>(): Promise<T | null> => read<T>('daily_punctual_columns'),

  /** Keeps the layouts of an entry screen, the first time only. */
  setDataEntryQuickMode: <T>(layout: StoredEntryLayout<T>): Promise<StoredEntryLayout<T>[]> =>
    change<StoredEntryLayout<T>[]>('DEQM', (stored) =>
      stored?.some(({ path }) => path === layout.path) ? stored : [...(stored ?? []), layout],
    ),

  /** The layout of an entry screen in one mode; nothing when none is kept. */
  async getDataEntryQuickMode<T>({ path, mode }: EntryModeChoice): Promise<T[] | undefined> {
    return (await read<StoredEntryLayout<T>[]>('DEQM'))?.find((layout) => layout.path === path)?.[mode]
  },

  setDataEntrySelected: (choice: EntryModeChoice): Promise<EntryModeChoice[]> =>
    change<EntryModeChoice[]>('DES', (stored) => {
      const choices = stored ?? []
      return choices.some(({ path }) => path === choice.path)
        ? choices.map((one) => (one.path === choice.path ? choice : one))
        : [...choices, choice]
    }),

  /** The mode chosen for an entry screen; nothing when none was chosen. */
  async getDataEntrySelected(path: string): Promise<EntryModeChoice | undefined> {
    return (await read<EntryModeChoice[]>('DES'))?.find((choice) => choice.path === path)
  },
}
