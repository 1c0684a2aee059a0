import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { DocumentKey } from './documentKey.ts'
import type { Sale } from './prepareSale.ts'
import { describeSale, silenceOffice, tellOffice } from './ringBell.ts'

/** What the office reads of a document that waits because of its debtor's limit. */
export const limitPassed = 'Credit Limit'

/** Makes a sale wait: it counts nowhere until it is approved. */
export function holdBack({ header, type }: Pick<Sale, 'header' | 'type'>): void {
  Object.assign(header, { hd_idocstat_code: 'New', hd_idocstat_id: type.waiting_id, hd_active: 0 })
}

/** Asks the office for its decision on a waiting document, as it is stored. `isOver`: the limit is the reason. */
export function requestApproval(db: Db, header: Sale['header'], isOver: boolean): void {
  db.atEnd(sql`insert into bill_request_approval
    (req_remark, req_desc, req_status, req_user_no, req_start_datetime, req_amount, req_doc, req_transno, req_type1,
      req_type2)
    values (${isOver ? limitPassed : 'Confirmation'}, ${describeSale(header)}, 'REQ', ${header.hd_sys_last_mod_user}, now(),
      ${header.hd_amount}, ${header.hd_doc}, ${header.hd_transno}, ${header.hd_type1}, ${header.hd_type2})`)
  db.atEnd(tellOffice())
}

/** Takes back the request of a document that is being changed, so that nobody approves what he hasn't seen. */
export async function withdrawRequest(db: Db, key: DocumentKey): Promise<void> {
  const withdrawn = await db.rows<{ req_no: number }>(sql`
    delete from bill_request_approval where req_status = 'REQ' and req_doc = ${key.hd_doc}
      and req_transno = ${key.hd_transno} and req_type1 = ${key.hd_type1} and req_type2 = ${key.hd_type2}
    returning req_no`)
  for (const { req_no } of withdrawn) await silenceOffice({ db }, req_no)
}
