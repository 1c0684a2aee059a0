import type { ActionInput, ActionReply, Resource } from '../../common/actions/action.ts'
import type { Database, Db } from '../database/database.ts'
import type { Language } from './mailTexts.ts'
import type { Messenger } from './messenger.ts'
import type { SecretKey } from './secretKey.ts'
import type { Joined } from './joined.ts'
import type { Settings } from './settings.ts'
import type { Streamed } from './streamed.ts'

/** What lives as long as the service. */
export interface Service {
  settings: Settings
  database: Database
  companies: Companies
  secretKey: SecretKey
  messenger: Messenger
}

/** One subscribing company. Its data is a schema of its own. */
export interface Company {
  /** Also the client id of its sign-ins. */
  id: number
  /** Customer id of the group it belongs to. */
  custId: string
  name: string
  schema: string
  /** Zone in which its business dates begin and end, e.g. "Asia/Kuala_Lumpur". */
  timeZone: string
  /** Offered to everyone on the company choice page. */
  isPublic: boolean
}

export interface Companies {
  find(id: number): Company | undefined
  /** All companies of a customer, or of all customers. */
  list(custId?: string): Company[]
  /** Reads the list again after a company was added or changed. */
  reload(): Promise<void>
}

/** A signed-in user of one company. */
export interface Session {
  company: Company
  userNo: number
  login: string
  employeeId: number | null
  /** Routes that his roles open, each "full" or "read". */
  rights: ReadonlyMap<string, 'full' | 'read'>
  /** The sign-in of a clock station, which serves nothing but clocking. */
  isStation?: boolean
  /** Fields that a role of his leaves out and no other one shows, each after its table. */
  leftOut: ReadonlySet<string>
  /** Mark of the sign-in that this session and its renewals belong to. */
  family: string
}

/** One request on its way through the service. Public calls have neither `db` nor `session`. */
export interface Call {
  service: Service
  /** The company's data, inside this call's transaction. */
  db: Db
  session: Session
  /** Address of the connection's other end. */
  address: string
  /**
   * When its request came, in milliseconds since 1970. It may have waited for minutes since, such as while its company
   * was upgraded.
   */
  receivedAt: number
  /** Language that the caller reads. */
  language: Language
  /** His answers to what a save asks, by question; nothing for a caller who can't be asked. */
  answers?: ReadonlyMap<string, boolean>
  /** Set while an update mends older records: time sheets before this day stay, and so does who changed one last. */
  updatesSince?: string
}

/** The service's half of a declared resource: one function for each call, checked by the compiler. */
export type Handlers<R extends Resource> = {
  [Name in keyof R as R[Name] extends { isOffered: false } | { isShared: true } ? never : Name]: (
    call: Call,
    input: ActionInput<R[Name]>,
  ) => Promise<ActionReply<R[Name]> | Beforehand | Joined<any> | Streamed>
}

export type Row = Record<string, unknown>

/**
 * What a handler answers when long work must be done before it can go on: the work waits for its turn while nobody keeps
 * a connection to the database. Of the handler's transaction so far nothing is kept; the rest runs in a new one.
 */
export class Beforehand<Result = any> {
  readonly work: () => Promise<Result>
  readonly goOn: (call: Call, result: Result) => Promise<unknown>

  constructor(work: Beforehand<Result>['work'], goOn: Beforehand<Result>['goOn']) {
    this.work = work
    this.goOn = goOn
  }
}
