/*
 * Holds canned answers for the screens of sales documents, for tests that run without the real
 * service. `salesAnswers` builds a fresh table from the start of a call to its answer, so a test
 * can replace or add entries before `answerFrom` looks a request up. Some answers are plain
 * records, others are worked out from the request's path or body. The result fits what
 * `fakeBrowser` expects of its `answer`, where undefined means a lost reply.
 */
import type { DocumentDebtor } from '../../common/actions/sales/inventSalesOrder.ts'
import type { PricedProduct } from '../../common/rules/makeLine.ts'
import type { Asked } from './fakeBrowser.ts'

/**
 * Fields that both packs of `productOf` share. Product 7 gets pack 70, a piece at 7, and pack 71,
 * a carton of 12 at 77. Twelve single pieces would cost 84, so a test can tell the carton's own
 * price from a multiplied one.
 */
const unit = { repk_userdefine1: null, repk_recommend_price: null }

/** A product sold by the piece or in cartons of 12; product 7 costs 7.00 a piece, and so on. */
export const productOf = (number: number): PricedProduct => ({
  prdt_no: number,
  prdt_code: `P${number}`,
  prdt_name1: `Product ${number}`,
  prdt_name2: null,
  prdt_unit: 'PCS',
  prdt_price: number,
  prdt_price_A: null,
  prdt_price_B: null,
  prdt_price_C: null,
  prdt_price_D: null,
  prdt_price_E: null,
  prdt_price_F: null,
  isDebtorCategoryPrice: 0,
  isCustomerPreplanPrice: 0,
  prdt_discountable: 1,
  prdt_taxable: 1,
  prdt_min_price: null,
  TaxGroup: null,
  InventoryGroup: null,
  Repack: null,
  Repacks: [
    { ...unit, repk_no: number * 10, repk_product_no: number, repk_unit: 'PCS', repk_qty: 1, repk_price: number },
    {
      ...unit,
      repk_no: number * 10 + 1,
      repk_product_no: number,
      repk_unit: 'CTN',
      repk_qty: 12,
      repk_price: number * 11,
    },
  ],
  SummaryPrdtMovementByStore: { summst_prdt_stock: 50 },
})

/**
 * One object for all tables, unlike the products, which are built anew for each request: a change
 * to it lasts for the rest of the test file. Its salesman 5 is found as "S5" when the search by
 * number ends in 5.
 */
const debtor: Partial<DocumentDebtor> = {
  dbtr_no: 3,
  dbtr_code: '300-G002',
  dbtr_name1: 'Gaharu Lane',
  dbtr_address1: '18 Gaharu Lane',
  dbtr_address2: null,
  dbtr_address3: 'George Town',
  dbtr_off_tel: '04-5550',
  dbtr_to_address: null,
  dbtr_salesman_no: 5,
  dbtr_price_category: null,
  Term: { term_code: '30D', term_name1: '30 Days' },
}

/**
 * The bare numbers in the table below stand in the order group, number, parent. The value is text,
 * even where it looks like a number.
 */
const setting = (glob_grp_id: number, glob_no: number, glob_parent: number, value: string) => ({
  glob_grp_id,
  glob_no,
  glob_parent,
  glob_var_value: value,
})

/**
 * What a service with all its checks switched on answers to the screens of sales documents, by the start of method and
 * path.
 */
export const salesAnswers = (): Record<string, object | undefined | ((request: Asked) => object | undefined)> => ({
  'GET /api/Role/Access/Route/': { data: [{ role_permission: '2' }] },
  'POST /api/GlobalSetting/': {
    data: {
      rows: [
        setting(100, 70, 90000000, '1'),
        setting(5000, 65, 90000200, '1'),
        setting(5000, 397, 90000200, '1'),
        setting(20000, 20006, 90000000, '1'),
      ],
    },
  },
  'POST /api/QelSetting/': { data: { rows: [] } },
  'GET /api/BillControl/getBillCtrlDocumentList': { data: [{ bilctrl_name: 'SO', bilctrl_desc: 'Sales Order' }] },
  'POST /api/BillControl/': { data: { rows: [{ bilctrl_desc: 'Sales Order', bilctrl_price_change: 0 }] } },
  'GET /api/SalesMan/Search/Code/': { data: [] },
  'GET /api/SalesMan/Search/No/': ({ path }) => ({ data: [{ display_name: `S${path.split('/').at(-1)}` }] }),
  'GET /api/Debtor/WithTaxGroup/': debtor,
  'GET /api/Product/WithTaxGroup/': ({ path }) => productOf(Number(path.split('/')[4])),
  'GET /api/KestrovaAPIChecking/checkPrdtName2Insert': { data: { auto_insert: '0' } },
  'GET /api/KestrovaAPIChecking/lastSalesPrice/': { body: { status: 0 } },
  'GET /api/KestrovaAPIChecking/getPromotionPrice/': { body: {} },
  'POST /api/KestrovaAPIChecking/getStockBalance': ({ body }) => ({
    body: { stock_balance: { [new URLSearchParams(body).get('product_no')!]: 50 } },
  }),
  'GET /api/KestrovaAPIChecking/checkOutOfStock/': { body: { status: 0 } },
  'GET /api/checkPrdtMinPrice/': { body: { over_price_status: 0 } },
  'GET /api/checkCreditLimit/': { body: { status: 0 } },
})

/** Finds the answer of the longest start that fits. */
export function answerFrom(answers: ReturnType<typeof salesAnswers>, request: Asked): object | undefined {
  // The method belongs to the key, so a GET and a POST under the same path can have different
  // answers. The host plays no part.
  const call = `${request.method} ${request.path}`
  // The longest start wins, so a test can add "GET /api/Debtor/WithTaxGroup/3" for one debtor and
  // leave the general entry to the others. Two different starts of equal length can't both fit one
  // call, so there is no tie.
  const start = Object.keys(answers)
    .filter((known) => call.startsWith(known))
    .toSorted((one, other) => other.length - one.length)[0]
  // Thrown with the call's name, because a mere undefined would look like a lost reply. An entry
  // that is itself undefined passes this check and does stand for one.
  if (start === undefined) throw new Error(`Nobody answers ${call}.`)
  const answer = answers[start]
  // For "/api/Product/WithTaxGroup/7" the function finds "7" as the fifth part of the path, after
  // the empty one before the first slash, and answers product 7.
  return typeof answer === 'function' ? answer(request) : answer
}
