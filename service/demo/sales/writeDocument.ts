/*
 * Turns invented deals into orders and invoices, through the same composing step that serves the
 * sales area. A basket is filled first and its rows become part of a Deal; writeDocument then
 * composes header and lines from that deal and the shared Trade. Nothing is saved here: the result
 * carries the series from which its number is still to come. Randomness comes in only through the
 * given Chance, while filling a basket.
 */
import { changeLine, chooseUnit, discountLine, type SalesDocumentLine } from '../../../common/rules/documentLine.ts'
import { makeLine } from '../../../common/rules/makeLine.ts'
import { type SentLine, writeLines } from '../../../common/rules/storedLines.ts'
import { type Composed, composeDocument } from '../../areas/sales/composeDocument.ts'
import { type DocumentKind, salesBill, salesOrder } from '../../areas/sales/documentKinds.ts'
import type { Customer } from '../../areas/sales/readDebtor.ts'
import { type Series, seriesOf } from '../../areas/sales/takeNumbers.ts'
import type { Chance } from './chance.ts'
import type { Trade } from './readTrade.ts'

/** A document of the past, ready for its number. */
export interface PastDocument extends Composed {
  kind: DocumentKind
  series: Series
}

/** What is sold to whom, where and when. */
export interface Deal {
  customer: Customer
  store: number
  /**
   * Null is allowed here; a null source, unlike a null salesman, falls back to what composing put
   * in the header.
   */
  salesman: number | null
  source: number | null
  rows: SentLine[]
  /**
   * Percent off the whole bill; 0 means none.
   */
  billDiscount: number
}

/**
 * The keys are also keys of the trade's types, so one word selects both the kind and the type row.
 * Till bills can't be made this way.
 */
const kinds = { order: salesOrder, invoice: salesBill }

/**
 * Makes a document of a deal just as the service makes one that a screen sends. `at` is the point in time at which
 * somebody saved it.
 */
export function writeDocument(
  trade: Trade,
  type: keyof typeof kinds,
  deal: Deal,
  day: string,
  at: string,
): PastDocument {
  const typeRow = trade.types[type]
  const typed = {
    hd_type2: typeRow.bilctrl_name,
    hd_customer: deal.customer.dbtr_no,
    hd_trandate: day,
    hd_salesman: deal.salesman,
    bill_discount_by_percent: deal.billDiscount,
    ...addressOf(deal.customer),
  }
  const { header, lines } = composeDocument(
    kinds[type],
    { settings: trade.settings, type: typeRow, party: deal.customer, products: trade.sold },
    typed,
    deal.rows,
    1,
  )
  // Set after composing, so that these values replace whatever the header holds by then. Both time
  // stamps get the past moment, as if nobody had touched the document since.
  Object.assign(header, {
    hd_store: deal.store,
    hd_source: deal.source ?? header.hd_source,
    hd_match_id: null,
    hd_sys_add_date: at,
    hd_sys_last_mod_date: at,
  })
  return {
    kind: kinds[type],
    series: seriesOf(typeRow),
    header,
    lines,
  }
}

const addressOf = (customer: Customer) => ({
  hd_add1: customer.dbtr_address1,
  hd_add2: customer.dbtr_address2,
  hd_o_tel: customer.dbtr_off_tel,
  hd_area: customer.dbtr_area_no,
})

/** A few products that the store sells, some of them by the carton. */
export function fillBasket(trade: Trade, chance: Chance, customer: Customer, offered: readonly number[]): SentLine[] {
  const terms = { dbtr_price_category: customer.dbtr_price_category, settings: trade.settings }
  // Draws may repeat and the set drops repeats, so places 3, 8, 3 give two lines, and a basket can
  // end up with a single product.
  const chosen = new Set(Array.from({ length: chance.between(2, 6) }, () => chance.pick(offered, 0.6)))
  const lines = [...chosen].map((place): SalesDocumentLine => {
    const line = makeLine(trade.products[place]!, 1, terms)
    // A unit of one piece is no carton; without a larger one the line stays in its first unit.
    const carton = line.units.find(({ repk_qty }) => repk_qty > 1)
    const inUnit = carton && chance.happens(0.45) ? chooseUnit(line, carton) : line
    // Pieces are bought by the handful and cartons singly: 2 cartons of 12 are already 24 pieces.
    const bought = changeLine(inUnit, {
      qty: inUnit === line ? chance.between(4, 24) : chance.between(1, 3),
    })
    // Returning here keeps a discounted line from also being free, so about 1.4 % of lines are
    // free (0.92 × 0.015).
    if (chance.happens(0.08)) return discountLine(bought, { percent: chance.pick([5, 10]) })
    return chance.happens(0.015) ? changeLine(bought, { foc: true }) : bought
  })
  return writeLines(lines, trade.settings)
}
