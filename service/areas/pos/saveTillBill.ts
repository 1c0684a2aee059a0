/*
 * Saves a till's bill in two stages. saveTillBill reads all that the bill rests on with the single
 * query findBasis, has the bill composed, checks its payment and hands the result over in a Joined
 * together with storeBills. storeBills receives several such bills at once, takes the lock of the
 * books, checks each session and device, and writes documents and payments in one go. Prices and
 * taxes are thus those read before the lock, while the session is judged under it.
 */
import { readDocumentSettings, type SettingRow } from '../../../common/rules/documentSettings.ts'
import { maskCardNumber, natures } from '../../../common/rules/tillBill.ts'
import { AppError, badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { Joined } from '../../core/joined.ts'
import type { Db } from '../../database/database.ts'
import { fixed, listSlot, names, raw, Slot, sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { salesBill } from '../sales/documentKinds.ts'
import { noType, selectSettings, selectType, type TypeRow } from '../sales/readBasis.ts'
import { selectDebtor, toCustomer } from '../sales/readDebtor.ts'
import { selectProducts, toProduct } from '../sales/readProducts.ts'
import { type NewDocument, storeDocuments } from '../sales/storeDocuments.ts'
import { seriesOf } from '../sales/takeNumbers.ts'
import { composeTillBill, receiveCash, type SentBill, type TillBill } from './composeTillBill.ts'
import { counterClosed, findOpen, type OpenSession, refuseStranger } from './openSessions.ts'
import { tillMappings } from '../sales/tillMappings.ts'

/**
 * The one row that findBasis gives. Account and party are null when the store has no mapping, the
 * type when none is found, and products when no number matches, since json_agg over no rows gives
 * null and not an empty list.
 */
interface Found {
  settings: SettingRow[]
  store: number
  account: number | null
  party: Row | null
  salesman: number | null
  type: TypeRow | null
  products: Row[] | null
  nature: number | null
  isCardKnown: boolean
  operator: string
}

type PaidBill = TillBill &
  NewDocument & {
    payment: ReturnType<typeof takePayment>
    nature: number | null
    /**
     * Carried along because the device is compared only in storeBills, once the session's present
     * holder is known.
     */
    device: string | null | undefined
    /** Name of who saves it. */
    operator: string
  }

/** Works a bill and its payment out. It is stored together with others of the same moment. */
export async function saveTillBill({ db, session, address }: Call, sent: SentBill): Promise<Joined<PaidBill>> {
  const { billHeader, billDetail, pymtDetail, device_id: device } = sent
  // A payment without card details gets null here, so the query has a value for that slot.
  const { pymt_cashreg_id, pymt_type, pymt_info1 = null } = pymtDetail
  const productNos = billDetail.map(({ dt_prdcode }) => dt_prdcode)
  // The order of these arguments is that of the slots: 0 session, 1 products, 2 way to pay, 3
  // card, 4 user.
  const found = await db.row<Found>(findBasis(pymt_cashreg_id, productNos, pymt_type, pymt_info1, session.userNo))
  // Only an unknown session ends here. One that has been closed still gives a row and is refused
  // later, in storeBills.
  if (!found) throw counterClosed()
  const { store, account, party, type } = found
  if (!party || !account) throw badRequest('Please check debtor mapping!')
  if (!type) throw noType()
  // Without any product found this is an empty map; a line whose product is missing from it is
  // left to composeTillBill.
  const products = new Map(found.products?.map(toProduct).map((product) => [product.prdt_no, product]))
  const { sourceFrom } = readDocumentSettings(found.settings)
  // The salesman chosen by the query takes the place of the debtor's own, which may be inactive or
  // give way to the user's.
  const debtor = { ...toCustomer(party), dbtr_salesman_no: found.salesman }
  const basis = { store, account, type, products, party: debtor, sourceFrom }
  const bill = composeTillBill(basis, billHeader, billDetail, session.userNo)
  const payment = takePayment(bill, pymtDetail, found)
  const { nature, operator } = found
  const user = `${address}:${session.login}`
  return new Joined({ ...bill, payment, nature, device, operator, series: seriesOf(type), user }, storeBills)
}

/**
 * Checks the payment against the composed bill and builds its row. The row still lacks
 * pymt_transno, which storeBills adds once the bill has its number.
 */
function takePayment(bill: TillBill, sent: SentBill['pymtDetail'], { nature, isCardKnown }: Found) {
  const { header } = bill
  const isCard = nature === natures.card
  // Masked before anything else, so the row gets the masked number and not the one that was sent.
  const cardNumber = maskCardNumber(sent.pymt_info2 ?? '')
  if (!isCard && nature !== natures.cash) throw badRequest('The till takes cash and cards only.', ['pymt_type'])
  if (isCard && !isCardKnown) throw badRequest('Please Select Credit Card Type', ['pymt_info1'])
  if (isCard && !cardNumber) throw badRequest('Please Key In Credit Card Number', ['pymt_info2'])
  // The till shows a total before it sends the bill. If the service works out another, say 10
  // where 9.95 was sent, the customer has to see the new one first.
  if (sent.pymt_bil_amount !== header.hd_amount)
    throw new AppError(409, 'total_differs', 'The taxes have changed. Please check the new total.')
  // Must come before the row is built, which reads hd_pos_received_amount from the header of this
  // bill. A missing amount counts as 0.
  if (!isCard) receiveCash(bill, sent.pymt_received_amt ?? 0)
  return {
    pymt_transeq_no: 0,
    pymt_type1: header.hd_type1,
    pymt_type2: header.hd_type2,
    pymt_type: sent.pymt_type,
    pymt_bil_amount: header.hd_amount,
    pymt_received_amt: header.hd_pos_received_amount,
    pymt_info1: isCard ? sent.pymt_info1 : null,
    pymt_info2: isCard ? cardNumber : null,
    pymt_cashreg_id: sent.pymt_cashreg_id,
    pymt_sys_add_date: header.hd_sys_add_date,
    pymt_sys_add_user: header.hd_sys_add_user,
  }
}

/**
 * Stores what it can and answers for each bill separately, so one refused bill does not hold up
 * the others.
 */
async function storeBills(db: Db, bills: readonly PaidBill[]) {
  const sessions = bills.map(({ payment }) => payment.pymt_cashreg_id)
  // closeCounter takes the same lock, so a session found open behind it stays open until these
  // bills are in. That is why the lock is asked for first.
  const [, open] = await Promise.all([lockBooks(db), db.rows<OpenSession>(findOpen(sessions))])
  const refusals = bills.map(({ header, payment, device }) => {
    const session = open.find(({ tcr_no }) => tcr_no === payment.pymt_cashreg_id)
    return refuseStranger(session, header.hd_sys_add_user, device)
  })
  // Places in refusals match those in bills; undefined there means accepted.
  const accepted = bills.filter((_, place) => !refusals[place])
  await storeDocuments(db, salesBill, accepted)
  // Has to follow storeDocuments, as hd_transno is read from the headers here.
  const payments = accepted.map(({ header, payment }) => ({ ...payment, pymt_transno: header.hd_transno }))
  // With every bill refused there is no first payment from which to take the column names.
  if (payments.length) {
    // takePayment builds each row with the same keys, so the first one speaks for all.
    const fields = names(Object.keys(payments[0]!))
    // Naming the columns leaves the remaining ones to their defaults; json_populate_recordset
    // would fill them with null.
    db.atEnd(sql`insert into pos_pymt_detail (${fields})
      select ${fields} from json_populate_recordset(null::pos_pymt_detail, ${JSON.stringify(payments)}::json)`)
  }
  // Answers stand in the order of the bills, each an error or a header with its lines, so every
  // sender gets his own.
  return bills.map(
    ({ header, lines, operator, nature }, place) =>
      refusals[place] ?? [{ ...header, user_login_name: operator, tpop_nature: nature }, lines],
  )
}

/**
 * Place 1 is skipped because the list of product numbers below takes it.
 */
const [sessionNo, paymentType, cardType, userNo] = [0, 2, 3, 4].map((place) => new Slot(place))
const productNos = listSlot(1, 'integer')

const selling = sql`slmn_flag = 1 and slmn_sys_delete_flag = 0`
/** As on orders, the only one for whom the user sells, or else the debtor's. */
const salesman = sql`coalesce(
  (select min(slmn_no) from salemanmst join usersalesmanmap using (slmn_no)
    where user_no = ${userNo} and ${selling} having count(*) = 1),
  (select slmn_no from debtormst join salemanmst on slmn_no = dbtr_salesman_no
    where dbtr_no = mv_target_key1 and ${selling}))`

/**
 * The left join keeps a session whose store has no mapping, so the cashier hears about the mapping
 * and not that the counter is closed. The debtor is selected by a column of this outer query, not
 * by a slot. The condition after selectProducts begins with `and`, so that query has to end within
 * its where clause.
 */
const findBasis = fixed(
  'find till basis',
  sql`select tcr_pos_store_no as store, mv_target_key2 as account,
    (select row_to_json(party) from (${selectDebtor(raw('mv_target_key1'))}) party) as party,
    ${salesman} as salesman,
    (select row_to_json(type) from (${selectType(salesBill.doc, 'POS')}) type) as type,
    (select json_agg(setting) from (${selectSettings}) setting) as settings,
    (select json_agg(product) from (${selectProducts(productNos, null, null)}
      and prdt_sys_delete_flag = 0) product) as products,
    (select tpop_nature from type_of_paymentmst where tpop_no = ${paymentType} and tpop_sys_delete_flag = 0) as nature,
    exists (select from credit_cardmst where ccard_no = ${cardType} and ccard_sys_delete_flag = 0) as "isCardKnown",
    (select user_login_name from usermst where user_no = ${userNo}) as operator
  from pos_cash_reg_start_close left join ${tillMappings} on mv_source_key1 = tcr_pos_store_no
  where tcr_no = ${sessionNo}`,
)
