/*
 * Turns the product lists into products with their prices, barcodes and sales units, and supplies
 * the lists that products choose from. `lines` gives each product its code once, and both
 * `products` and `repackRecords` build on it, so their codes agree. The rows are worked out when
 * the module loads, which is why the constants they read stand above them. Pictures are drawn only
 * when `productRecords` is called.
 */
import type { Row } from '../../core/call.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { drawProduct } from './drawProduct.ts'
import { productLists } from './productLists.ts'

/**
 * `cate_sorting` follows the alphabetical order of the English names, so a category added in
 * between means renumbering those after it.
 */
const categories = rowsOf('cate_code cate_name1 cate_name2 cate_sorting', [
  ['BEV', 'Beverages', '饮料', 1],
  ['CAN', 'Canned Food', '罐头食品', 2],
  ['MLK', 'Dairy', '乳制品', 3],
  ['FRS', 'Fresh Food', '生鲜', 4],
  ['FRZ', 'Frozen', '冷冻食品', 5],
  ['HSE', 'Household', '家居用品', 6],
  ['PKG', 'Packaging', '包装', 7],
  ['RCE', 'Rice & Flour', '米和面粉', 8],
  ['SCE', 'Sauces', '酱料', 9],
  ['SNK', 'Snacks', '零食', 10],
])

/**
 * RUMAH has a part of its own: only its products get a model and a colour.
 */
const brands = rowsOf('brnd_code brnd_name1', [
  ['BERSIH', 'Bersih Selalu'],
  ['DAPUR', 'Dapur Nenek'],
  ['DAUN', 'Daun Bukit'],
  ['DOKRAK', 'Dok Rak'],
  ['GULA', 'Gula Tebu'],
  ['KAPAS', 'Kapas Putih'],
  ['KEBUN', 'Kebun Timur'],
  ['KICAP', 'Kicap Kampung'],
  ['MAWAR', 'Sirap Mawar'],
  ['OMBAK', 'Ombak Biru'],
  ['PADANG', 'Padang Hijau'],
  ['PAGI', 'Susu Pagi'],
  ['RIMBA', 'Rimba Snek'],
  ['RUMAH', 'Rumah Kita'],
  ['SAWAH', 'Sawah Padi'],
  ['SAWIT', 'Sawit Lestari'],
  ['SENJA', 'Kopi Senja'],
])

/**
 * Ledger accounts shared by every inventory group. Credit and cash sales post to the same account,
 * and so do credit and cash purchases.
 */
const posting = {
  grpinv_ar_credit: '500-000',
  grpinv_ar_cash: '500-000',
  grpinv_ar_return: '510-000',
  grpinv_ar_disc: '520-000',
  grpinv_ap_credit: '600-000',
  grpinv_ap_cash: '600-000',
  grpinv_ap_return: '610-000',
  grpinv_ap_disc: '620-000',
  grpinv_stock_acct: '330-000',
  grpinv_cogs_acct: '630-000',
}

/**
 * Groups differ in their tax types, for sales (AR) and purchases (AP), but not in their accounts.
 */
const groups = rowsOf('grpinv_code grpinv_name1 grpinv_type grpinv_vattypeAR grpinv_vattypeAP', [
  ['BEVE', 'Beverages', 'Trade', 'ST5', 'ZP'],
  ['COLD', 'Chilled and Frozen', 'Trade', 'EX', 'EP'],
  ['FOOD', 'Food', 'Trade', 'EX', 'EP'],
  ['HOME', 'Household', 'Trade', 'ST10', 'TX'],
  ['PACK', 'Packaging', 'Trade', 'ST10', 'TX'],
]).map((row) => ({ ...row, ...posting }))

/**
 * Handed out in turn by a product's place in its category, counting products of other brands too.
 * The fifth product gets YLW, and as there are three models, KITCHEN.
 */
const colours = rowsOf('color_code color_name1 color_rgb', [
  ['WHT', 'White', '#FFFFFF'],
  ['BLU', 'Blue', '#2563EB'],
  ['GRN', 'Green', '#15803D'],
  ['RED', 'Red', '#DC2626'],
  ['YLW', 'Yellow', '#EAB308'],
])

const models = rowsOf('modl_code modl_name1', [
  ['CLASSIC', 'Classic'],
  ['KITCHEN', 'Kitchen'],
  ['PRO', 'Professional'],
])

/**
 * Categories not listed here, such as CAN or SNK, fall back to the group FOOD.
 */
const groupOf: Readonly<Record<string, string>> = { BEV: 'BEVE', MLK: 'COLD', FRZ: 'COLD', HSE: 'HOME', PKG: 'PACK' }

/** Part of the list price that each price category pays, from A to F. */
const shares = { A: 0.88, B: 0.92, C: 0.9, D: 0.94, E: 0.96, F: 0.85 }

/**
 * Codes follow the order of the lists: the fourth product of BEV is BEV-0004. One inserted midway
 * renumbers those after it, so new products belong at the end. `section` is the position of the
 * category and goes into the barcode, so the order of categories counts as well.
 */
const lines = Object.entries(productLists).flatMap(([category, products], section) =>
  products.map((product, place) => ({
    category,
    product,
    section,
    place,
    code: `${category}-${String(place + 1).padStart(4, '0')}`,
  })),
)

/**
 * The gap in the destructuring skips the carton size, which only `repackRecords` needs. A price of
 * 5.90 gives 5.20 in category A (5.192 rounded), a minimum of 4.70 and a maximum of 7.10. For
 * brands other than RUMAH the conditional spread yields false, which adds no fields.
 */
const products = lines.map(
  ({ category, product: [name, unit, price, , brand, name2], section, place, code }): Row => ({
    prdt_code: code,
    prdt_name1: name,
    prdt_name2: name2,
    prdt_barcode: barcode(section, place),
    prdt_unit: unit,
    prdt_price: price.toFixed(2),
    ...Object.fromEntries(
      Object.entries(shares).map(([letter, share]) => [`prdt_price_${letter}`, toFiveCents(price * share)]),
    ),
    prdt_min_price: toFiveCents(price * 0.8),
    prdt_max_price: toFiveCents(price * 1.2),
    prdt_group: groupOf[category] ?? 'FOOD',
    prdt_category: category,
    prdt_brand: brand,
    ...(brand === 'RUMAH' && {
      prdt_model: models[place % models.length]!.modl_code,
      prdt_color: colours[place % colours.length]!.color_code,
    }),
    // Staple food bears neither the tax nor the discount of a whole bill.
    prdt_taxable: ['RCE', 'FRS'].includes(category) ? 0 : 1,
    prdt_discountable: category === 'RCE' ? 0 : 1,
  }),
)

/**
 * Adds the picture to a copy of each row and leaves `products` unchanged. Category and unit are
 * all that the drawing is given.
 */
export const productRecords = (): Records => ({
  Category: categories,
  Brand: brands,
  Color: colours,
  Model: models,
  InventoryGroup: groups,
  Product: products.map((row) => ({
    ...row,
    prdt_picture: drawProduct(String(row.prdt_category), String(row.prdt_unit)),
  })),
})

/**
 * The units that products are sold in: the piece, which documents take first, and the carton, a little cheaper by the
 * piece.
 */
export const repackRecords: Records = {
  Repack: lines.flatMap(({ code, product: [, unit, price, carton] }): Row[] => [
    {
      repk_product_no: code,
      repk_unit: unit,
      repk_qty: 1,
      repk_price: price.toFixed(2),
      repk_default: 1,
      repk_sorting: 1,
    },
    ...(carton > 1
      ? [
          {
            repk_product_no: code,
            repk_unit: 'CTN',
            repk_qty: carton,
            repk_price: toFiveCents(price * carton * 0.95),
            repk_sorting: 2,
          },
        ]
      : []),
  ]),
}

/**
 * Multiplying by 20 makes five cents the whole step to round to: 5.192 becomes 103.84, then 104,
 * then 5.20. `toFixed` keeps the trailing zero.
 */
function toFiveCents(amount: number): string {
  return (Math.round(amount * 20) / 20).toFixed(2)
}

/** A number of the range that shops give out themselves, with its check digit. */
function barcode(section: number, place: number): string {
  // Two, four and six digits make twelve, and the weights below rely on that length. The first
  // product of the first category gives 290000000001.
  const digits = `29${String(section).padStart(4, '0')}${String(place + 1).padStart(6, '0')}`
  // Weights alternate 1 and 3 from the left, as in EAN-13. For 290000000001 the sum is 2 + 27 + 3
  // = 32.
  const sum = Array.from(digits).reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0)
  // Tops the sum up to the next multiple of ten: 32 needs 8, so the code is 2900000000018. The
  // outer remainder turns 10 into 0 when the sum is such a multiple already.
  return digits + ((10 - (sum % 10)) % 10)
}
