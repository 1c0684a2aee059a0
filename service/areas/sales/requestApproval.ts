import type { DocumentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { DocumentKey } from './changeDocument.ts'

/** Asks for the approval of a document over its debtor's limit, in the transaction that stores it. */
export function requestApproval(
  db: Db,
  userNo: number,
  document: DocumentKey & Pick<DocumentHeader, 'hd_refno' | 'hd_name1' | 'hd_amount'>,
): void {
  const text = `${document.hd_refno} : ${document.hd_name1 ?? ''} : ${document.hd_amount.toFixed(2)}`
  db.atEnd(sql`insert into bill_request_approval (req_remark, req_desc, req_status, req_user_no, req_start_datetime, req_amount, req_doc, req_transno, req_type1, req_type2)
    values ('Credit Limit', ${text}, 'REQ', ${userNo}, now(), ${document.hd_amount}, ${document.hd_doc}, ${document.hd_transno}, ${document.hd_type1}, ${document.hd_type2})`)
}

/** Takes back the request of a document that is being changed. */
export const withdrawRequest = (db: Db, document: DocumentKey): Promise<number> =>
  db.run(sql`delete from bill_request_approval
    where req_status = 'REQ' and req_doc = ${document.hd_doc} and req_transno = ${document.hd_transno} and req_type1 = ${document.hd_type1} and req_type2 = ${document.hd_type2}`)
