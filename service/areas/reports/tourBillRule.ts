import { badRequest } from '../../core/appError.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'

/** A tour group can only have made a sale that is there: any other number would never show in its reports. */
export const tourBillRule: SavingRule = {
  async prepare({ db }, values, before) {
    const { hd_transno, hd_type1, hd_type2 } = { ...before, ...values }
    // What is left empty is refused as such.
    if (!hd_transno || !hd_type1 || !hd_type2) return
    const bill = await db.row(sql`select from bill_header where hd_doc = 'AR-BIL' and hd_active = 1
      and hd_transno = ${hd_transno} and hd_type1 = ${hd_type1} and hd_type2 = ${hd_type2}`)
    if (!bill) throw badRequest('{{fields}} names a record that does not exist.', ['hd_transno'])
  },
}
