import { approvalRequestList } from '../../../common/actions/sales/approvalList.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, type Sql, sql } from '../../database/sql.ts'
import { nameApart } from '../../entities/namesakes.ts'
import { holdersOf } from '../access/mayEnter.ts'
import { type Notification, notifyUsers, tellUsers, withdrawNotifications } from '../notifications/notifyUsers.ts'
import type { ComposedHeader } from './composeDocument.ts'
import { type DocumentKey, isHeaderOf } from './documentKey.ts'
import { saleKindOf } from './saleKinds.ts'

const type = 'Approval Request'

/** The statement that tells all who may decide of each waiting request that they were not told of yet. */
export const tellOffice = (): Sql =>
  tellUsers(sql`
    select ${type} as type, req_no as record, req_desc as text, null as figures, 'Pending' as status,
      ${`${approvalRequestList}/`} || req_no as path, req_user_no as sender, users
    from bill_request_approval, (select array_agg(user_no) as users from (${holdersOf(approvalRequestList)}) one) office
    where req_status = 'REQ' and users is not null
      and not exists (select from notification_event where noti_type = ${type} and noti_refid = req_no)`)

/** Tells those who may decide only since a request waits of it too. Runs every hour. */
export async function ringOffice({ db }: Pick<Call, 'db'>): Promise<void> {
  await db.run(tellOffice())
  await db.run(sql`insert into notification_target (noti_event_id, noti_user_no)
    select noti_id, user_no from bill_request_approval
      join notification_event on noti_type = ${type} and noti_refid = req_no, (${holdersOf(approvalRequestList)}) office
    where req_status = 'REQ' and not exists (select from notification_target
      where noti_event_id = noti_id and noti_user_no = user_no)`)
}

/** Takes back what the office was told of a request that no longer waits. */
export const silenceOffice = (call: Pick<Call, 'db'>, req_no: number): Promise<void> =>
  withdrawNotifications(call, type, req_no)

/** Takes back what was told of a document: a newer decision has come, or its address is another now. */
export const silenceSalesman = (db: Db, key: DocumentKey): Promise<unknown> =>
  db.run(sql`update notification_target set noti_read = 1, noti_cleared = 1 from notification_event
    where noti_id = noti_event_id and noti_cleared = 0 and noti_type = ${saleKindOf(key.hd_doc).title}
      and noti_refid = ${key.hd_transno} and starts_with(noti_goto, ${pathOf(key)})`)

const pathOf = ({ hd_doc, hd_transno, hd_type1, hd_type2 }: DocumentKey): string =>
  `${[saleKindOf(hd_doc).path, hd_transno, hd_type1, hd_type2].join('/')}/`

/** Tells whoever asked for the decision on a document, and its salesman, what was decided. */
export async function tellSalesman(
  call: Call,
  key: DocumentKey,
  asker: number,
  status: Notification['status'],
): Promise<void> {
  const { document, title } = saleKindOf(key.hd_doc)
  const header = (await call.db.row<ComposedHeader>(
    sql`select * from ${name(document.header.table)} where ${isHeaderOf(key)}`,
  ))!
  const sellers = await call.db.rows<{ user_no: number }>(
    sql`select user_no from usersalesmanmap where slmn_no = ${header.hd_salesman}`,
  )
  await silenceSalesman(call.db, key)
  const described = await call.db.row<{ text: string }>(sql`select ${describeSale(header)} as text`)
  const users = [asker, ...sellers.map(({ user_no }) => user_no)]
  await notifyUsers(
    call,
    users.filter((user) => user !== call.session.userNo),
    {
      type: title,
      record: key.hd_transno,
      text: described!.text,
      status,
      path: pathOf(key) + header.hd_customer,
    },
  )
}

/**
 * A document in one line: its number, whose it is (with his code if another is called the same), the name on its paper if
 * that is another one, such as that of a building site, and its amount.
 */
export function describeSale({ hd_refno, hd_customer, hd_name1, hd_amount }: ComposedHeader): Sql {
  const amount = hd_amount.toLocaleString('en-US', { minimumFractionDigits: 2 })
  return sql`(select concat_ws(' : ', ${hd_refno}::text, ${nameApart('Debtor')},
    nullif(${hd_name1 || null}::text, dbtr_name1), ${amount}::text) from debtormst where dbtr_no = ${hd_customer})`
}
