import { Agent, request } from 'node:http'
import { type Figure, percentile95, runClients } from './measure.ts'
import type { BenchService } from './startService.ts'

/** Saving orders of five lines, as many salesmen do at once, with all checks that the demo company has switched on. */
export async function measureOrders(service: BenchService): Promise<Figure[]> {
  const headers = await service.signIn('admin')
  const agent = new Agent({ keepAlive: true, maxSockets: 32 })
  const send = <Reply>(method: string, path: string, record?: unknown, more: Record<string, string> = {}) =>
    new Promise<Reply>((resolve, reject) => {
      const body = record ? JSON.stringify(record) : ''
      const call = request(
        service.url + path,
        { method, agent, headers: { ...headers, ...more, 'Content-Length': Buffer.byteLength(body) } },
        (reply) => {
          let text = ''
          reply.on('data', (part) => {
            text += part
          })
          reply.on('end', () =>
            reply.statusCode === 200
              ? resolve(JSON.parse(text) as Reply)
              : reject(new Error(`${method} ${path}: ${text}`)),
          )
        },
      )
      call.on('error', reject)
      call.end(body)
    })

  const { data: offered } = await send<{ data: Product[] }>(
    'GET',
    '/api/InventorySelectProductOptions/Product?limit=80',
  )
  const products = await Promise.all(
    offered.map(({ prdt_no }) => send<Product>('GET', `/api/Product/WithTaxGroup/${prdt_no}`)),
  )
  const inStock = products.filter((product) => (product.SummaryPrdtMovementByStore?.summst_prdt_stock ?? 0) > 4)
  const { data: debtors } = await send<{ data: { dbtr_no: number }[] }>('GET', '/api/InventorySelectOptions/Debtor')
  const hd_trandate = new Date().toISOString().slice(0, 10)
  const save = async (index: number) => {
    const ordDetail = Array.from({ length: 5 }, (_, line) => {
      const { prdt_no, prdt_price } = inStock[(index * 7 + line) % inStock.length]!
      return { dt_prdcode: prdt_no, dt_qty: 1, dt_price: prdt_price, promotion_price: prdt_price }
    })
    const ordHeader = { hd_type2: 'SO', hd_customer: debtors[index % debtors.length]!.dbtr_no, hd_trandate }
    const [saved] = await send<[{ hd_transno: number }]>(
      'PUT',
      '/api/OrderHeader/SalesOrder/Create',
      { ordHeader, ordDetail },
      { 'Idempotency-Key': `order-${index}` },
    )
    return saved.hd_transno
  }

  await runClients(16, 500, save)
  const timed = await runClients(16, 5000, (index) => save(index + 500))
  const numbers: number[] = []
  await runClients(32, 10_000, (index) =>
    save(index + 5500).then(
      (number) => numbers.push(number),
      () => {},
    ),
  )
  agent.destroy()
  return [
    {
      name: 'Orders of five lines saved by 16 clients',
      value: timed.times.length / timed.seconds,
      unit: 'a second',
      limit: { least: 500 },
    },
    { name: 'Saving an order of five lines', value: percentile95(timed.times), unit: 'ms', limit: { most: 50 } },
    {
      name: 'Orders refused and numbers missing or given twice, of 10,000 by 32 clients',
      value: 10_000 - numbers.length + countFaults(numbers),
      unit: '',
      limit: { most: 0 },
    },
  ]
}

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
