import { measureCatalogue } from './catalogue.ts'
import { connect } from './connect.ts'
import { fillWithMillion } from './fillWithMillion.ts'
import { type Figure, percentile95, runClients, timeSearches } from './measure.ts'
import type { BenchService } from './startService.ts'

/** Saving documents of five lines, as many salesmen do at once, with all checks that the demo company has switched on. */
export async function measureSales(service: BenchService): Promise<Figure[]> {
  return [...(await measureInvoices(service)), ...(await measureOrders(service)), ...(await measureCatalogue(service))]
}

async function measureOrders(service: BenchService): Promise<Figure[]> {
  const { send, end, linesOf, debtors, sold } = await openCounter(service)
  // Limits and stock are checked, and never reached.
  await service.inDatabase((client) => client.query('update debtormst set dbtr_limit = 1e9'))
  const delivery = { move_date: '2020-01-01', move_store_no: 1, move_qty: 1e6 }
  for (const { prdt_no } of sold) await send('PUT', '/api/MercMovement/', { ...delivery, move_product_no: prdt_no })
  let saved = 0
  const save = async () => {
    const index = saved++
    const ordHeader = { hd_type2: 'SO', hd_customer: debtors[index % debtors.length], hd_trandate }
    const [header] = await send<[{ hd_transno: number }]>(
      'PUT',
      '/api/OrderHeader/SalesOrder/Create',
      { ordHeader, ordDetail: linesOf(index) },
      { 'Idempotency-Key': `order-${index}` },
    )
    return header.hd_transno
  }
  const numbers: number[] = []
  await runClients(32, 10_000, () =>
    save().then(
      (number) => numbers.push(number),
      () => {},
    ),
  )
  let billed = 0
  /** Delivers one of each product that the debtor has on order. */
  const bill = async () => {
    const index = billed++
    const billHeader = { hd_type2: 'INV', hd_customer: debtors[index % debtors.length], hd_trandate }
    const body = { billHeader, billDetail: linesOf(index) }
    await send('PUT', '/api/BillHeader/TaxInvoice/Create', body, { 'Idempotency-Key': `delivery-${index}` })
  }
  const few = await runClients(16, 5000, save)
  const fewBilled = await runClients(16, 5000, bill)
  await service.inDatabase(fillWithMillion)
  const stock = await timeSearches(40, (run) =>
    send('POST', '/api/Product/StockBalance', { ...(run % 2 ? { st_no: 1 } : { prdt_no: 1 }), offset: 0 }),
  )
  await runClients(16, 1000, save)
  const many = await runClients(16, 5000, save)
  const manyBilled = await runClients(16, 5000, bill)
  end()
  return [
    ...tellPace('Orders', few, 500, 50),
    {
      name: 'Pace of saving orders among a million, 100,000 of them open, of that among ten thousand',
      value: (100 * few.seconds) / many.seconds,
      unit: '%',
      limit: { least: 80 },
    },
    {
      name: 'The same of invoices that deliver them',
      value: (100 * fewBilled.seconds) / manyBilled.seconds,
      unit: '%',
      limit: { least: 80 },
    },
    {
      name: 'A page of the stock while 100,000 orders are open',
      value: percentile95(stock),
      unit: 'ms',
      limit: { most: 100 },
    },
    {
      name: 'Orders refused and numbers missing or given twice, of 10,000 by 32 clients',
      value: 10_000 - numbers.length + countFaults(numbers),
      unit: '',
      limit: { most: 0 },
    },
  ]
}

/** All sell the same ten products, to debtors whose limit is checked and never reached: every invoice is booked. */
async function measureInvoices(service: BenchService): Promise<Figure[]> {
  const { send, end, linesOf } = await openCounter(service, 10)
  const debtors = await Promise.all(
    Array.from({ length: 16 }, (_, place) =>
      send<{ dbtr_no: number }>('PUT', '/api/Debtor/', {
        dbtr_code: `Z${place}`,
        dbtr_name1: 'Buyer',
        dbtr_term: 1,
        dbtr_limit: 1e8,
      }),
    ),
  )
  const save = (index: number) =>
    send(
      'PUT',
      '/api/BillHeader/TaxInvoice/Create',
      {
        billHeader: { hd_type2: 'INV', hd_customer: debtors[index % 16]!.dbtr_no, hd_trandate },
        billDetail: linesOf(index),
      },
      { 'Idempotency-Key': `invoice-${index}` },
    )
  await runClients(16, 1000, save)
  const timed = await runClients(16, 5000, (index) => save(index + 1000))
  end()
  let deadlocks = 0
  await service.inDatabase(async (client) => {
    deadlocks = Number((await client.query('select sum(deadlocks) from pg_stat_database')).rows[0].sum)
  })
  return [
    ...tellPace('Invoices', timed, 400, 60),
    { name: 'Deadlocks', value: deadlocks, unit: '', limit: { most: 0 } },
  ]
}

const hd_trandate = new Date().toISOString().slice(0, 10)

/** A connection, the debtors, and five lines for each document, out of so many products that are in stock. */
async function openCounter(service: BenchService, productCount = 80) {
  const { send, end } = await connect(service)
  const { data: offered } = await send<{ data: Product[] }>(
    'GET',
    '/api/InventorySelectProductOptions/Product?limit=80',
  )
  const products = await Promise.all(
    offered.map(({ prdt_no }) => send<Product>('GET', `/api/Product/WithTaxGroup/${prdt_no}`)),
  )
  const sold = products
    .filter((product) => (product.SummaryPrdtMovementByStore?.summst_prdt_stock ?? 0) > 4)
    .slice(0, productCount)
  const { data } = await send<{ data: { dbtr_no: number; dbtr_name1: string }[] }>(
    'GET',
    '/api/InventorySelectOptions/Debtor',
  )
  const linesOf = (index: number) =>
    Array.from({ length: 5 }, (_, line) => {
      const { prdt_no, prdt_price } = sold[(index * 7 + line) % sold.length]!
      return { dt_prdcode: prdt_no, dt_qty: 1, dt_price: prdt_price, promotion_price: prdt_price }
    })
  return {
    send,
    end,
    sold,
    linesOf,
    debtors: data.flatMap(({ dbtr_no, dbtr_name1 }) => (dbtr_name1 === 'Buyer' ? [] : dbtr_no)),
  }
}

const tellPace = (
  what: string,
  { times, seconds }: { times: number[]; seconds: number },
  least: number,
  most: number,
): Figure[] => [
  {
    name: `${what} of five lines saved by 16 clients`,
    value: times.length / seconds,
    unit: 'a second',
    limit: { least },
  },
  { name: `${what} of five lines, time to save one`, value: percentile95(times), unit: 'ms', limit: { most } },
]

interface Product {
  prdt_no: number
  prdt_price: number
  SummaryPrdtMovementByStore: { summst_prdt_stock: number } | null
}

/**
 * Places where a series doesn't run on by one. Documents that wait for an approval have a series of their own, far
 * above.
 */
function countFaults(numbers: readonly number[]): number {
  const series = [numbers.filter((number) => number < 900_000_000), numbers.filter((number) => number >= 900_000_000)]
  return series
    .map(
      (one) => one.sort((a, b) => a - b).filter((number, index) => index > 0 && number !== one[index - 1]! + 1).length,
    )
    .reduce((a, b) => a + b)
}
