/*
 * Answers the calls of a till about its bills: storing one, asking whether one was stored, and
 * listing or printing those that were. Storing and the store mappings are handed to other modules;
 * the rest are reads built on two shared SQL fragments, paidBills for a bill with its payment and
 * counter, and itsLines for its lines. Both the search and today's list go through listBills, so
 * they show the same columns.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { userName } from '../../entities/namesakes.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { saveTillBill } from './saveTillBill.ts'
import { listMappings } from './storeMappings.ts'

/** The bills of the tills, each with its payment, session, counter, store and operator: who saved it. */
const paidBills = sql`bill_header
  join pos_pymt_detail on pymt_transno = hd_transno and pymt_type1 = hd_type1 and pymt_type2 = hd_type2
  join pos_cash_reg_start_close on tcr_no = pymt_cashreg_id join pos_cash_regmst on cr_id = tcr_id
  join storemst on st_no = hd_store join usermst on user_no = coalesce(pymt_sys_add_user, tcr_open_userno)`
/**
 * Number and both types together identify a document, so all three are matched; the number alone
 * could bring in lines of another type. Joined to paidBills it gives a row for each line, with the
 * bill's own figures repeated.
 */
const itsLines = sql`join bill_detail on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2`

export const billHandlers: Handlers<typeof PosSaveBill> = {
  create: saveTillBill,
  // Looks up the answer that was kept under the call's key, so that a till can learn whether a
  // bill went through. An unknown key gives hd_amount null instead of an error.
  async findStored({ db, session }, { key }) {
    // One that is just being stored is waited for.
    await lockBooks(db)
    const kept = await db.row<{ answer: string }>(sql`
      select answer from kestrova.answers where company_id = ${session.company.id} and key = ${key}`)
    // The kept answer may be one object or a list of them; flat() brings both to a list, of which
    // the first counts. Without a kept answer 'null' is parsed, and bill is null.
    const [bill] = [JSON.parse(kept?.answer ?? 'null')].flat()
    return bill?.hd_type2 === 'POS' ? { hd_amount: bill.hd_amount, tpop_nature: bill.tpop_nature } : { hd_amount: null }
  },
  GetMobilePosListing: listBills,
  async GetDefaultMobilePosListing(call) {
    // Read once, so that the list and the day named in the reply agree even around midnight.
    const today = todayIn(call.session.company.timeZone)
    return { ...(await listBills(call, { hd_trandate: today })), today }
  },
  GetMobilePosListingDetail: async ({ db, session }, { hd_refno }) => ({
    data: await db.rows(sql`
      select dt_sorting, dt_sorting as dt_prdcode, dt_desc, dt_qty, dt_price, dt_price_net, dt_amount,
        dt_amount as dt_amt, dt_pvat_type, dt_pvat_percent, dt_gross_vat_amount,
        hd_refno, hd_gross, hd_discount, hd_round, hd_amount, hd_vat_amt, hd_vat_type as vat_type, hd_sys_last_mod_date,
        tpop_nature, pymt_received_amt, hd_pos_change_amount as bil_change, coalesce(pymt_info2, '0') as pymt_info2,
        ${userName} as user_login_name, cr_code, st_code, st_address1, st_address2, st_address3, st_address4,
        st_tel, st_fax,
        ${session.company.timeZone}::text as "timeZone"
      from ${paidBills} ${itsLines} join type_of_paymentmst on tpop_no = pymt_type
      where hd_refno = ${hd_refno} order by dt_transeqno`),
  }),
  // Lines of older versions have their taxes before the bill's discount; there the highest rate takes the odd cent.
  GetGstSummaryFooter: async ({ db }, { transno, dt_type1, dt_type2 }) => ({
    data: await db.rows(sql`
      with rates as (
        select dt_pvat_percent as vat_rate, hd_vat_amt, sum(dt_amount - coalesce(dt_bill_discount, 0)) as amount,
          round(sum(dt_gross_vat_amount)
            * coalesce(hd_vat_amt / nullif(sum(sum(dt_gross_vat_amount)) over (), 0), 1), 2) as tax
        from ${paidBills} ${itsLines}
        where hd_transno = ${transno} and hd_type1 = ${dt_type1} and hd_type2 = ${dt_type2}
        group by dt_pvat_percent, hd_vat_amt)
      select vat_rate, amount,
        tax + case vat_rate when max(vat_rate) over () then hd_vat_amt - sum(tax) over () else 0 end as vat_amount
      from rates order by vat_rate`),
  }),
  GetStoreMapping: listMappings,
}

async function listBills({ db, session }: Call, asked: ActionInput<typeof PosSaveBill.GetMobilePosListing>) {
  const { hd_trandate, hd_store, hd_counter } = asked
  const reference = asked.hd_refno?.trim() ?? ''
  // A reference without a date must match exactly, on whatever day. With a date, or without both,
  // the day limits the list and the reference may be any part of the number, in upper or lower
  // case: "a12" then finds "XA123".
  const isAsked =
    reference && !hd_trandate
      ? sql`hd_refno = ${reference}`
      : sql`hd_trandate = ${hd_trandate ?? todayIn(session.company.timeZone)}
          and strpos(lower(hd_refno), lower(${reference})) > 0`
  // A null store or counter makes coalesce compare the column with itself, which leaves that
  // filter open.
  const data = await db.rows<never>(sql`
    select hd_transno, hd_type1, hd_type2, hd_trandate, hd_refno, cr_code as hd_counter, st_code as hd_store, hd_amount,
      ${userName} as user_login_name
    from ${paidBills}
    where ${isAsked} and hd_sys_delete_flag = 0
      and st_no = coalesce(${hd_store}, st_no) and cr_no = coalesce(${hd_counter}, cr_no)
    order by hd_transno desc`)
  return { data }
}
