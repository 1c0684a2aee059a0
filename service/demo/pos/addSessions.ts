/*
 * Creates till sessions and payments for bills that are already stored, in a single SQL statement,
 * and then refreshes the statistics of both tables. Counters, payment types, card types and the
 * user `cashier` must exist beforehand, because inner joins silently drop whatever finds no match.
 */
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/**
 * Gives each bill of the tills its payment, in a closed session of one of its store's counters on its day. Most bills
 * that needed no change were paid by card; a few drawers were miscounted.
 */
export async function addSessions({ db, session }: Call): Promise<void> {
  const { timeZone } = session.company
  // Bills are spread over their store's counters by number and grouped into one session per
  // counter and day. A session opens at 08:45 local time, or with its first bill if that is
  // earlier, and never closes later than now. It starts with 200 and closes with 200 plus the cash
  // taken; in every 23 sessions the 7th is 0.50 short and the 18th 2.00 over. Payments find their
  // session by counter and local opening date, so the opening must stay on the day of the bills. A
  // bill without change is paid by card unless its number divides by 5.
  await db.run(sql`
    with bills as (
      select bill_header.*, counters[1 + hd_transno % cardinality(counters)] as counter,
        hd_pos_change_amount = 0 and hd_transno % 5 > 0 as is_card
      from bill_header join (select cr_store, array_agg(cr_id order by cr_no) as counters from pos_cash_regmst
        group by 1) stores
        on cr_store = hd_store where hd_doc = 'AR-BIL' and hd_type2 = 'POS'),
    days as (
      select counter, hd_store, hd_trandate, row_number() over (order by hd_trandate, counter) as place,
        least((hd_trandate + time '08:45') at time zone ${timeZone}, min(hd_sys_add_date)) as opened,
        least((hd_trandate + time '22:05') at time zone ${timeZone} + counter * interval '3 minutes',
          clock_timestamp()) as closed,
        coalesce(sum(hd_amount) filter (where not is_card), 0) as cash
      from bills group by 1, 2, 3),
    sessions as (
      insert into pos_cash_reg_start_close
        (tcr_id, tcr_pos_store_no, tcr_open_amt, tcr_opentime, tcr_open_userno, tcr_close_amt, tcr_closetime,
          tcr_close_userno)
      select counter, hd_store, 200, opened, user_no,
        200 + cash + case place % 23 when 7 then -0.5 when 18 then 2 else 0 end, closed, user_no
      from days join usermst on user_login = 'cashier' order by place returning *)
    insert into pos_pymt_detail (pymt_transeq_no, pymt_transno, pymt_type1, pymt_type2, pymt_type, pymt_bil_amount,
      pymt_received_amt, pymt_info1, pymt_info2, pymt_cashreg_id, pymt_sys_add_date, pymt_sys_add_user)
    select 0, hd_transno, hd_type1, hd_type2, tpop_no, hd_amount, hd_pos_received_amount,
      case when is_card then (select min(ccard_no) from credit_cardmst) + hd_transno % 2 end,
      case when is_card then 'xxxxxx' || 1000 + hd_transno * 7919 % 9000 end, tcr_no, hd_sys_add_date, tcr_open_userno
    from bills join sessions on tcr_id = counter and (tcr_opentime at time zone ${timeZone})::date = hd_trandate
    join type_of_paymentmst on tpop_code = case when is_card then 'CARD' else 'CASH' end order by hd_transno`)
  // Both tables have just been filled in bulk, and without this the planner could work from
  // outdated row counts until autovacuum gets to them.
  await db.run(sql`analyze pos_cash_reg_start_close, pos_pymt_detail`)
}
