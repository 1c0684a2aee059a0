import type { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { middleClaimMemo } from '../../../common/dictionary/accounting/middleClaimMemo.ts'
import { toPlaces } from '../../../common/rules/decimal.ts'
import { basePriceOf } from '../../../common/rules/makeLine.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { demand } from '../../entities/rights.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { readChart } from '../ledger/readChart.ts'
import { readType } from '../sales/readBasis.ts'
import { readDebtor } from '../sales/readDebtor.ts'
import { readProducts } from '../sales/readProducts.ts'
import { auditKeyed } from './auditKeyed.ts'
import { composeClaim, goodsReturned } from './composeClaim.ts'
import { settleReference } from './counters.ts'
import { readAmount, readNumber, readParty, readPicture, readTexts, unknown } from './readTyped.ts'
import { savingOf } from './saving.ts'
import { storeKeyed } from './storeKeyed.ts'

type Sent = ActionInput<typeof AccCashBook.saveClaimMemo>

/** Stores and posts a claim for goods or for an amount; its type says which. */
export async function saveClaim(call: Call, sent: Sent): Promise<Row[]> {
  const { db } = call
  const saving = savingOf(call)
  const isForGoods = await readIsForGoods(db, sent)
  demand(call.session.rights.get(isForGoods ? accountingRoutes.claimMemo : accountingRoutes.creditNote) === 'full')
  const debtor = await readParty(db, 'AR', sent.cm_debtor, 'cm_debtor')
  if (!(await db.row(sql`select from reasonmst where reason_no = ${sent.cm_reason} and reason_sys_delete_flag = 0`)))
    throw unknown('cm_reason')
  const typed = {
    cm_type: sent.cm_type,
    cm_reason: sent.cm_reason,
    cm_picture: readPicture(sent.cm_picture, 'cm_picture'),
    ...readTexts(middleClaimMemo, sent, ['cm_remark']),
    ...(isForGoods
      ? await priceGoods(db, sent, saving.accountingDate)
      : { cm_amount: readAmount(sent.cm_amount, 'cm_amount') }),
  }
  if (!typed.cm_remark) throw badRequest('You need to Key in Remark to proceed!', ['cm_remark'])
  const store = isForGoods && sent.cm_type === goodsReturned ? await findStore(db) : null

  const [chart, , reference] = await Promise.all([
    readChart(db),
    lockBooks(db),
    settleReference(db, 'AR', 'CDN', { day: saving.accountingDate }),
  ])
  const claim = composeClaim(chart, { debtor, reference, store, typed }, saving)
  const [cm_no] = await storeKeyed(db, middleClaimMemo, [claim])
  auditKeyed(call, middleClaimMemo.entity, { no: cm_no!, reference, amount: typed.cm_amount })
  return [{ cm_no, cm_amount: typed.cm_amount, reference }]
}

/** Where both lists have the code, the product tells which is meant. */
async function readIsForGoods(db: Db, { cm_type, cm_product_no }: Sent): Promise<boolean> {
  const type = await db.row<{ isForGoods: boolean }>(sql`
    select list_type = 'claim_memo_inv' as "isForGoods" from listofvaluemst
    where list_type in ('claim_memo_inv', 'claim_memo_acc') and list_code = ${cm_type} and list_sys_delete_flag = 0
    order by (list_type = 'claim_memo_inv') <> ${Boolean(cm_product_no)} limit 1`)
  if (!type) throw unknown('cm_type')
  return type.isForGoods
}

/** Goods are credited at the price that an invoice of the day would ask of this debtor. */
async function priceGoods(db: Db, sent: Sent, day: string) {
  const quantity = readNumber(sent.cm_qty, 'cm_qty').round(6)
  const [[product], debtor] = await Promise.all([
    readProducts(db, [sent.cm_product_no ?? 0], sent.cm_debtor, day),
    readDebtor(db, sent.cm_debtor),
  ])
  if (!product) throw unknown('cm_product_no')
  const price = basePriceOf(product, debtor!).price ?? 0
  const cm_amount = readAmount(quantity.times(price).toFixed(2), 'cm_amount')
  return { cm_product_no: product.prdt_no, cm_qty: toPlaces(quantity, 6), cm_price: price, cm_amount }
}

/** The store from which a new tax invoice of the first type would deliver. */
async function findStore(db: Db): Promise<number | null> {
  const first = await db.row<{ bilctrl_name: string }>(sql`select bilctrl_name from bill_control
    where bilctrl_doc = 'AR-BIL' and bilctrl_userdefine1 = 'I' and bilctrl_sys_delete_flag = 0
    order by bilctrl_sorting, bilctrl_name limit 1`)
  return (first && (await readType(db, 'AR-BIL', first.bilctrl_name))?.bilctrl_store) ?? null
}
