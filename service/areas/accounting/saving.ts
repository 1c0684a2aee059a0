import type { Row } from '../../core/call.ts'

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
