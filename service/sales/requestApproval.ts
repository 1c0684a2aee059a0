import type { DocumentHeader } from '../../common/actions/inventSalesOrder.ts'
import type { Call } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { type Sql, sql } from '../database/sql.ts'
import type { DocumentKey } from './changeDocument.ts'

type Waiting = DocumentKey & Pick<DocumentHeader, 'hd_refno' | 'hd_name1' | 'hd_amount'>

/** Asks for the approval of a document over its debtor's limit. A request that still waits takes the new amount. */
export async function requestApproval({ db, session }: Call, document: Waiting): Promise<void> {
  const text = `${document.hd_refno} : ${document.hd_name1 ?? ''} : ${document.hd_amount.toFixed(2)}`
  const isRenewed = await db.run(sql`update bill_request_approval set req_amount = ${document.hd_amount}, req_desc = ${text} where ${waitsFor(document)}`)
  if (isRenewed) return
  await db.run(sql`insert into bill_request_approval (req_remark, req_desc, req_status, req_user_no, req_start_datetime, req_amount, req_doc, req_transno, req_type1, req_type2)
    values ('Credit Limit', ${text}, 'REQ', ${session.userNo}, now(), ${document.hd_amount}, ${document.hd_doc}, ${document.hd_transno}, ${document.hd_type1}, ${document.hd_type2})`)
}

/** A document that no longer needs an approval no longer asks for it. */
export const withdrawRequest = (db: Db, document: DocumentKey): Promise<number> => db.run(sql`delete from bill_request_approval where ${waitsFor(document)}`)

const waitsFor = (document: DocumentKey): Sql =>
  sql`req_status = 'REQ' and req_doc = ${document.hd_doc} and req_transno = ${document.hd_transno} and req_type1 = ${document.hd_type1} and req_type2 = ${document.hd_type2}`
