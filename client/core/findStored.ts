import { UnansweredEntry } from '../../common/actions/access/unansweredEntry.ts'
import { HttpFailure } from './http.ts'
import { RequestId } from './RequestId.ts'
import { call } from './resource.ts'

/** What the service answered to the write of this key; nothing when it has stored none. */
export async function findStored(key: string): Promise<unknown> {
  const id = Object.assign(new RequestId(), { value: key })
  const refusal: unknown = await call(UnansweredEntry.find, {}, id).catch((failure: unknown) => failure)
  const { status, data } = refusal instanceof HttpFailure ? refusal : {}
  if (data?.error === 'saved_before') return data.saved
  if (status === 404) return undefined
  throw refusal
}
