import { HttpFailure } from '../core/http.ts'

/** Turns a report's failed call into the warning that it ends with. A missing right is told in the service's words. */
export function failAsNotFound(failure: unknown, error_description = 'Data not found.'): never {
  if (!(failure instanceof HttpFailure)) throw new Error('Loading failed.', { cause: failure })
  if (failure.status === 403) throw failure
  throw new HttpFailure(404, error_description, { error_description }, failure.request)
}
