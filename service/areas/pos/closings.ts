/*
 * Reports on the sessions of counters, from opening to closing. readClosing gathers one session's
 * sales, discounts, counter, store and company in a single row and cuts it into the lists of the
 * reply; listClosings finds sessions by the company's days on which they closed. Both name the
 * cashier who opened the session, and through closedBy a second one only if somebody else closed
 * it.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { PosCashReg, PosClosingData } from '../../../common/actions/pos/posCashReg.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { natures } from '../../../common/rules/tillBill.ts'
import { instantAt } from '../../../common/rules/wallClock.ts'
import { notFound } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { userName } from '../../entities/namesakes.ts'

/** The fields of each list of the closing figures. */
const lists = [
  'tcr_open_amt tcr_opentime user_login_name tcr_close_amt tcr_close_userno tcr_closetime closed_by timeZone',
  'cash_total_sales cash_trn_count',
  'ccard_total_sales ccard_trn_count',
  'total_trn_count',
  'cr_code cr_store st_code st_name1 st_address1 st_address2 st_address3 st_address4 st_tel st_fax',
  'comp_name comp_regno comp_tel comp_fax comp_gst_no',
  'total_item_discount',
  'total_bill_discount',
].map((fields) => fields.split(' '))

/** The name of who closed a counter that another had opened. */
const closedBy = sql`(select ${userName} from usermst
  where user_no = tcr_close_userno and tcr_close_userno <> tcr_open_userno)`

/** What a session has sold, by the totals of its bills. Discounts other than 0 have indexes of their own. */
export async function readClosing({ db, session }: Call, sessionNo: number): Promise<PosClosingData> {
  // Payments of another nature enter neither sum but do count in total_trn_count: with 3 in cash,
  // 2 by card and 1 other, the counts are 3, 2 and 6.
  const [isCash, isCard] = [natures.cash, natures.card].map((nature) => sql`filter (where tpop_nature = ${nature})`)
  // Discounts come from subqueries, not joins, since a bill with three lines would otherwise count
  // its payment three times. Item discounts change sign: stored nets of -2.00 and -0.50 give 2.50.
  // The sums have no group by, so a session without sales still yields a row, with counts of 0,
  // item discount 0, and null for the cash, card and bill discount totals.
  const row = await db.row(sql`
    with paid as (
      select tpop_nature, pymt_bil_amount,
        (select hd_discount from bill_header where hd_discount <> 0
          and hd_transno = pymt_transno and hd_type1 = pymt_type1 and hd_type2 = pymt_type2) as bill_discount,
        (select -sum(dt_price_net) from bill_detail where dt_price_net <> 0
          and dt_transno = pymt_transno and dt_type1 = pymt_type1 and dt_type2 = pymt_type2) as item_discount
      from pos_pymt_detail join type_of_paymentmst on tpop_no = pymt_type
      where pymt_cashreg_id = ${sessionNo} and pymt_active = 1),
    sums as (
      select sum(pymt_bil_amount) ${isCash} as cash_total_sales, count(*) ${isCash} as cash_trn_count,
        sum(pymt_bil_amount) ${isCard} as ccard_total_sales, count(*) ${isCard} as ccard_trn_count,
        count(*) as total_trn_count, coalesce(sum(item_discount), 0) as total_item_discount,
        nullif(sum(bill_discount), 0) as total_bill_discount
      from paid)
    select sums.*, opened.*, counter.*, store.*, ${userName} as user_login_name, ${closedBy} as closed_by, comp_name, comp_regno, comp_tel, comp_fax, comp_gst_no
    from sums, pos_cash_reg_start_close opened join pos_cash_regmst counter on cr_id = tcr_id
    join storemst store on st_no = tcr_pos_store_no join usermst on user_no = tcr_open_userno
    join companymst on comp_id = 1 where tcr_no = ${sessionNo}`)
  // No row means that the session, or its counter, store, opening user or company, was not found.
  if (!row) throw notFound()
  const all: Row = { ...row, timeZone: session.company.timeZone }
  // Each list becomes an array of one object, in the order of lists, so that order is part of the
  // reply. The cast hides mismatches from the type checker: a column renamed in the query but not
  // in lists would come out undefined.
  return lists.map((fields) => [Object.fromEntries(fields.map((field) => [field, all[field]]))]) as never
}

/** The sessions that closed on some of the company's days, the last first. */
export async function listClosings(
  { db, session }: Call,
  { DateFrom, DateTo, Store, Counter }: ActionInput<typeof PosCashReg.getReportListingData>,
) {
  const { timeZone } = session.company
  const today = todayIn(timeZone)
  // Without DateTo the range ends today, and without DateFrom it covers only its last day; so no
  // dates at all means today.
  const last = DateTo ?? today
  // The end is exclusive, 24 * 60 minutes into the last day, so closings late that evening are
  // still included.
  const [from, to] = [instantAt(timeZone, DateFrom ?? last, 0), instantAt(timeZone, last, 24 * 60)]
  // Sessions that are still open have no tcr_closetime and fail the comparison. concat_ws skips a
  // null closedBy, so one name stands alone where the same user opened and closed.
  const data = await db.rows<never>(sql`
    select tcr_no as no_receipt, st_code as store, cr_code as cashreg, concat_ws(' / ', ${userName}, ${closedBy}) as cashier,
      to_char(tcr_closetime at time zone ${timeZone}, 'YYYY-MM-DD HH24:MI:SS') as receipt_time
    from pos_cash_reg_start_close join pos_cash_regmst on cr_id = tcr_id join storemst on st_no = tcr_pos_store_no
    join usermst on user_no = tcr_open_userno
    where tcr_closetime >= ${new Date(from)} and tcr_closetime < ${new Date(to)}
      and st_no = coalesce(${Store}, st_no) and cr_no = coalesce(${Counter}, cr_no)
    order by tcr_closetime desc, tcr_no desc`)
  return { data, today }
}
