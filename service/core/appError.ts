/**
 * A refusal that the caller may read. Everything else that goes wrong is a fault of the service and answers 500 without
 * details.
 * The text is a translation key of the client. `fields` are the refused fields, or what the text names; they fill its
 * {{fields}} by their labels.
 */
export class AppError extends Error {
  readonly status: number
  readonly code: string
  readonly fields?: string[]
  /**
   * Further members of the reply, for calls whose callers read them. `limit` fills the place of that name in the text;
   * `labels` hold over those of the fields.
   */
  readonly more?: Record<string, unknown>

  constructor(status: number, code: string, text: string, fields?: string[], more?: Record<string, unknown>) {
    super(text)
    this.status = status
    this.code = code
    this.fields = fields
    this.more = more
  }
}

export const badRequest = (text: string, fields?: string[], more?: AppError['more']) =>
  new AppError(400, 'bad_request', text, fields, more)
export const takesTooMuch = () =>
  badRequest('The server could not finish this: it takes too much time or memory. Please send less at once.')
/** A request that no screen sends. Whoever wrote it reads the reason in English; it is no translation key. */
export const malformed = (reason: string, fields?: string[]) =>
  new AppError(400, 'bad_request', 'This request can not be read.', fields, { reason, labels: {} })
export const notSignedIn = (text = 'Session expired. Please re-login.') => new AppError(401, 'not_signed_in', text)
export const forbidden = (text = 'You do not have sufficient permission.') => new AppError(403, 'no_permission', text)
export const notFound = (text = 'Data not found.') => new AppError(404, 'not_found', text)
/** The client's texts for this answer read "Duplicate Code Detected". */
export const duplicate = (fields: string[]) => new AppError(409, 'duplicate', 'Validation error', fields)
