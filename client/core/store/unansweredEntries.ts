import { change, read } from './device.ts'

/** What an entry form has sent and has had no answer to: it may be stored or not. */
export interface UnansweredEntry {
  /** Value of its request id. */
  key: string
  /** Whose it is: user, company and server. */
  owner: string
  /** Translation key of what was entered. */
  title: string
  /** When it was sent, in milliseconds since 1970. */
  at: number
  /** What was sent. Nothing is left of it once its user has signed out. */
  request?: Sent
}

export interface Sent {
  method: 'PUT' | 'POST' | 'GET' | 'DELETE'
  path: string
  body?: string
  contentType?: string
}

const place = 'unanswered'
const changeAll = (next: (entries: readonly UnansweredEntry[]) => UnansweredEntry[]) =>
  change<UnansweredEntry[]>(place, (entries) => next(entries ?? [])).then(() => undefined)

/** Outlasts the page, the tab and the browser. */
export const unansweredEntries = {
  keep: (entry: UnansweredEntry): Promise<void> =>
    changeAll((entries) => [...entries.filter(({ key }) => key !== entry.key), entry]),

  forget: (answered: string): Promise<void> => changeAll((entries) => entries.filter(({ key }) => key !== answered)),

  read: async (ofOwner: string): Promise<UnansweredEntry[]> =>
    ((await read<UnansweredEntry[]>(place)) ?? []).filter(({ owner }) => owner === ofOwner),

  /** Leaves the next user nothing to read, but the last one the news of whether it was stored. */
  forgetContents: (): Promise<void> =>
    changeAll((entries) => entries.map((entry) => ({ ...entry, request: undefined }))),
}
