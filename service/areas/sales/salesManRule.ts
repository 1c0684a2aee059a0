import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { foldCode } from '../../../common/rules/makeAlike.ts'
import { sql } from '../../database/sql.ts'
import { askSame } from '../../entities/demandSame.ts'
import type { SavingRule } from '../../entities/rules.ts'

/**
 * Whoever follows a salesman is easily typed over him, as his customers stay with the record: so does all that was sold,
 * and last month's commission would be the new one's. A corrected name has a word of the former one.
 */
export const salesManRule: SavingRule = {
  async follow(call, after, before) {
    if (!call.answers || !after || !before || after.slmn_name1 === before.slmn_name1) return
    const [names, former] = [after, before].map(({ slmn_name1 }) => (slmn_name1 as string).split(/\s+/).map(foldCode))
    if (names!.some((name) => former!.includes(name))) return
    const hasSold = await call.db.row(sql`select from bill_header where hd_salesman = ${after.slmn_no} limit 1`)
    if (hasSold) askSame(call, tableOf('SalesMan')!, after, before)
  },
}
