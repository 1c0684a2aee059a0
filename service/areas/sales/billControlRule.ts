import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { name, sql } from '../../database/sql.ts'
import { inUse } from '../../entities/demandUnused.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { demandOwnNumbers, type NumberedType, seriesOfType } from '../ledger/demandOwnNumbers.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { salesBill } from './documentKinds.ts'

/** Keeps a document type as long as documents name it, its numbers from another type, and its counter from being set back. */
export const billControlRule: SavingRule = {
  isCompared: true,
  /** Documents are numbered all the time, also while somebody has the form of their type open. */
  async prepare({ db }, values, before) {
    const type = { ...before, ...values } as unknown as NumberedType & { bilctrl_doc: string }
    const series = seriesOfType(type)
    const isNew = series.format !== (before && seriesOfType(before as unknown as NumberedType).format)
    if (isNew && type.bilctrl_doc === salesBill.doc) await demandOwnNumbers(db, series, 'bilctrl_prefix')
    if (!before) return
    const counter = await db.row<{ last: number }>(sql`select bilctrl_cur_no as last from bill_control
      where bilctrl_doc = ${before.bilctrl_doc} and bilctrl_type = ${before.bilctrl_type}
        and bilctrl_name = ${before.bilctrl_name} for update`)
    if (Number(values.bilctrl_cur_no) < counter!.last) delete values.bilctrl_cur_no
  },
  lockDeletion: ({ db }) => lockBooks(db),
  async follow(call, after, before) {
    if (after || !before) return
    const table = tableOf(String(before.bilctrl_doc).endsWith('ORD') ? 'OrderHeader' : 'BillHeader')!
    const isNamed = sql`hd_doc = ${before.bilctrl_doc} and hd_type2 = ${before.bilctrl_name}`
    if (await call.db.row(sql`select from ${name(table.table)} where ${isNamed} limit 1`)) throw inUse(call, [table])
  },
}
