import { exact } from '../../../common/rules/decimal.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { name, sql } from '../../database/sql.ts'
import type { ComposedHeader } from './composeDocument.ts'
import type { DocumentKind } from './documentKinds.ts'
import { readSettings } from './readBasis.ts'
import { readOwed } from './readOwed.ts'

/**
 * Asks before an approved document brings its debtor over his limit, though its request says nothing of that: while it
 * waited, others may have been approved. One that a change makes no dearer gives him no credit. `relief` is by how much
 * less his orders count than they do as stored.
 */
export async function demandCredit(
  call: Call,
  { headerAudit }: DocumentKind,
  { hd_customer, hd_amount, hd_counted_id }: ComposedHeader,
  relief: number,
): Promise<void> {
  if (!call.answers || !(await readSettings(call.db)).hasCreditLimit) return
  const debtor = await call.db.row<{ name: string; limit: number }>(sql`
    select dbtr_name1 as name, dbtr_limit as limit from debtormst where dbtr_no = ${hd_customer} and dbtr_limit <> 0
      and not exists (select from ${name(headerAudit.table)} where id_no = ${hd_counted_id} and action = 'Before'
        and hd_customer = dbtr_no and hd_amount >= ${hd_amount})`)
  if (!debtor) return
  const owed = exact((await readOwed(call.db, [hd_customer])).get(hd_customer))
    .minus(relief)
    .toNumber()
  if (owed <= debtor.limit) return
  const [total, limit] = [owed, debtor.limit].map((amount) => amount.toLocaleString('en-US', twoPlaces))
  demandYes(call, 'isCreditMeant', passesLimit, { name: debtor.name, total, limit })
}

const twoPlaces = { minimumFractionDigits: 2, maximumFractionDigits: 2 }
const passesLimit = '{{name}} will owe {{total}}, which is over the credit limit of {{limit}}. Approve it all the same?'
