import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import { sql } from '../../database/sql.ts'
import type { Composed } from './composeDocument.ts'

/** Asks before an invoice is approved whose goods were taken off sale while it waited, such as recalled ones. */
export async function demandStillSold(call: Call, lines: Composed['lines']): Promise<void> {
  if (!call.answers) return
  const sold = lines.flatMap(({ dt_prdcode, dt_qty, dt_amount }) => (dt_qty && dt_amount >= 0 ? dt_prdcode : []))
  const stopped = await call.db.rows<{ name: string }>(sql`
    select prdt_name1 as name from productmst where prdt_no = any(${sold}) and prdt_active = 0 order by prdt_no`)
  const goods = someOf(stopped.map(({ name }) => name)).join(', ')
  if (goods) demandYes(call, 'isStillSold', isStopped, { goods })
}

const isStopped = 'No longer sold: {{goods}}. Approve it all the same?'
