import { utils, write } from '@e965/xlsx'
import { addDays, firstOfMonth, todayIn } from '../common/rules/businessDays.ts'
import { open, openBrowser, openPage, signIn, timeReaction } from './browser.ts'
import { type Figure, timeRuns } from './measure.ts'
import type { BenchService } from './startService.ts'

/** Generating and importing plans for a thousand employees, and drawing a month and a week of them. */
export async function measureSchedules(service: BenchService): Promise<Figure[]> {
  const ids = await addEmployees(service)
  const headers = await service.signIn('admin')
  const send = async (path: string, body: string | FormData) => {
    const reply = await fetch(`${service.url}/api/WorkSchedule/${path}`, { method: 'PUT', headers, body })
    if (!reply.ok) throw new Error(`${path}: ${reply.status} ${await reply.text()}`)
    return reply.json() as Promise<{ rowAffected?: number; created?: unknown[] }>
  }
  const today = todayIn('Asia/Kuala_Lumpur')
  const generate = async (some: number[], dateFrom: string, dateTo: string) => {
    // In hundreds, as the screen sends them.
    for (let first = 0; first < some.length; first += 100) {
      const employees = some.slice(first, first + 100).map((emp_id) => ({ emp_id, isChecked: true }))
      const data = { employees, periodId: '5', conditions: { dateFrom, dateTo } }
      const { rowAffected } = await send('Genarate', JSON.stringify({ workSchedules: { data } }))
      if (rowAffected !== employees.length) throw new Error(`Only ${rowAffected} employees were planned.`)
    }
  }
  const [generated] = await timeRuns(1, () => generate(ids, firstOfMonth(today), addDays(firstOfMonth(today), 30)))
  await generate(ids.slice(0, 250), firstOfMonth(today, -1), firstOfMonth(today, 2))

  const rows = Array.from({ length: 5000 }, (_, row) => {
    return [`PLAN${1 + (row % 1000)}`, addDays(today, 100 + Math.floor(row / 1000)), 'Planned', 'WHS']
  })
  const book = utils.book_new(utils.aoa_to_sheet([['Code', 'Date', 'Name', 'Pattern'], ...rows]))
  const form = new FormData()
  form.set('excel', new Blob([write(book, { type: 'array' }) as ArrayBuffer]), 'plans.xlsx')
  const [imported] = await timeRuns(1, async () => {
    if ((await send('import', form)).created?.length !== rows.length) throw new Error('Rows were refused.')
  })

  const [month, week] = await draw(service.url)
  return [
    { name: '1,000 employees times 31 days generated', value: generated! / 1000, unit: 's', limit: { most: 5 } },
    { name: 'A sheet of 5,000 plans imported', value: imported! / 1000, unit: 's', limit: { most: 5 } },
    { name: 'A month of 50 employees drawn', value: month, unit: 'ms', limit: { most: 500 } },
    { name: 'A week of 200 employees, the rows in view drawn', value: week, unit: 'ms', limit: { most: 500 } },
  ]
}

/** Departments of 50, 200 and 750 people, in this order. */
async function addEmployees(service: BenchService): Promise<number[]> {
  let ids: number[] = []
  await service.inDatabase(async (client) => {
    await client.query(`insert into thp_department (dept_code, dept_deptname, dept_active)
      select 'PLAN' || size, 'Planned ' || size, 1 from unnest(array[50, 200, 750]) size`)
    const { rows } = await client.query<{ emp_id: number }>(`
      insert into thp_employee (emp_code, emp_firstname, emp_lastname, emp_active, emp_deptid, emp_workpattern_day)
      select 'PLAN' || n, 'Planned', 'Number ' || n, 1, dept_id, wpd_id
      from generate_series(1, 1000) n, thp_department, thp_workpattern_day
      where wpd_code = 'WAREHOUSE' and dept_code = 'PLAN' || case when n <= 50 then 50 when n <= 250 then 200
        else 750 end
      order by n returning emp_id`)
    ids = rows.map(({ emp_id }) => emp_id)
  })
  return ids
}

async function draw(url: string): Promise<[month: number, week: number]> {
  const browser = await openBrowser()
  try {
    const page = await openPage(browser)
    await signIn(page, url)
    const find = async (code: string) => {
      await page.getByRole('combobox', { name: 'Department' }).fill(code)
      await page.getByRole('option', { name: code }).waitFor()
      await page.waitForLoadState('networkidle')
      return page.getByRole('option', { name: code })
    }
    await open(page, '/HumanResource/Transaction/WorkScheduleCalendar')
    const fifty = await find('PLAN50')
    const month = await timeReaction(page, () => fifty.click(), '[data-day$="-15"] i')
    await open(page, '/HumanResource/Transaction/FlexibleWorkScheduleCalendar')
    await page.getByRole('button', { name: 'Hide Search' }).waitFor()
    await (await find('PLAN200')).click()
    await page.keyboard.press('Escape')
    const search = page.getByRole('button', { name: 'SEARCH', exact: true })
    return [month, await timeReaction(page, () => search.click(), 'tbody tr:nth-child(31) [data-tone]')]
  } finally {
    await browser.close()
  }
}
