/*
 * Checks with 500 invented invoices that returning everything piece by piece credits exactly what
 * the invoice charged, to the cent. invent builds a sale whose header comes from computeTotals,
 * and the test returns random quantities of random products until none are left. Every credit is
 * worked out from what came back before it, so termsOfSale and creditReturn are tested together.
 */
import { expect, test } from 'vitest'
import { computeTotals } from '../../../common/rules/computeTotals.ts'
import { creditReturn } from '../../../common/rules/creditReturn.ts'
import { type Sale, termsOfSale } from './termsOfSale.ts'

/**
 * A fixed seed gives the same invoices on every run. The numbers are drawn in sequence, so one
 * more or one fewer draw anywhere changes all the sales after it.
 */
let seed = 1
/**
 * The upper bound is included: the first call with 3 turns the seed into 48271 and answers 48271 %
 * 4 = 3.
 */
const upTo = (most: number) => (seed = (seed * 48_271) % 2_147_483_647) % (most + 1)
const pick = <One>(all: readonly One[]): One => all[upTo(all.length - 1)]!

/** An invoice of up to six lines under any setting, with amounts of any cents. */
function invent(): Sale {
  const products = Array.from({ length: 1 + upTo(3) }, (_, no) => ({
    dt_prdcode: no + 1,
    dt_vat_no: pick([1, 2]),
    dt_pvat_type: pick(['Include', 'Exclude', 'Exclude', 'Exemption']),
    dt_pvat_percent: pick([5, 6, 7, 10]),
    dt_discountable: pick([0, 1, 1]),
    dt_taxable: pick([0, 1, 1]),
  }))
  // The first lines give each product one with a price from 0.01 to 100.00. Up to two more repeat
  // products from the start, and may be free.
  const lines = Array.from({ length: products.length + upTo(2) }, (_, at) => ({
    ...products[at % products.length]!,
    dt_qty: 1 + upTo(11),
    dt_amount: at < products.length || upTo(1) ? (1 + upTo(9999)) / 100 : 0,
  }))
  const billTax = pick([null, null, 6, 8])
  const percent = pick([0, 0, 7.5, 33.33])
  const totals = computeTotals(
    lines.map((line) => ({
      price: line.dt_amount,
      vat_no: line.dt_vat_no,
      vat_type: line.dt_pvat_type,
      vat_rate: line.dt_pvat_percent,
      prdt_discountable: line.dt_discountable,
      prdt_taxable: line.dt_taxable,
    })),
    { billTax, isTaxableOnly: pick([true, false]) },
    percent,
  )
  const header = {
    hd_gross: totals.subTotal,
    hd_discount: totals.total_bill_discount_amt,
    hd_vat_amt: totals.vatTotal,
    hd_percent_tax: billTax ?? 0,
    hd_xtax: totals.total_SST_amt,
    hd_round: totals.roundTotal,
    hd_amount: totals.netTotal,
  }
  return {
    header: header as Sale['header'],
    lines: lines.map((line, at) => ({ ...line, dt_gross_vat_amount: totals.lineTaxes[at]! })),
    returned: {},
  }
}

test('Whoever brings back all of an invoice, in any order and number of goes, gets all that he paid, and his taxes', () => {
  for (let run = 0; run < 500; run++) {
    const sale = invent()
    const left = new Map<number, number>()
    // Adds up a product's pieces over its lines, free ones included.
    for (const { dt_prdcode, dt_qty } of sale.lines) left.set(dt_prdcode!, (left.get(dt_prdcode!) ?? 0) + dt_qty)
    const returned: Record<number, number> = {}
    const sums = { amount: 0, lineTax: 0, billTax: 0 }
    while (left.size) {
      const [product, pieces] = pick([...left])
      // Between 1 and all the remaining pieces, so each pass takes something and the loop ends.
      const quantity = 1 + upTo(pieces - 1)
      const credit = creditReturn(termsOfSale({ ...sale, returned }, product)!, quantity)
      // Rounded to cents after each step, or binary fractions would add up to a false difference.
      for (const part of ['amount', 'lineTax', 'billTax'] as const)
        sums[part] = Math.round((sums[part] + credit[part]) * 100) / 100
      // Raised only after the credit, which must see the earlier returns without this one.
      returned[product] = (returned[product] ?? 0) + quantity
      if (quantity === pieces) left.delete(product)
      else left.set(product, pieces - quantity)
    }
    const { hd_amount, hd_vat_amt, hd_xtax } = sale.header
    expect(sums, `run ${run} ${JSON.stringify(sale)}`).toEqual({
      amount: hd_amount,
      lineTax: hd_vat_amt,
      billTax: hd_xtax,
    })
  }
})
