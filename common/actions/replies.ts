/** Reply forms that many calls share. */
export interface DataReply<Row> {
  data: Row[]
}

export interface SearchReply<Row = Record<string, unknown>> {
  /** `hasMore`: counting stopped at `count`. */
  data: { rows: Row[]; count: number; hasMore?: boolean; aggr?: Record<string, number> }
}

/** A sentence for the user: a translation key with the values of its {{places}}. */
export interface Told {
  text: string
  values?: Record<string, unknown>
}

/** What a save tells its user besides. */
export interface Noticed {
  notice?: readonly Told[]
}

/** Body of every failed call. */
export interface ErrorReply {
  /** Code of the failure, e.g. "user_auth_token_expire". */
  error: string
  /** Message, or a translation key with {{name}} placeholders. */
  error_description: string
  /** The fields that were refused, or what the message names. */
  fields?: string[]
  /** What the screens call them, by name and in the caller's language. */
  labels?: Record<string, string>
  /** What a refused value may have at most, for the placeholder of this name. */
  limit?: number
  statusText?: string
  code: number
  /** With the error "saved_before": what the write was answered as it was sent first. */
  saved?: unknown
  /** With the error "question": its name in the answers that the write waits for, and the values of its text. */
  question?: string
  values?: Record<string, unknown>
  /** A no ends the save. */
  needsYes?: boolean
}
