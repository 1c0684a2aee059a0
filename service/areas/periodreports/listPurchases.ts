/*
 * Answers a grid of purchase bills for a month or a day. The asked time becomes a span, the span a
 * selection of documents, and that selection is used twice: for the page of rows and for the count
 * of all of them.
 */
import type { Purchase } from '../../../common/actions/periodreports/periodReports.ts'
import type { SearchReply } from '../../../common/actions/replies.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { nameApart } from '../../entities/namesakes.ts'
import { purchaseBill } from '../sales/documentKinds.ts'
import { selectDocuments } from './documents.ts'
import { type Paging, pageOf } from './pageOf.ts'
import { spanOf } from './reportSpan.ts'

type Asked = Paging & { hd_trandate?: string; month?: number; year?: number }

/** The number that a supplier gave his bill; ours where it wasn't sent along. */
export const suppliersNumber = sql`coalesce(nullif(hd_yourno, ''), hd_refno)`

/** The purchases of a month or a day, the oldest first. */
export async function listPurchases({ db, session }: Call, asked: Asked): Promise<SearchReply<Purchase>> {
  const { hd_trandate, month, year } = asked
  const today = todayIn(session.company.timeZone)
  const span = spanOf({ period: 'Monthly' }, { hd_trandate, month_number: month, year }, today)
  const purchases = selectDocuments(purchaseBill, {}, span)
  // Another column than these is ignored, and the usual order holds. As hd_refno is also the name
  // of an output column, sorting by it follows the number shown, not the one stored under that
  // name.
  const sortable = ['hd_refno', 'hd_trandate', 'supplier', 'hd_amount']
  // The left join keeps a bill whose supplier isn't found, so the rows of all pages agree with the
  // count.
  const [rows, total] = await Promise.all([
    db.rows<Purchase>(sql`
      select ${suppliersNumber} as hd_refno, hd_trandate, hd_amount, crdt_code, crdt_name1,
        ${nameApart('Creditor')} as supplier, hd_transno, hd_type1, hd_type2
      from (${purchases}) purchases left join creditormst on crdt_no = hd_customer
      ${pageOf(asked, sortable, raw('hd_trandate, hd_transno, hd_type2'))}`),
    db.row<{ count: number }>(sql`select count(*) as count from (${purchases}) purchases`),
  ])
  return { data: { rows, count: total!.count } }
}
