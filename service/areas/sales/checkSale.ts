import { arePricesKept } from '../../../common/rules/arePricesKept.ts'
import { exact } from '../../../common/rules/decimal.ts'
import { isBelowMinimum } from '../../../common/rules/isBelowMinimum.ts'
import { areSoldAlike } from '../../../common/rules/keepStored.ts'
import { AppError, badRequest } from '../../core/appError.ts'
import type { Composed } from './composeDocument.ts'
import { storedFormsOf } from './keepStored.ts'
import type { Basis, SaleBasis } from './readBasis.ts'
import type { SentHeader } from './sentDocument.ts'

export const outOfStock = 'Product is out of stock.'
export const belowMinimum = 'Price is lower than the minimum price.'
export const overLimit = 'Debtor is over the credit limit. The document needs an approval.'

type SoldLine = Pick<Composed['lines'][number], 'dt_prdcode' | 'dt_qty'>

/** What the stored form of a document names. A change may keep it, though it is no longer in use. */
export interface Named extends Partial<Pick<SentHeader, 'hd_customer' | 'hd_salesman' | 'hd_area' | 'hd_delto'>> {
  lines?: readonly SoldLine[]
}

/** Refuses a document that names what doesn't exist or is no longer in use. */
export function checkNames({ party, products, retired, missing }: SaleBasis, sent: SentHeader, kept: Named = {}): void {
  if (retired.isDebtor && kept.hd_customer !== sent.hd_customer)
    throw badRequest('{{fields}}: This debtor is not active.', ['hd_customer'], {
      labels: { hd_customer: party.dbtr_code },
    })
  const product = retired.products.find((number) => !kept.lines?.some(({ dt_prdcode }) => dt_prdcode === number))
  if (product)
    throw badRequest('{{fields}}: This product is not active.', ['dt_prdcode'], {
      labels: { dt_prdcode: products.get(product)!.prdt_code },
    })
  // The screen copies these from the debtor, so its user couldn't mend them.
  const given = { hd_salesman: party.dbtr_salesman_no, hd_area: party.dbtr_area_no, hd_delto: party.dbtr_to_address }
  const unknown = missing.filter((field) => sent[field] !== kept[field] && sent[field] !== given[field])
  if (unknown.length) throw badRequest('The salesman, area or delivery address does not exist.', unknown)
}

/** Refuses lines that take something back, or charge for nothing. */
export function checkAmounts(lines: Composed['lines']): void {
  if (lines.some(({ dt_qty }) => dt_qty < 0)) throw badRequest('A quantity can not be less than 0.', ['dt_qty'])
  if (lines.some((line) => !line.dt_prdcode && (line.dt_amount || line.dt_price_net)))
    throw badRequest('A line without a product can not have an amount.', ['dt_prdcode'])
  if (lines.some((line) => !line.dt_qty && (line.dt_amount || line.dt_price_net)))
    throw badRequest('A line without a quantity can not have an amount.', ['dt_qty'])
}

/** Refuses a sale that comes to another total than its user has seen: a tax may have changed since he began it. */
export function checkTotal({ bill_amt }: Pick<SentHeader, 'bill_amt'>, { hd_amount }: Composed['header']): void {
  if (typeof bill_amt === 'number' && bill_amt !== hd_amount)
    throw new AppError(409, 'total_differs', 'The taxes have changed. Please check the new total.')
}

/** Refuses a sale below a lowest price. The prices of its `stored` lines may stay, whatever the quantity. */
export function checkPrices(
  { settings, products }: Basis,
  lines: Composed['lines'],
  stored: Composed['lines'] = [],
): void {
  if (!settings.hasMinimumPrice) return
  const forms = storedFormsOf(lines, stored)
  const isPriceKept = arePricesKept(lines, stored)
  for (const [at, line] of lines.entries()) {
    const { dt_prdcode, dt_qty, dt_price, dt_amount } = line
    // What is sold as before was accepted when it was stored.
    if (!dt_prdcode || !dt_qty || isPriceKept[at] || (forms[at] && areSoldAlike([line], [forms[at]]))) continue
    const isFree = dt_amount === 0 && dt_price === 0
    const { prdt_code, prdt_min_price } = products.get(dt_prdcode)!
    if (!isFree && isBelowMinimum(dt_price, 1, prdt_min_price))
      throw new AppError(409, 'refused', belowMinimum, ['dt_prdcode'], { labels: { dt_prdcode: prdt_code } })
  }
}

/**
 * Whether a document of this amount brings a debtor over his limit; 0 or none is no limit. `counted` is what it has
 * counted for so far: no more than that gives him no credit, however much he owes.
 */
export const isOverLimit = (
  debtor: { dbtr_limit: number | null },
  owed: number,
  amount: number,
  counted = 0,
): boolean => Boolean(debtor.dbtr_limit) && amount > counted && exact(owed).plus(amount).gt(debtor.dbtr_limit!)
