import { config } from '../config.ts'
import { authorization } from '../http.ts'
import { change, read, write } from './device.ts'
import { companyOf } from './sessionRecords.ts'

/** A company at a server: each server numbers its own. */
interface CompanyMark {
  compId: number
  /** Absent in what was kept when devices knew one server only. */
  server?: string
}

/** Clock records that a station couldn't send yet, per company. */
export interface ClockQueueEntry<T = unknown> extends CompanyMark {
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

/** The company that this tab works for, whoever has signed in in another one since. */
async function currentCompany(): Promise<Required<CompanyMark>> {
  const compId = companyOf(authorization.holder || (await read<string>('BT')))
  if (Number.isNaN(compId)) throw new Error('No session is stored.')
  return { compId, server: authorization.issuer || config.apiHost }
}

const isOf =
  ({ compId, server }: Required<CompanyMark>) =>
  (kept: CompanyMark): boolean =>
    Number(kept.compId) === compId && (kept.server ?? server) === server

/** What single screens keep between runs. */
export const screenRecords = {
  /** Adds clock records to the current company's queue. */
  async saveClockTime<T>(records: readonly T[]): Promise<void> {
    const company = await currentCompany()
    await change<ClockQueueEntry<T>[]>('CLOCKTIMES', (stored) => {
      const queues = stored ?? []
      const own = queues.find(isOf(company))
      if (!own) return [...queues, { ...company, data: [...records] }]
      return queues.map((queue) => (queue === own ? { ...queue, data: [...(queue.data ?? []), ...records] } : queue))
    })
  },

  /** The current company's queue; nothing when it has none. */
  async getClockTimes<T>(): Promise<ClockQueueEntry<T> | undefined> {
    const company = await currentCompany()
    return (await read<ClockQueueEntry<T>[]>('CLOCKTIMES'))?.find(isOf(company))
  },

  /** How many clocks the device keeps, of all companies: also while nobody is signed in. */
  async countClockTimes(): Promise<number> {
    const queues = (await read<ClockQueueEntry[]>('CLOCKTIMES')) ?? []
    return queues.reduce((sum, { data }) => sum + (data?.length ?? 0), 0)
  },

  /** Replaces the records of the current company's queue; a company without one gets none. */
  async updateClockTime<T>(records: readonly T[]): Promise<void> {
    const company = await currentCompany()
    await change<ClockQueueEntry<T>[]>('CLOCKTIMES', (stored) => {
      if (!stored) throw new Error('No clocks are queued.')
      return stored.map((queue) => (isOf(company)(queue) ? { ...queue, data: [...records] } : queue))
    })
  },

  /** Takes records out of their company's queue. A failure is kept, so that it can be looked at later. */
  async removeClockTime({ compId, server, data }: ClockQueueEntry): Promise<void> {
    // By their content: another tab may have added to the queue or taken from it since they were read.
    const sent = new Set(data.map((record) => JSON.stringify(record)))
    try {
      await change<ClockQueueEntry[]>('CLOCKTIMES', (stored) =>
        (stored ?? []).flatMap((queue) => {
          if (queue.compId !== compId || queue.server !== server) return [queue]
          const left = queue.data.filter((record) => !sent.has(JSON.stringify(record)))
          return left.length ? [{ ...queue, data: left }] : []
        }),
      )
    } catch (failure) {
      await write('rm_clock_logs', String(failure))
      throw failure
    }
  },

  /** Keeps the station's list of the current company's employees; other companies' stations have theirs. */
  async saveEmployeeList(cache: object): Promise<void> {
    const company = await currentCompany()
    await change<CompanyMark[]>('EMPLOYEES', (stored) => [
      // What one list for all companies held can't be told apart.
      ...(Array.isArray(stored) ? stored.filter((list) => !isOf(company)(list)) : []),
      { ...cache, ...company },
    ])
  },
  async getEmployeeList<T>(): Promise<T | null> {
    const company = await currentCompany()
    const lists = await read<(T & CompanyMark)[]>('EMPLOYEES')
    return (Array.isArray(lists) && lists.find(isOf(company))) || null
  },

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
