import type { ApprovalList, BillRequest } from '../../../common/actions/sales/approvalList.ts'
import { AppError } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { logSave, newAuditId } from './audits.ts'
import { salesOrder } from './documentKinds.ts'
import { takeNumbers, writeReference } from './takeNumbers.ts'

export const approvalHandlers: Handlers<typeof ApprovalList> = {
  getApprovalList: async ({ db }) => ({ data: await readRequests(db, sql`req_status = 'REQ'`) }),
  getApproval: async ({ db }, { req_no }) => ({ data: await readRequests(db, sql`req_no = ${req_no}`) }),
  checkApprovalStatus: async ({ db }, { req_no }) => ({
    data: await db.rows(sql`select req_status from bill_request_approval where req_no = ${req_no}`),
  }),
  async updateApproveStatus(call, { req_no }) {
    await confirm(call, await decide(call, req_no, 'APV'))
    return {}
  },
  async updateDenyStatus(call, { req_no }) {
    await decide(call, req_no, 'DNY')
    return {}
  },
}

const readRequests = (db: Db, where: Sql) =>
  db.rows<BillRequest>(sql`select req_no, req_remark, req_desc, req_status, req_start_datetime, user_login_name
    from bill_request_approval left join usermst on user_no = req_user_no where ${where} order by req_start_datetime`)

interface Decided {
  req_transno: number
  req_type1: string
  req_type2: string
}

/** Only the first decision counts. */
async function decide({ db, session }: Call, number: number, status: 'APV' | 'DNY'): Promise<Decided> {
  const decided =
    await db.row<Decided>(sql`update bill_request_approval set req_status = ${status}, req_end_user_no = ${session.userNo}, req_end_datetime = now()
    where req_no = ${number} and req_status = 'REQ' returning req_transno, req_type1, req_type2`)
  if (!decided) throw new AppError(409, 'decided', 'Action is taken!')
  return decided
}

/**
 * An approved order becomes one like all others. If its number was a temporary one, it gets the next of its type's own
 * series.
 */
async function confirm(call: Call, { req_transno, req_type1, req_type2 }: Decided) {
  const { db, session, address } = call
  const type = await db.row<{
    bilctrl_type: string
    is_temporary: boolean
    idocstat_id: number | null
    idocstat_code: string | null
  }>(sql`
    select bilctrl_type, ${req_transno} > bilctrl_cur_no as is_temporary, idocstat_id, idocstat_code from bill_control
    left join invdoc_status on idocstat_type1 = bilctrl_doc and idocstat_type2 = bilctrl_name and idocstat_code <> 'New'
    where bilctrl_doc = ${salesOrder.doc} and bilctrl_name = ${req_type2} order by bilctrl_type, idocstat_sort limit 1`)
  if (!type) return
  const auditId = newAuditId()
  const isOrder = sql`hd_doc = ${salesOrder.doc} and hd_transno = ${req_transno} and hd_type1 = ${req_type1} and hd_type2 = ${req_type2}`
  await db.run(sql`update ord_header set hd_idocstat_code = ${type.idocstat_code ?? 'Confirmed'}, hd_idocstat_id = ${type.idocstat_id},
    hd_match_id = ${auditId}, hd_sys_last_mod_date = now(), hd_sys_last_mod_user = ${session.userNo} where ${isOrder}`)
  await db.run(
    logSave(
      salesOrder,
      'Modify',
      'After',
      sql`(select ${auditId}::text as id, ${`${address}:${session.login}`}::text as "user") saved`,
    ),
  )
  if (!type.is_temporary) return
  const [numbers] = await takeNumbers(db, [{ doc: salesOrder.doc, type: type.bilctrl_type, name: req_type2, count: 1 }])
  await db.run(
    sql`update ord_detail set dt_transno = ${numbers!.first} where dt_transno = ${req_transno} and dt_type1 = ${req_type1} and dt_type2 = ${req_type2}`,
  )
  await db.run(
    sql`update ord_header set hd_transno = ${numbers!.first}, hd_refno = ${writeReference(numbers!, numbers!.first)} where ${isOrder}`,
  )
}
