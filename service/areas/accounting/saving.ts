import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call, Row } from '../../core/call.ts'

/** Who saves a document, and when it was saved first. */
export interface Saving {
  userNo: number
  at: string
  /** The company's day of the first save. */
  accountingDate: string
  /** The posting of the document as it was stored so far. */
  replaces?: number | null
  isChange?: boolean
}

/** The columns that tell who saved a document and when. */
export const stampsOf = (prefix: string, { userNo, at, isChange }: Saving): Row => ({
  ...(isChange ? {} : { [`${prefix}sys_add_date`]: at, [`${prefix}sys_add_user`]: userNo }),
  [`${prefix}sys_last_mod_date`]: at,
  [`${prefix}sys_last_mod_user`]: userNo,
})

/** A user's save of this moment. A change brings the first save and the posting of what is stored. */
export function savingOf({ session }: Call, stored?: { added: string; posting: number | null }): Saving {
  const at = new Date().toISOString()
  return {
    userNo: session.userNo,
    at,
    accountingDate: todayIn(session.company.timeZone, new Date(stored?.added ?? at)),
    replaces: stored?.posting,
    isChange: Boolean(stored),
  }
}
