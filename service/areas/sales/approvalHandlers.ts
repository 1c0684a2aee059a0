import { type ApprovalList, approvalRoute, type BillRequest } from '../../../common/actions/sales/approvalList.ts'
import { AppError, forbidden } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { confirmSale, denySale } from './decideSale.ts'
import type { DocumentKey } from './documentKey.ts'

export const approvalHandlers: Handlers<typeof ApprovalList> = {
  getApprovalList: async ({ db }) => ({ data: await readRequests(db, sql`req_status = 'REQ'`) }),
  getApproval: async ({ db }, { req_no }) => ({ data: await readRequests(db, sql`req_no = ${req_no}`) }),
  checkApprovalStatus: async ({ db }, { req_no }) => ({
    data: await db.rows(sql`select req_status from bill_request_approval where req_no = ${req_no}`),
  }),
  async updateApproveStatus(call, { req_no }) {
    await refuseOwn(call, req_no)
    await confirmSale(call, await decide(call, req_no, 'APV'))
    return {}
  },
  async updateDenyStatus(call, { req_no }) {
    await denySale(call, await decide(call, req_no, 'DNY'))
    return {}
  },
}

const readRequests = (db: Db, where: Sql) =>
  db.rows<BillRequest>(sql`select req_no, req_remark, req_desc, req_status, req_start_datetime, user_login_name
    from bill_request_approval left join usermst on user_no = req_user_no where ${where}
      order by req_start_datetime, req_no`)

/** Nobody approves what he has asked for himself, unless he is the only one who decides. */
async function refuseOwn({ db, session: { userNo } }: Call, number: number) {
  const other = await db.row(sql`select from bill_request_approval
    where req_no = ${number} and req_user_no = ${userNo} and exists (
      select from usermst join roleusermap using (user_no) join rolemst using (role_no)
        join roleroutemap using (role_no) join routemst using (route_no)
      where route_path = ${approvalRoute} and role_permission <> '1' and user_no <> ${userNo}
        and user_active = 1 and user_sys_delete_flag = 0 and role_sys_delete_flag = 0)`)
  if (other) throw forbidden('You have asked for this yourself. Somebody else has to approve it.')
}

/** Only the first decision counts. Answers the document that it is about. */
async function decide({ db, session }: Call, number: number, status: 'APV' | 'DNY'): Promise<DocumentKey> {
  const [, decided] = await Promise.all([
    lockBooks(db),
    db.row<DocumentKey>(sql`
      update bill_request_approval set req_status = ${status}, req_end_user_no = ${session.userNo},
        req_end_datetime = now()
      where req_no = ${number} and req_status = 'REQ'
      returning req_doc as hd_doc, req_transno as hd_transno, req_type1 as hd_type1, req_type2 as hd_type2`),
  ])
  if (!decided) throw new AppError(409, 'decided', 'Action is taken!')
  return decided
}
