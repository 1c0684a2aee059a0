/*
 * Turns one claim sent for a debtor into one or more credits that are composed, stored and
 * audited. The claim's type decides which right is demanded, how the amounts are found and which
 * questions are asked. What was typed is checked first; then the books are locked, the amounts
 * worked out and the questions asked, and only then are references taken and claims stored.
 * Credits, references and stored numbers are matched by their place in the list, so their order
 * must stay the same throughout.
 */
import type { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { middleClaimMemo } from '../../../common/dictionary/accounting/middleClaimMemo.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { demand } from '../../entities/rights.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { readChart } from '../ledger/readChart.ts'
import { demandUnreplaced } from '../sales/demandOneRemedy.ts'
import { auditKeyed } from './auditKeyed.ts'
import { composeClaim } from './composeClaim.ts'
import { takeReferences } from './counters.ts'
import { creditGoods } from './creditGoods.ts'
import { demandCharged } from './demandCharged.ts'
import { demandDecided } from './demandDecided.ts'
import { demandFurther } from './demandFurther.ts'
import { demandOtherCredit, demandOtherReturn } from './demandOtherCredit.ts'
import { readAmount, readNumber, readParty, readPicture, readTexts, unknown } from './readTyped.ts'
import { savingOf } from './saving.ts'
import { storeKeyed } from './storeKeyed.ts'

type Sent = ActionInput<typeof AccCashBook.saveClaimMemo>

/** Stores and posts a claim for goods or for an amount; its type says which. Goods of several invoices make several. */
export async function saveClaim(call: Call, sent: Sent): Promise<Row[]> {
  const { db } = call
  const saving = savingOf(call)
  const isForGoods = await readIsForGoods(db, sent)
  // The type has to be read before this, as goods and amounts need different rights: full rights
  // to credit notes alone don't allow a return of goods.
  demand(call.session.rights.get(isForGoods ? accountingRoutes.claimMemo : accountingRoutes.creditNote) === 'full')
  const debtor = await readParty(db, 'AR', sent.cm_debtor, 'cm_debtor')
  if (!(await db.row(sql`select from reasonmst where reason_no = ${sent.cm_reason} and reason_sys_delete_flag = 0`)))
    throw unknown('cm_reason')
  const given = {
    cm_type: sent.cm_type,
    cm_reason: sent.cm_reason,
    cm_picture: readPicture(sent.cm_picture, 'cm_picture'),
    ...readTexts(middleClaimMemo, sent, ['cm_remark']),
  }
  if (!given.cm_remark) throw badRequest('You need to Key in Remark to proceed!', ['cm_remark'])
  // What came back before counts for the cents of this return.
  await lockBooks(db)
  const day = saving.accountingDate
  // Both branches give the same shape, a list of credits each with its chart and typed values, so
  // the steps below serve both. A plain amount is always a list of one.
  const credits = isForGoods
    ? await creditGoods(db, { ...sent, cm_qty: readNumber(sent.cm_qty, 'cm_qty') }, day)
    : [{ chart: await readChart(db), typed: { cm_amount: readAmount(sent.cm_amount, 'cm_amount') } }]
  const credited = credits.map(({ typed }) => typed)
  await demandDecided(call, debtor.no, credited, day)
  // This holds the first credit's amount only; the checks that need every amount are given the
  // whole list besides.
  const credit = { debtor: debtor.no, amount: credited[0]!.cm_amount, day, remark: given.cm_remark }
  if (!isForGoods) await demandOtherCredit(call, credit)
  else {
    await demandUnreplaced(call, credited, credit)
    // A truthy result here ends the questions about goods: neither of the two checks inside is
    // then made.
    if (!(await demandOtherReturn(call, credit, sent.cm_product_no))) {
      const isBeyond = credits.some((one) => 'isBeyond' in one && one.isBeyond)
      await demandFurther(call, debtor.no, credited, day, isBeyond)
      if (isBeyond) await demandCharged(call, debtor.no, sent.cm_product_no!, day)
    }
  }

  // References are taken after the last question, so a claim that is stopped there hasn't touched
  // the counter.
  const references = await takeReferences(
    db,
    'AR',
    'CDN',
    credits.map(() => day),
  )
  const claims = credits.map(({ chart, typed: own, ...goods }, place) => {
    // Large as it may be, the picture is kept once.
    const typed = { ...given, ...own, cm_picture: place ? null : given.cm_picture }
    return composeClaim(chart, { debtor, reference: references[place]!, ...goods, typed }, saving)
  })
  const numbers = await storeKeyed(db, middleClaimMemo, claims)
  return credits.map(({ typed: { cm_amount } }, place) => {
    const [cm_no, reference] = [numbers[place]!, references[place]!]
    auditKeyed(call, middleClaimMemo.entity, { no: cm_no, reference, amount: cm_amount })
    return { cm_no, cm_amount, reference }
  })
}

/** Where both lists have the code, the product tells which is meant. */
async function readIsForGoods(db: Db, { cm_type, cm_product_no }: Sent): Promise<boolean> {
  // False sorts before true. With a product, a code in both lists gives false for claim_memo_inv
  // (true <> true) and true for the other, so goods win; without one, or with 0, claim_memo_acc
  // wins. A code in one list only is taken from there, whatever the product.
  const type = await db.row<{ isForGoods: boolean }>(sql`
    select list_type = 'claim_memo_inv' as "isForGoods" from listofvaluemst
    where list_type in ('claim_memo_inv', 'claim_memo_acc') and list_code = ${cm_type} and list_sys_delete_flag = 0
    order by (list_type = 'claim_memo_inv') <> ${Boolean(cm_product_no)} limit 1`)
  if (!type) throw unknown('cm_type')
  return type.isForGoods
}
