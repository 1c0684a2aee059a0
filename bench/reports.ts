/*
 * Times the reports, top sellers, tours, invoices and stock pages on the filled bill tables, over
 * one connection. The filling comes first and also answers the product and the brand that later
 * requests ask for. The period reports are reduced to their slowest call, while the others get a
 * figure each. Everything is awaited in turn, so no measurement disturbs another.
 */
import { salesCalls } from '../common/actions/periodreports/periodReports.ts'
import { addDays } from '../common/rules/businessDays.ts'
import { connect } from './connect.ts'
import { fillWithBills } from './fillWithBills.ts'
import { type Figure, percentile95, timeSearches } from './measure.ts'
import { pathsOf, timeSlowest } from './periodreports.ts'
import type { BenchService } from './startService.ts'

/** Sales, purchases, top sellers, tours and stock on a million bills and 300,000 products. */
export async function measureBillReports(service: BenchService): Promise<Figure[]> {
  const { first, brand } = await service.inDatabase(fillWithBills)
  const { send, end } = await connect(service)
  const today = new Date().toISOString().slice(0, 10)
  const ofPurchases = salesCalls.filter(({ action }) => action.path.includes(':bilctrl_doc'))
  // Calls with a document type in their path run twice, for sales and for purchases. `prdt_no` is
  // given because `fill` would otherwise put 1 to 4 there. The last call goes back a day with each
  // run, from today to 19 days ago.
  const slowest = await timeSlowest(send, [
    ...pathsOf(salesCalls, { hd_type1: 'AR', bilctrl_doc: 'AR-BIL', prdt_no: first }),
    ...pathsOf(ofPurchases, { hd_type1: 'AP', bilctrl_doc: 'AP-BIL' }),
    ['getPurchaseTransactionByDate', (run) => `/api/BillDetail/Purchase/ByDate/Transaction/${addDays(today, -run)}`],
  ])
  // Each of the 40 runs has to find rows, or the whole measurement fails. The percentile is then
  // the second slowest time.
  const figure = async (name: string, most: number, ask: (run: number) => Promise<unknown>): Promise<Figure> => ({
    name,
    value: percentile95(await timeSearches(40, ask)),
    unit: 'ms',
    limit: { most },
  })
  // Each run asks for a page further on, up to offset 390, which stays within the 1,000 products
  // of the brand.
  const stock = (filter: object) => (run: number) =>
    send('POST', '/api/Product/StockBalance', { ...filter, offset: run * 10 })
  const figures: Figure[] = [
    {
      name: `Slowest report of a million bills (${slowest.name})`,
      value: slowest.value,
      unit: 'ms',
      limit: { most: 300 },
    },
    await figure("The company's top sellers of a year", 500, (run) =>
      send('GET', `/api/BillHeader/TopSelling/Yearly/ByStore/ViewBy/9999/${run % 2}`),
    ),
    await figure('A year of tours', 500, (run) =>
      send('GET', `/api/BillHeader/Tour${run % 2 ? 'Agency' : 'Guide'}Sales/${addDays(today, -365)}/${today}/0/0`),
    ),
    await figure('A page of the invoices beside a million other bills', 50, (run) =>
      send('POST', '/api/BillHeader/', { limit: 10, offset: run * 10 }),
    ),
    await figure('A page of the stock of a brand of 1,000 products', 100, stock({ prdt_brand: brand })),
    await figure('A page of the stock of a store of 300,000 products', 1000, stock({ st_no: 1 })),
  ]
  end()
  return figures
}
