import { expect, test } from 'vitest'
import { documentCases, type CaseLine } from '../testing/documentCases.ts'
import { computeTotals } from './computeTotals.ts'
import { changeLine, discountLine } from './documentLine.ts'
import { makeLine, type PricedProduct, type PriceTerms } from './makeLine.ts'
import { readLines, type StoredLine, writeLines } from './storedLines.ts'

const terms: PriceTerms = { settings: { hasRepacking: true, hasCategoryPrices: false } }

const productOf = (line: CaseLine, index: number): PricedProduct => {
  const unit = { repk_product_no: index + 1, repk_unit: 'CTN', repk_qty: line.size ?? 1, repk_price: line.price }
  return {
    prdt_no: index + 1,
    prdt_code: `P${index}`,
    prdt_name1: `Product ${index}`,
    prdt_name2: null,
    prdt_unit: 'PCS',
    prdt_price: line.price,
    prdt_list_price: 10,
    prdt_price_A: null,
    prdt_price_B: null,
    prdt_price_C: null,
    prdt_price_D: null,
    prdt_price_E: null,
    prdt_price_F: null,
    prdt_min_price: null,
    isDebtorCategoryPrice: 0,
    isCustomerPreplanPrice: 0,
    prdt_discountable: Number(line.isDiscountable ?? true),
    prdt_taxable: Number(line.isTaxable ?? true),
    TaxGroup: line.tax ? { vat_no: 1, vat_type: line.tax[0], vat_rate: line.tax[1] } : null,
    InventoryGroup: null,
    Repack: line.size ? unit : null,
    Repacks: line.size ? [unit] : [],
    SummaryPrdtMovementByStore: null,
  }
}

test.each(documentCases)('$name', ({ lines, amounts, totals, taxes, billDiscount, billTax, isTaxableOnly }) => {
  const products = lines.map(productOf)
  const typed = lines.map((line, index) => {
    const made = changeLine(makeLine(products[index]!, line.quantity, terms), { foc: line.isFree ?? false })
    return line.discount ? discountLine(made, line.discount) : made
  })
  const figures = (given: typeof typed) => {
    const all = computeTotals(given, { billTax: billTax ?? null, isTaxableOnly: isTaxableOnly ?? false }, billDiscount)
    if (taxes) expect(all.lineTaxes).toEqual(taxes)
    expect(all.lineTaxes.reduce((sum, tax) => sum + tax, 0)).toBeCloseTo(all.vatTotal, 6)
    return [
      all.subTotal,
      all.total_bill_discount_amt,
      billTax === undefined ? all.vatTotal : all.total_SST_amt,
      all.roundTotal,
      all.netTotal,
    ]
  }
  expect(typed.map(({ price }) => price)).toEqual(amounts)
  expect(figures(typed)).toEqual(totals)

  // Saved and opened again, the document is the same; grids hold the newest line on top.
  const stored = writeLines([...typed].reverse(), terms.settings).map((line, index) => ({
    ...line,
    dt_transeqno: index + 1,
    dt_amount: line.promotion_price,
    dt_backorder: line.dt_qty,
    dt_vat_no: typed[index]!.vat_no,
    dt_pvat_type: typed[index]!.vat_type,
    dt_pvat_percent: typed[index]!.vat_rate,
    dt_discountable: typed[index]!.prdt_discountable,
    dt_taxable: typed[index]!.prdt_taxable,
  }))
  // Whatever has become of the products since.
  const TaxGroup = { vat_no: 2, vat_type: 'Exclude', vat_rate: 50 }
  const changed = products.map((product) => ({ ...product, TaxGroup, prdt_discountable: 0, prdt_taxable: 0 }))
  const opened = readLines(stored as unknown as StoredLine[], changed, terms)
  expect(figures(opened)).toEqual(totals)
  const kept = opened.map(({ qty, unit_price, prdt_unit, dt_price_net, foc }) => ({
    foc,
    qty,
    unit_price,
    prdt_unit,
    dt_price_net,
  }))
  expect(kept).toEqual(
    typed.map(({ qty, unit_price, prdt_unit, dt_price_net, foc }) => ({
      foc,
      qty,
      unit_price: foc ? 0 : unit_price,
      prdt_unit,
      dt_price_net,
    })),
  )
})

test('The taxes of very many lines are shared out at once', () => {
  const lines = Array.from({ length: 30_000 }, () => ({ price: 10.01, vat_rate: 6, vat_type: 'Exclude', vat_no: 1 }))
  const before = process.cpuUsage()
  const { vatTotal } = computeTotals(lines, { billTax: null, isTaxableOnly: false, isExact: true })
  expect(vatTotal).toBe(18_018)
  // The processor's own time: a busy machine takes much longer.
  expect(process.cpuUsage(before).user).toBeLessThan(10_000_000)
})
