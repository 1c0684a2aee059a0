/*
 * Measures how far one company's heavy jobs slow down another company on the same service. The
 * first company's tables are filled and its jobs prepared before any watching. The same loops then
 * watch the second company twice: for five seconds at rest, and for as long as the jobs run. The
 * list figure is the difference between the two.
 */
import sharp from 'sharp'
import { utils, write } from '@e965/xlsx'
import { addDays, todayIn } from '../common/rules/businessDays.ts'
import { product } from '../common/dictionary/inventory/product.ts'
import { connect } from './connect.ts'
import { type Figure, percentile95 } from './measure.ts'
import type { BenchService } from './startService.ts'

/** What the other company notices while the first exports 100,000 rows twice, imports 5,000 plans and stores pictures. */
export async function measureHeavyWork(service: BenchService): Promise<Figure[]> {
  await fill(service)
  const jobs = await prepareJobs(service)
  const other = await connect(service, 'admin', 1)
  const lists: number[] = []
  const signIns: number[] = []
  let memory = 0
  // Repeats the work one call at a time with a pause after each, so slow answers give fewer times
  // and don't pile up calls. `isDone` is asked between calls, so one that is under way at the end
  // still counts.
  const watch = async (isDone: () => boolean, times: number[], pause: number, work: () => Promise<unknown>) => {
    while (!isDone()) {
      const start = performance.now()
      await work()
      times.push(performance.now() - start)
      await new Promise((resolve) => setTimeout(resolve, pause))
    }
  }
  const observe = async (isDone: () => boolean) => {
    // Empties the same arrays that the watchers push into, so the second watch doesn't mix with
    // the first.
    lists.length = signIns.length = 0
    await Promise.all([
      watch(isDone, lists, 20, () => other.send('POST', '/api/Product', { limit: 20 })),
      watch(isDone, signIns, 200, () => service.signIn('admin', 1)),
      watch(isDone, [], 100, async () => (memory = Math.max(memory, await service.memory()))),
    ])
  }

  // A point in time five seconds ahead, not a duration.
  const calm = performance.now() + 5000
  await observe(() => performance.now() > calm)
  // Must be taken before the next `observe`, which empties `lists`.
  const usual = percentile95(lists)
  let isWorking = true
  const start = performance.now()
  // The jobs all start at once, here and not at the later await. `finally` also runs when a job
  // fails; without it the watchers would then never stop.
  const working = Promise.all(
    jobs.map(async ([name, job]) => {
      await job()
      if (process.env.VERBOSE) console.log(`${name}: ${((performance.now() - start) / 1000).toFixed(1)} s`)
    }),
  ).finally(() => (isWorking = false))
  await Promise.all([working, observe(() => !isWorking)])
  // The watchers use this connection, so it ends after they have.
  other.end()
  if (process.env.VERBOSE) console.log({ usual, lists: lists.length, worst: Math.max(...lists), memory })
  return [
    {
      name: "What heavy work adds to another company's list",
      value: percentile95(lists) - usual,
      unit: 'ms',
      limit: { most: 100 },
    },
    { name: 'The slowest sign-in meanwhile', value: Math.max(...signIns), unit: 'ms', limit: { most: 1000 } },
    { name: 'The most memory that the service took meanwhile', value: memory, unit: 'MB', limit: { most: 300 } },
  ]
}

/** A large company's products and employees. */
const fill = (service: BenchService) =>
  service.inDatabase(async (client) => {
    // Copies products 1 to 100 a thousand times each; a number that has no product gives no rows.
    await client.query(`insert into productmst (prdt_code, prdt_name1, prdt_unit, prdt_price, prdt_group,
        prdt_category, prdt_brand, prdt_model, prdt_color)
      select 'HEAVY' || n, 'Copy ' || n, prdt_unit, prdt_price, prdt_group, prdt_category, prdt_brand, prdt_model,
        prdt_color from generate_series(1, 100000) n join productmst on prdt_no = 1 + n % 100`)
    // The imported plans refer to these codes, HEAVY1 to HEAVY1000.
    await client.query(`insert into thp_employee (emp_code, emp_firstname, emp_active)
      select 'HEAVY' || n, 'Planned', 1 from generate_series(1, 1000) n`)
    await client.query('vacuum analyze productmst, thp_employee')
  })

type Job = [name: string, work: () => Promise<unknown>]

/**
 * Makes the rows, the workbook and the picture beforehand, so that this work doesn't fall into the
 * watched time. The jobs come back as functions, and nothing of theirs is sent until they are
 * called.
 */
async function prepareJobs(service: BenchService): Promise<Job[]> {
  const { send } = await connect(service)
  const headers = await service.signIn('admin')
  // Uses `fetch` because `send` turns its record into JSON, while a form needs a multipart body,
  // whose boundary `fetch` puts into the content type itself.
  const upload = async (path: string, field: string, bytes: ArrayBuffer | Buffer, name: string) => {
    const body = new FormData()
    body.set('routePath', '/HumanResource/Master/Employee')
    body.set(field, new Blob([new Uint8Array(bytes)]), name)
    const reply = await fetch(service.url + path, { method: 'PUT', headers, body })
    if (!reply.ok) throw new Error(`${path}: ${reply.status} ${await reply.text()}`)
  }

  const fields = ['dt_desc', 'qty_sales', 'nett_sales', 'dt_date', 'dt_customer']
  const TemplateReportDetails = fields.map((trdt_field_name, place) => ({
    trdt_field_name,
    trdt_display_name: trdt_field_name,
    trdt_field_sort: place + 1,
  }))
  // The second and third fields are numbers and the others text: row 3 has 0.75 in both, and
  // "dt_desc 3" as its first field.
  const data = Array.from({ length: 100_000 }, (_, row) =>
    Object.fromEntries(fields.map((field, place) => [field, place === 1 || place === 2 ? row / 4 : `${field} ${row}`])),
  )

  const first = addDays(todayIn('Asia/Kuala_Lumpur'), 400)
  // Five days for each of 1,000 employees, with no pair twice: row 0 is HEAVY1 on the first day,
  // row 1000 is HEAVY1 on the second, and row 4999 is HEAVY1000 on the fifth.
  const plans = Array.from({ length: 5000 }, (_, row) => {
    return [`HEAVY${1 + (row % 1000)}`, addDays(first, Math.floor(row / 1000)), 'Planned', 'WHS']
  })
  const book = utils.book_new(utils.aoa_to_sheet([['Code', 'Date', 'Name', 'Pattern'], ...plans]))
  const sheet: ArrayBuffer = write(book, { type: 'array', compression: true })

  // Just under the most points that are taken.
  const picture = await sharp({ create: { width: 8000, height: 6000, channels: 3, background: '#005d6e' } })
    .png()
    .toBuffer()
  // Thirteen jobs: two exports, one import and ten uploads of the same picture.
  return [
    // Other subjects may have left more products than one answer carries.
    ['list', () => send('POST', '/api/Product/Export', { attributes: product.list, prdt_code: 'HEAVY' })],
    ['workbook', () => send('PUT', '/api/Export/Excel', { header: { TemplateReportDetails }, data })],
    ['plans', () => upload('/api/WorkSchedule/import', 'excel', sheet, 'plans.xlsx')],
    ...Array.from(
      { length: 10 },
      (_, place): Job => [`picture ${place}`, () => upload('/api/FileUpload', 'file', picture, 'large.png')],
    ),
  ]
}
