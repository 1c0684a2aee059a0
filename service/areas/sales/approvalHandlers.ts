/*
 * Lists the requests to approve a sale and settles them. Either way of settling goes through
 * decide first, which closes the request and hands back the document it is about; then the sale is
 * confirmed or denied, and last the person who asked is told.
 */
import type { ApprovalList, BillRequest } from '../../../common/actions/sales/approvalList.ts'
import { AppError } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { userName } from '../../entities/namesakes.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { confirmSale, denySale } from './decideSale.ts'
import type { DocumentKey } from './documentKey.ts'
import { limitPassed } from './requestApproval.ts'
import { silenceOffice, tellSalesman } from './ringBell.ts'

export const approvalHandlers: Handlers<typeof ApprovalList> = {
  getApprovalList: async ({ db }) => ({ data: await readRequests(db, sql`req_status = 'REQ'`) }),
  // Finds a request in whatever status it has; an unknown number gives an empty list, not an
  // error.
  getApproval: async ({ db }, { req_no }) => ({ data: await readRequests(db, sql`req_no = ${req_no}`) }),
  checkApprovalStatus: async ({ db }, { req_no }) => ({
    data: await db.rows(sql`select req_status from bill_request_approval where req_no = ${req_no}`),
  }),
  async updateApproveStatus(call, { req_no }) {
    const { asker, isOver, ...key } = await decide(call, req_no, 'APV')
    await tellSalesman(call, await confirmSale(call, key, isOver), asker, 'Approved')
    return {}
  },
  async updateDenyStatus(call, { req_no }) {
    // A denial has no use for isOver, but it is taken out by name, since it would otherwise stay
    // in key and be passed on as part of the document's key.
    const { asker, isOver: _, ...key } = await decide(call, req_no, 'DNY')
    const isStanding = await denySale(call, key)
    await tellSalesman(call, key, asker, isStanding ? 'Change denied. Still valid:' : 'Reject')
    return {}
  },
}

const readRequests = (db: Db, where: Sql) =>
  db.rows<BillRequest>(sql`
    select req_no, req_remark, req_desc, req_status, req_start_datetime, ${userName} as user_login_name
    from bill_request_approval left join usermst on user_no = req_user_no
    where ${where} order by req_start_datetime, req_no`)

/**
 * One row carries the document's key and what the follow-up needs. As isOver compares the stored
 * remark with limitPassed, a change of that wording would make requests already stored come out as
 * not over the limit.
 */
type Decided = DocumentKey & { asker: number; isOver: boolean }

/** Only the first decision counts. Answers the document that it is about, who asked for it, and if for its limit. */
async function decide(call: Call, number: number, status: 'APV' | 'DNY'): Promise<Decided> {
  const { db, session } = call
  // The lock on the books goes out ahead of the update; its result is not needed, hence the empty
  // place.
  const [, decided] = await Promise.all([
    lockBooks(db),
    db.row<Decided>(sql`
      update bill_request_approval set req_status = ${status}, req_end_user_no = ${session.userNo},
        req_end_datetime = now()
      where req_no = ${number} and req_status = 'REQ'
      returning req_doc as hd_doc, req_transno as hd_transno, req_type1 as hd_type1, req_type2 as hd_type2,
        req_user_no as asker, req_remark = ${limitPassed} as "isOver"`),
  ])
  // The update finds no row if the number is unknown or the status is no longer REQ, so the later
  // of two decisions on a request ends here, before any sale is touched.
  if (!decided) throw new AppError(409, 'decided', 'Action is taken!')
  await silenceOffice(call, number)
  return decided
}
