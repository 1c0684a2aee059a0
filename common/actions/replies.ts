/** Reply forms that many calls share. */
export interface DataReply<Row> {
  data: Row[]
}

export interface SearchReply<Row = Record<string, unknown>> {
  /** `hasMore`: counting stopped at `count`. */
  data: { rows: Row[]; count: number; hasMore?: boolean; aggr?: Record<string, number> }
}

/** Body of every failed call. */
export interface ErrorReply {
  /** Code of the failure, e.g. "user_auth_token_expire". */
  error: string
  /** Message, or a translation key with {{name}} placeholders. */
  error_description: string
  /** Names whose translations fill the placeholders, or the fields that were refused. */
  fields?: string[]
  statusText?: string
  code: number
  /** With the error "saved_before": what the write was answered as it was sent first. */
  saved?: unknown
}
