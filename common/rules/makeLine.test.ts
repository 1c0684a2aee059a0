/*
 * Pins down how a product becomes a document line: which unit it comes in, what that unit costs a
 * given debtor, and how the line changes and is stored. Nearly all tests start from the shared
 * `coffee` product, override a few fields by spreading, and pass it through `makeLine`. The
 * resulting line then goes through the functions that change it or through `writeLines` and back.
 * Expected prices are written out as figures, so a change to a fixture's price moves many of them
 * at once.
 */
import { describe, expect, test } from 'vitest'
import {
  changeLine,
  chooseUnit,
  discountLine,
  refuseDiscount,
  type SalesDocumentLine,
  takeLastPrices,
  takePromotion,
} from './documentLine.ts'
import { makeLine, makeSecondNameLine, type PricedProduct, type PriceTerms } from './makeLine.ts'
import { readChosenUnit, readUnits } from './sellingUnits.ts'
import { readLines, type StoredLine, withStoredTax, writeLines } from './storedLines.ts'

/**
 * Twelve pieces at the list price of 2.5 come to 30, so 28 is a real discount of the carton.
 * Category price A gives 12 × 2.25 = 27, which is lower still. The cases below rely on 28 lying
 * between these two.
 */
const carton = {
  repk_no: 7,
  repk_product_no: 5,
  repk_unit: 'CTN',
  repk_qty: 12,
  repk_price: 28,
  repk_recommend_price: null,
  repk_userdefine1: null,
}
/**
 * The 2.6 differs on purpose from the product's own 2.5: it shows whether a price came from the
 * unit or from the product.
 */
const piece = { repk_no: 8, repk_product_no: 5, repk_unit: 'PCS', repk_qty: 1, repk_price: 2.6 }
/**
 * Prices C to E are empty, so categories 4 to 6 fall back to the list price. The product has no
 * tax of its own, which makes every line take number 3 and rate 8 from its group.
 */
const coffee: PricedProduct = {
  prdt_no: 5,
  prdt_code: 'COF',
  prdt_name1: 'Coffee',
  prdt_name2: 'กาแฟ',
  prdt_unit: 'PCS',
  prdt_price: 2.5,
  prdt_list_price: 2.5,
  prdt_price_A: 2.25,
  prdt_price_B: 2,
  prdt_price_C: null,
  prdt_price_D: null,
  prdt_price_E: null,
  prdt_price_F: 1,
  prdt_min_price: null,
  isDebtorCategoryPrice: 0,
  isCustomerPreplanPrice: 0,
  prdt_discountable: 1,
  prdt_taxable: 1,
  TaxGroup: null,
  InventoryGroup: { TaxGroup: { vat_no: 3, vat_type: 'Exclude', vat_rate: 8 } },
  Repack: carton,
  Repacks: [carton, piece],
  SummaryPrdtMovementByStore: { summst_prdt_stock: 40 },
}
/**
 * Without category prices, a category reaches only the base unit; a carton keeps its own price
 * unless the debtor has an agreed one.
 */
const repacking = { hasRepacking: true, hasCategoryPrices: false }
const byCategory = { hasRepacking: true, hasCategoryPrices: true }
const single = { hasRepacking: false, hasCategoryPrices: true }

type Priced = [string, Partial<PricedProduct>, number, PriceTerms['settings'], unit: string, price: number]

describe('price of a new line', () => {
  test.each<Priced>([
    ['list price', {}, 0, single, 'PCS', 2.5],
    ['category 2 is price A', {}, 2, single, 'PCS', 2.25],
    ['category 7 is price F', {}, 7, single, 'PCS', 1],
    ['a category above 7 pays the list price', {}, 8, single, 'PCS', 2.5],
    ['so does one without a price', {}, 4, single, 'PCS', 2.5],
    [
      'a price agreed with the debtor stands above his category',
      { prdt_price: 2.1, isCustomerPreplanPrice: 1 },
      2,
      single,
      'PCS',
      2.1,
    ],
    ['a carton has its own price', {}, 2, repacking, 'CTN', 28],
    ['a carton at the price of the category', {}, 2, byCategory, 'CTN', 27],
    ['a carton at the debtor’s own price', { prdt_price: 2.1, isDebtorCategoryPrice: 1 }, 0, byCategory, 'CTN', 25.2],
    ['a carton at the list price', {}, 1, byCategory, 'CTN', 28],
    [
      'an agreed price holds for a carton too',
      { prdt_price: 2.1, isCustomerPreplanPrice: 1 },
      2,
      repacking,
      'CTN',
      25.2,
    ],
    ['a carton that is cheaper than its category', { prdt_price_A: 2.4 }, 2, byCategory, 'CTN', 28],
    ['a carton that is cheaper still', { prdt_price: 2.4, isCustomerPreplanPrice: 1 }, 0, repacking, 'CTN', 28],
    [
      'a carton at the list price of its pieces, for who pays more than that',
      { prdt_price: 2.85, isCustomerPreplanPrice: 1, Repacks: [{ ...carton, repk_price: 30 }] },
      0,
      repacking,
      'CTN',
      34.2,
    ],
    [
      'the same for a category',
      { prdt_price_A: 2.85, Repacks: [{ ...carton, repk_price: 30 }] },
      2,
      byCategory,
      'CTN',
      34.2,
    ],
    [
      'a carton with a discount of its own, for who pays more than the list',
      { prdt_price: 2.85, isCustomerPreplanPrice: 1 },
      0,
      repacking,
      'CTN',
      28,
    ],
    [
      'a carton of what has no list price by the piece',
      { prdt_price: 2.85, prdt_list_price: 0, isCustomerPreplanPrice: 1 },
      0,
      repacking,
      'CTN',
      28,
    ],
    [
      'a carton that nobody has priced',
      { prdt_price: 2.1, isCustomerPreplanPrice: 1, Repacks: [{ ...carton, repk_price: 0 }] },
      0,
      repacking,
      'CTN',
      25.2,
    ],
    [
      'an agreed price for a piece',
      { prdt_price: 3.5, isCustomerPreplanPrice: 1, Repack: piece },
      0,
      repacking,
      'PCS',
      3.5,
    ],
    ['a piece at the price of the category', { Repack: piece }, 2, repacking, 'PCS', 2.25],
    ['a piece at the list price', { Repack: piece }, 0, byCategory, 'PCS', 2.6],
    ['no unit to begin with', { Repack: null }, 2, byCategory, 'PCS', 2.25],
  ])('%s', (_name, product, dbtr_price_category, settings, unit, price) => {
    // No unit is asked for, so the line takes that of `Repack`. For a debtor who pays 2.85 a
    // piece, twelve come to 34.2 and the list gives 30. A carton at 30 isn't below the list, so he
    // pays 34.2; one at 28 is, so he pays 28. With a list price of 0 the comparison falls back to
    // his own 34.2, and 28 holds again.
    const line = makeLine({ ...coffee, ...product }, 3, { dbtr_price_category, settings })
    // The quantity is 3, so the amount is three times the unit price, rounded to cents: 25.2 gives
    // 75.6.
    expect(line).toMatchObject({
      prdt_unit: unit,
      unit_price: price,
      price: Math.round(price * 300) / 100,
      vat_no: 3,
      vat_rate: 8,
      store_balance: 40,
    })
  })
})

test.each([
  [undefined, 'CTN', 28],
  ['PCS', 'PCS', 2.25],
  ['CTN', 'CTN', 28],
  ['BOX', 'PCS', 2.25],
])('asked for in the unit %s, a product comes by the %s', (wanted, prdt_unit, unit_price) => {
  // Category 2 pays 2.25 for a piece, while the carton stays at 28 because category prices are off
  // for units. Asking for PCS passes over the unit's own 2.6, and BOX, which the product doesn't
  // have, ends at the base unit too.
  const terms = { dbtr_price_category: 2, settings: repacking }
  expect(makeLine(coffee, 1, terms, wanted)).toMatchObject({ prdt_unit, unit_price })
})

test('another unit, price or quantity works the line out anew and ends its discount', () => {
  // Two cartons cost 56, and 10 % of that is 5.6. No category is given, so the list price applies
  // and the units keep their own prices.
  const line = discountLine(makeLine(coffee, 2, { settings: repacking }), { percent: 10 })
  expect(line).toMatchObject({ price: 50.4, dt_price_net: -5.6, dt_percent: 10 })
  // The quantity of 2 stays as it is and now means pieces: 2 × 2.6 = 5.2.
  expect(chooseUnit(line, line.units[1]!)).toMatchObject({
    prdt_unit: 'PCS',
    unit_size: 1,
    repk_no: 8,
    price: 5.2,
    dt_price_net: 0,
    dt_percent: 0,
  })
  expect(changeLine(line, { foc: true })).toMatchObject({ price: 0, dt_price_net: 0 })
  // What was paid last for a carton says nothing of the single piece.
  expect(takeLastPrices(line, { CTN: 24 })).toMatchObject({
    unit_price: 24,
    price: 48,
    units: [{ repk_price: 24 }, { repk_price: 2.6 }],
  })
})

test('a promotion gives each piece of a unit its price, where nothing lower holds and as long as it fits', () => {
  const prices = ({ unit_price, price, promotion }: SalesDocumentLine) => [unit_price, price, promotion]
  const line = makeLine(coffee, 2, { settings: repacking })
  // The promotion price is per piece: 12 × 1.999 = 23.988 becomes 23.99 for the carton, and the
  // amount is twice that rounded price.
  const promoted = takePromotion(line, 1.999)
  expect(prices(promoted)).toEqual([23.99, 47.98, true])
  // At 2.5 a piece the carton would cost 30, more than its 28, so the line stays as it was and
  // isn't marked.
  expect(prices(takePromotion(line, 2.5))).toEqual([28, 56, false])
  // Called without a price, `takePromotion` ends the promotion and brings back the 28 that the
  // line had before.
  expect(prices(takePromotion(changeLine(promoted, { qty: 1 })))).toEqual([28, 28, false])
  expect(prices(changeLine(promoted, { foc: true }))).toEqual([23.99, 0, true])
  // Setting a unit price ends the promotion even when the figure is the same.
  expect(prices(changeLine(promoted, { unit_price: 23.99 }))).toEqual([23.99, 47.98, false])
  // As it was stored, whatever the product costs since.
  const [sent] = writeLines([promoted], repacking)
  // A stored record names some fields differently from what is sent, so amount, promotion and
  // number are added by hand.
  const row = { ...sent!, dt_transeqno: 1, dt_amount: 47.98, dt_promotion: sent!.promotion } as never as StoredLine
  // The carton now costs 30. The stored line must still show 23.99, and only ending its promotion
  // takes up the new price.
  const [stored] = readLines([row], [{ ...coffee, Repacks: [{ ...carton, repk_price: 30 }, piece] }], {
    settings: repacking,
  })
  expect([stored, takePromotion(stored!)].map((one) => prices(one!))).toEqual([
    [23.99, 47.98, true],
    [30, 60, false],
  ])
})

test('whoever pays more for a piece also does for a carton where a stored document has a former tax', () => {
  const TaxGroup = { vat_no: 1, vat_type: 'Include', vat_rate: 25 }
  const agreed = { prdt_price: 3, isCustomerPreplanPrice: 1, Repacks: [{ ...carton, repk_price: 30 }] }
  const row = { dt_prdcode: coffee.prdt_no, dt_vat_no: 2, dt_pvat_type: 'Exclude', dt_pvat_percent: 25 } as StoredLine
  // The product's prices include 25 % tax but the document's don't: 3 becomes 2.4, and twelve make
  // 28.8. Carton and list price must be converted along with it, both to 24. Against an
  // unconverted list of 30, the carton would count as discounted and cost 24.
  const product = withStoredTax({ ...coffee, ...agreed, TaxGroup }, [row])
  expect(makeLine(product, 1, { settings: repacking })).toMatchObject({ unit_price: 28.8 })
})

test('screws and copies by the thousand keep the fraction of a cent that each costs in a promotion', () => {
  const screws = makeLine({ ...coffee, prdt_price: 0.0125 }, 1000, { settings: single })
  // Rounded to cents, the unit price would be 0.01 and the thousand would cost 10 instead of 11.5.
  // Only the amount is in whole cents.
  expect(takePromotion(screws, 0.0115)).toMatchObject({ unit_price: 0.0115, price: 11.5 })
  expect(takePromotion(screws, 0.0135)).toMatchObject({ unit_price: 0.0125, price: 12.5, promotion: false })
  const copies = makeLine({ ...coffee, prdt_price: 0.02 }, 12_000, { settings: single })
  expect(takePromotion(copies, 0.0145)).toMatchObject({ unit_price: 0.0145, price: 174 })
})

test('a kilo in grams costs what a kilo costs', () => {
  // Its own price of 0.0389 is there to be ignored: a unit smaller than the base unit never counts
  // as cheaper, so an agreed price per kilo always passes down to it.
  const gram = { ...piece, repk_unit: 'G', repk_qty: 0.001, repk_price: 0.0389 }
  const cheese = {
    ...coffee,
    prdt_unit: 'KG',
    prdt_price: 38.05,
    isCustomerPreplanPrice: 1,
    Repack: gram,
    Repacks: [gram],
  }
  const line = makeLine(cheese, 1000, { settings: repacking })
  expect(line).toMatchObject({ unit_price: 0.03805, price: 38.05 })
  const even = makeLine({ ...cheese, prdt_price: 40 }, 1000, { settings: repacking })
  expect(takePromotion(even, 37.55)).toMatchObject({ unit_price: 0.03755, price: 37.55 })
  // What is agreed stands also while everybody else pays less.
  const agreed = { ...cheese, prdt_price: 41.2 }
  // The agreed 0.0412 holds although the gram's own 0.0389 is lower.
  expect(makeLine(agreed, 1000, { settings: repacking })).toMatchObject({ unit_price: 0.0412, price: 41.2 })
  expect(takePromotion(line, 37.55)).toMatchObject({ unit_price: 0.03755, price: 37.55 })
  const [sent] = writeLines([line], repacking)
  // The text of the units has to keep the fifth decimal here; with four, a thousand grams would no
  // longer come to 38.05.
  expect(readUnits(sent!.dt_repk_format)).toMatchObject([{ repk_price: 0.03805 }])
})

test('a unit of a fraction is sold in its full size, and so it comes back', () => {
  const foot = { ...carton, repk_unit: 'FT', repk_qty: 0.3048, repk_price: 2 }
  const cable = { ...coffee, prdt_unit: 'M', Repack: foot, Repacks: [foot] }
  const [sent] = writeLines([makeLine(cable, 1000, { settings: repacking })], repacking)
  // 1000 feet are 304.8 metres. A size cut to three decimals, 0.305, would make them 305.
  expect(sent).toMatchObject({ dt_qty: 304.8, dt_repk_text: '|5|FT|0.3048|1000.000|2000.0000|2000.0000|~' })
  expect(readChosenUnit(sent!.dt_repk_text)).toMatchObject({ size: 0.3048, quantity: 1000 })
})

test('a discount stays between nothing and the whole amount', () => {
  const line = makeLine(coffee, 1, { settings: repacking })
  // Both limits are allowed: 100 % and the full 28 pass, as does an amount of 0, while a hundredth
  // beyond either end is refused.
  const answers = [
    { percent: 100 },
    { percent: 100.01 },
    { percent: -1 },
    { amount: 28 },
    { amount: 28.01 },
    { amount: -0.01 },
    { amount: 0 },
  ].map((discount) => refuseDiscount(line, discount))
  const [percent, below, above] = [
    'Disc (%) should between 0 ~ 100',
    'Discount Amount should larger than 0',
    'Discount amount larger than the price',
  ]
  expect(answers).toEqual([undefined, percent, percent, undefined, above, below, undefined])
  expect(refuseDiscount(changeLine(line, { qty: 0 }), { percent: 5 })).toBe('Product price should not be empty')
  // With a negative price any discount is larger than the amount, even one of 5 %.
  expect(refuseDiscount(changeLine(line, { unit_price: -3 }), { percent: 5 })).toBe(above)
  expect(discountLine(line, { amount: 7 })).toMatchObject({ price: 21, dt_percent: 25 })
  // Half a cent is accepted but too small to move an amount in cents, so price and percentage
  // stay.
  expect(discountLine(line, { amount: 0.005 })).toMatchObject({ price: 28, dt_percent: 0 })
  // A second discount replaces the first.
  expect(discountLine(discountLine(line, { amount: 7 }), { percent: 50 })).toMatchObject({
    price: 14,
    dt_price_net: -14,
  })
})

test('lines go out oldest first, in base units, with their selling units as text', () => {
  const settings = repacking
  const line = makeLine(coffee, 2, { settings })
  const second = makeSecondNameLine(line, coffee, coffee.prdt_name2!)
  const stored = { ...makeLine(coffee, 1, { settings }), transeqno: 4 }
  // The list runs from newest to oldest and goes out reversed, which here also puts number 2
  // before number 4.
  const sent = writeLines(
    [second, changeLine(line, { foc: true }), line, stored, { ...stored, transeqno: 2, prdt_name: 'First' }],
    settings,
  )
  // Quantities are in pieces, 2 × 12 = 24, and the price is 28 / 12 with ten decimals, enough for
  // 24 pieces to round back to 56. The line with the second name carries no quantity or price, so
  // it adds nothing to the total.
  expect(sent.map(({ dt_desc, dt_qty, dt_price, foc }) => [dt_desc, dt_qty, dt_price, foc])).toEqual([
    ['First', 12, 2.3333333333, 0],
    ['Coffee', 12, 2.3333333333, 0],
    ['Coffee', 24, 2.3333333333, 0],
    ['Coffee', 24, 0, 1],
    ['กาแฟ', 0, 0, 0],
  ])
  // The first text lists all units with their prices; the second holds just the chosen one with
  // its size, quantity and amounts.
  expect(sent[2]).toMatchObject({
    dt_repk_format: '|5|CTN|12.000000|28.0000|0.0000|~|5|PCS|1.000000|2.6000|0.0000|~',
    dt_repk_text: '|5|CTN|12.000|2.000|56.0000|56.0000|~',
  })
  expect(readUnits(sent[2]!.dt_repk_format)).toMatchObject([
    { repk_unit: 'CTN', repk_qty: 12, repk_price: 28 },
    { repk_unit: 'PCS' },
  ])
  expect(readChosenUnit('no unit')).toBeUndefined()
})
