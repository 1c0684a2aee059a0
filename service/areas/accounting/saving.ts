import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Posted } from '../ledger/selectPosted.ts'

/** What a change needs to know of the document as it is stored. */
export interface Stored {
  added: string
  posting: number | null
  /** The same posting, of a party's document. */
  posted?: Posted | null
}

/** Who saves a document, and when it was saved first. */
export interface Saving {
  userNo: number
  /** Mark of his sign-in. */
  family?: string
  at: string
  /** The company's day of the first save. */
  accountingDate: string
  /** The posting of the document as it was stored so far. */
  replaces?: number | null
  posted?: Posted | null
  isChange?: boolean
}

/** The columns that tell who saved a document and when. */
export const stampsOf = (prefix: string, { userNo, family, at, isChange }: Saving): Row => ({
  ...(isChange
    ? {}
    : {
        [`${prefix}sys_add_date`]: at,
        [`${prefix}sys_add_user`]: userNo,
        [`${prefix}sys_add_family`]: family,
      }),
  [`${prefix}sys_last_mod_date`]: at,
  [`${prefix}sys_last_mod_user`]: userNo,
})

/** A user's save of this moment. A change brings the first save and the posting of what is stored. */
export function savingOf({ session }: Call, stored?: Stored): Saving {
  const at = new Date().toISOString()
  const posted = stored?.posted
  const day = todayIn(session.company.timeZone, new Date(stored?.added ?? at))
  return {
    userNo: session.userNo,
    family: session.family,
    at,
    // Only a post-dated cheque is posted on another day, and the company may have moved to another time zone.
    accountingDate: posted && !posted.received ? posted.accountingDate : day,
    replaces: stored?.posting,
    posted,
    isChange: Boolean(stored),
  }
}
