import { exact, toPlaces } from './decimal.ts'
import type { SalesDocumentLine } from './documentLine.ts'
import { makeLine, makeSecondNameLine, type PricedProduct, type PriceTerms, taxOf } from './makeLine.ts'
import { restatePrice } from './restatePrice.ts'
import { readChosenUnit, readUnits, type SellingUnit, writeChosenUnit, writeUnits } from './sellingUnits.ts'

/** A line as a document stores it. Quantity and price count base units. */
export interface StoredLine {
  dt_transeqno: number
  /** Null on a line that only says the second name of the product above it. */
  dt_prdcode: number | null
  dt_desc: string | null
  dt_unit: string | null
  dt_sorting: string | null
  dt_qty: number
  /** Not yet taken over into later documents. */
  dt_backorder: number | null
  /** Before the line's discount. */
  dt_price: number | null
  dt_price_net: number | null
  dt_percent: number | null
  dt_amount: number
  dt_vat_no: number | null
  dt_pvat_type: string | null
  /** Rate of its tax. */
  dt_pvat_percent: number | null
  dt_gross_vat_amount: number
  dt_discountable: number
  dt_taxable: number
  dt_repk_format: string | null
  dt_repk_text: string | null
  dt_userdefine1: string | null
  /** 1 when a promotion gave its price. */
  dt_promotion: number
  dt_match_id: string | null
}

/** A line as it is sent to be saved. */
export interface SentLine {
  dt_prdcode: number
  dt_desc: string
  dt_unit: string
  dt_qty: number
  dt_price: number
  dt_price_net: number
  dt_percent: number
  foc: number
  /** A promotion has given the price. */
  promotion?: number | null
  /** The line's amount after its discount, whether or not a promotion gave it. */
  promotion_price: number
  dt_repk_format: string
  dt_repk_text: string
  dt_userdefine1?: string | null
  dt_match_id?: string | null
}

/**
 * The lines of a grid, whose newest stands on top, in the order in which they are stored: stored ones keep theirs, new
 * ones follow.
 */
export function sortAsStored(lines: readonly SalesDocumentLine[]): SalesDocumentLine[] {
  const stored = lines.filter(({ transeqno }) => transeqno).sort((one, other) => one.transeqno! - other.transeqno!)
  const added = lines.filter(({ transeqno }) => !transeqno).reverse()
  return [...stored, ...added]
}

/** A line with the texts that continue it: beneath another product they would tell of the wrong one. */
export function withItsTexts(line: SalesDocumentLine, lines: readonly SalesDocumentLine[]): SalesDocumentLine[] {
  if (!line.prdt_no) return [line]
  const sorted = sortAsStored(lines)
  const below = sorted.slice(sorted.indexOf(line) + 1)
  const next = below.findIndex(({ prdt_no }) => prdt_no)
  return [line, ...(next < 0 ? below : below.slice(0, next))]
}

/** The lines of a grid as they are sent. */
export const writeLines = (lines: readonly SalesDocumentLine[], { hasRepacking }: PriceTerms['settings']): SentLine[] =>
  sortAsStored(lines).map((line) => ({
    dt_prdcode: line.prdt_no,
    dt_desc: line.prdt_name,
    dt_unit: line.prdt_unit,
    dt_qty: toPlaces(exact(line.qty).times(line.unit_size), 6),
    dt_price: line.foc ? 0 : toPlaces(exact(line.unit_price).div(line.unit_size), 10),
    dt_price_net: line.dt_price_net,
    dt_percent: line.dt_percent,
    foc: Number(line.foc),
    promotion: Number(line.promotion),
    promotion_price: line.price,
    dt_repk_format: hasRepacking ? writeUnits(line.units) : '',
    dt_repk_text: hasRepacking && line.prdt_no ? writeChosen(line) : '',
    // What is left out stays as it is stored: a new line has no remark, also where one of its product was deleted.
    dt_userdefine1: line.dt_userdefine1 ?? null,
    dt_match_id: line.dt_match_id,
  }))

const writeChosen = (line: SalesDocumentLine) =>
  writeChosenUnit({
    remark: line.units.find(({ repk_unit }) => repk_unit === line.prdt_unit)?.repk_userdefine1 ?? '',
    product: line.prdt_no,
    unit: line.prdt_unit,
    size: line.unit_size,
    quantity: line.qty,
    gross: toPlaces(exact(line.price).minus(line.dt_price_net), 2),
  })

/** Makes the lines of a stored document ready for work; `products` holds every product of theirs. */
export function readLines(
  rows: readonly StoredLine[],
  products: readonly PricedProduct[],
  terms: PriceTerms,
): SalesDocumentLine[] {
  const known = new Map(products.map((product) => [product.prdt_no, withStoredTax(product, rows)]))
  // A text before all products is shown with the first.
  let above = known.get(rows.find(({ dt_prdcode }) => dt_prdcode)?.dt_prdcode ?? 0)
  const alike = findAlike(rows)
  return rows.flatMap((row) => {
    const isSecondName = !row.dt_prdcode
    above = isSecondName ? above : known.get(row.dt_prdcode!)
    if (!above) return []
    const line = makeLine(above, row.dt_qty, terms)
    const stored = {
      transeqno: row.dt_transeqno,
      dt_sorting: row.dt_sorting,
      dt_match_id: row.dt_match_id,
      dt_userdefine1: row.dt_userdefine1,
    }
    if (isSecondName) return { ...makeSecondNameLine(line, above, row.dt_desc ?? ''), ...stored }
    // A line says what its paper says, also of a product that has been renamed since.
    const prdt_name = row.dt_desc || line.prdt_name
    const named = { prdt_name, prdt_code: `${line.prdt_code_alone} : ${prdt_name}` }
    const sold = { ...line, ...named, ...unitOf(row, above, line, terms), ...amountsOf(row) }
    return { ...sold, ...ownPriceOf(row, above, sold, terms), ...stored, ...deliveredOf(row), alike: alike.get(row) }
  })
}

/**
 * A product with the tax under which a stored document has taken it in, whatever holds today, and its prices as they
 * are said under that. One that is new to it bears each tax at the rate that the document has it at.
 */
export function withStoredTax(product: PricedProduct, lines: readonly StoredLine[]): PricedProduct {
  const line = lines.find(({ dt_prdcode }) => dt_prdcode === product.prdt_no)
  const today = taxOf(product)
  const { vat_no, vat_type } = today
  const taxed = line ?? lines.find(({ dt_vat_no, dt_pvat_type }) => dt_vat_no === vat_no && dt_pvat_type === vat_type)
  if (!taxed) return product
  const TaxGroup = { vat_no: taxed.dt_vat_no, vat_type: taxed.dt_pvat_type, vat_rate: taxed.dt_pvat_percent }
  const restate = (price: number | null) => price && restatePrice(price, today, TaxGroup)
  const restateUnit = (unit: SellingUnit) => ({ ...unit, repk_price: restatePrice(unit.repk_price, today, TaxGroup) })
  return {
    ...product,
    ...(Object.fromEntries(prices.map((field) => [field, restate(product[field])])) as Pick<PricedProduct, Price>),
    Repack: product.Repack && restateUnit(product.Repack),
    Repacks: product.Repacks.map(restateUnit),
    TaxGroup,
    ...(line && { prdt_discountable: line.dt_discountable, prdt_taxable: line.dt_taxable }),
  }
}

const prices = [
  'prdt_price',
  'prdt_list_price',
  'prdt_price_A',
  'prdt_price_B',
  'prdt_price_C',
  'prdt_price_D',
  'prdt_price_E',
  'prdt_price_F',
  'prdt_min_price',
] as const
type Price = (typeof prices)[number]

function unitOf(row: StoredLine, product: PricedProduct, line: SalesDocumentLine, { settings }: PriceTerms) {
  const soldIn = readChosenUnit(row.dt_repk_text)
  const chosen = settings.hasRepacking ? soldIn : undefined
  const size = chosen?.size ?? 1
  const unit = chosen?.unit ?? ((!soldIn && row.dt_unit) || product.prdt_unit)
  const listed = settings.hasRepacking ? readUnits(row.dt_repk_format) : []
  const numberOf = (name: string) => product.Repacks.find(({ repk_unit }) => repk_unit === name)?.repk_no ?? 0
  return {
    prdt_unit: unit,
    unit_size: size,
    repk_no: numberOf(unit),
    units: listed.length ? listed.map((one) => ({ ...one, repk_no: numberOf(one.repk_unit) })) : line.units,
    qty: chosen?.quantity ?? row.dt_qty,
    // The price of a piece out of a carton may have no end; that of the carton has one.
    unit_price: toPlaces(exact(row.dt_price).times(size), size === 1 ? 10 : 6),
  }
}

/** What was sold in a promotion costs today's price again once none fits any more. */
function ownPriceOf({ dt_promotion }: StoredLine, product: PricedProduct, line: SalesDocumentLine, terms: PriceTerms) {
  if (!dt_promotion) return { promotion: false, own_price: line.unit_price }
  const today = makeLine(product, 1, terms, line.prdt_unit)
  return { promotion: true, own_price: toPlaces(exact(today.unit_price).times(line.unit_size).div(today.unit_size), 6) }
}

const amountsOf = (row: StoredLine) => ({
  price: row.dt_amount,
  dt_price_net: row.dt_price_net ?? 0,
  dt_percent: row.dt_percent ?? 0,
  // What is discounted whole, or not sold at all, is no gift.
  foc: row.dt_amount === 0 && row.dt_qty !== 0 && !row.dt_price_net,
})

function deliveredOf({ dt_qty, dt_backorder }: StoredLine): Pick<SalesDocumentLine, 'delivered' | 'delivered_qty'> {
  const delivered_qty = toPlaces(exact(dt_qty).minus(dt_backorder ?? 0), 6)
  return { delivered: dt_backorder ? (delivered_qty > 0 ? 'partly' : 'none') : 'fully', delivered_qty }
}

/**
 * By line what is delivered of it together with those that only their remarks tell apart: invoices bear none, so nobody
 * knows which of two gates one has brought. Nothing where all or none of them are gone.
 */
function findAlike(rows: readonly StoredLine[]): Map<StoredLine, NonNullable<SalesDocumentLine['alike']>> {
  const groups = new Map<string, StoredLine[]>()
  for (const row of rows) {
    const key = [row.dt_prdcode, row.dt_price, row.dt_qty, row.dt_amount].join(' ')
    const group = groups.get(key)
    if (group) group.push(row)
    else groups.set(key, [row])
  }
  return new Map(
    [...groups.values()].flatMap((group) => {
      const ordered = exact(group[0]!.dt_qty).times(group.length)
      const delivered = group.reduce((rest, { dt_backorder }) => rest.minus(dt_backorder ?? 0), ordered)
      const areRemarked = new Set(group.map(({ dt_userdefine1 }) => dt_userdefine1 || '')).size > 1
      if (!areRemarked || delivered.lte(0) || delivered.gte(ordered)) return []
      const told = { ordered_qty: toPlaces(ordered, 6), delivered_qty: toPlaces(delivered, 6) }
      return group.map((row) => [row, told] as const)
    }),
  )
}
