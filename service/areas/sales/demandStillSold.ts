import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { sql } from '../../database/sql.ts'
import type { Composed } from './composeDocument.ts'

/**
 * Asks before a document is approved whose debtor was set inactive while it waited, such as one who has gone bankrupt,
 * and before an invoice whose goods were taken off sale meanwhile, such as recalled ones.
 */
export async function demandStillSold(
  call: Call,
  { header, lines }: Pick<Composed, 'header' | 'lines'>,
  isInvoice: boolean,
): Promise<void> {
  if (!call.answers) return
  const debtor = await call.db.row<{ name: string }>(sql`
    select dbtr_name1 as name from debtormst where dbtr_no = ${header.hd_customer} and dbtr_acc_active = 0`)
  if (debtor) demandYes(call, 'isStillCustomer', isInactive, debtor)
  if (!isInvoice) return
  const sold = lines.flatMap(({ dt_prdcode, dt_qty, dt_amount }) => (dt_qty && dt_amount >= 0 ? dt_prdcode : []))
  const stopped = await call.db.rows<{ name: string }>(sql`
    select prdt_name1 as name from productmst where prdt_no = any(${sold}) and prdt_active = 0 order by prdt_no`)
  const goods = someOf(stopped.map(({ name }) => name)).join(', ')
  if (goods) demandYes(call, 'isStillSold', isStopped, { goods })
}

const isInactive = '{{name}} is no longer active. Approve it all the same?'

const isStopped = 'No longer sold: {{goods}}. Approve it all the same?'
