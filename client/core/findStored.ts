import { UnansweredEntry } from '../../common/actions/access/unansweredEntry.ts'
import { HttpFailure } from './http.ts'
import { RequestId } from './RequestId.ts'
import { call } from './resource.ts'

/** Milliseconds for which the service still knows what it has stored: it keeps its answers for a day more. */
export const knownFor = 13 * 86_400_000

/** What the service answered to the write of this key; nothing when it has stored none. */
export async function findStored(key: string): Promise<unknown> {
  const id = Object.assign(new RequestId(), { value: key })
  const answer: unknown = await call(UnansweredEntry.find, {}, id).catch((failure: unknown) => failure)
  // What an older version has stored is answered as it is.
  if (!(answer instanceof HttpFailure)) return answer
  if (answer.data?.error === 'saved_before') return answer.data.saved
  if (answer.status === 404) return undefined
  throw answer
}
