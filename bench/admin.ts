/*
 * Times openings and ticks in the tree of routes through a real browser, then an employee import
 * and audit log searches through plain requests. The tree comes first with a sign-in of its own,
 * while the requests share the headers of one admin sign-in. The import has to come before the
 * audit log is emptied and filled. The imported employees and the made-up audit rows are deleted
 * again, but what the log held before is gone for good.
 */
import { open, openBrowser, openPage, signIn, timeReaction } from './browser.ts'
import { type Figure, percentile95, timeRuns, timeSearches } from './measure.ts'
import type { BenchService } from './startService.ts'

/** The tree of routes, the audit log at a million rows, and a large import. */
export async function measureAdministration(service: BenchService): Promise<Figure[]> {
  const tree = await measureTree(service)
  const headers = await service.signIn('admin')
  const send = async (method: string, path: string, body: unknown) => {
    const reply = await fetch(service.url + path, { method, headers, body: JSON.stringify(body) })
    if (!reply.ok) throw new Error(`${method} ${path}: ${reply.status}`)
    return reply.json()
  }

  const rows = Array.from({ length: 5000 }, (_, place) => ({
    'Employee Code': `IMP${place}`,
    Firstname: `First ${place}`,
    Lastname: 'Imported',
    'Date Join': '01/03/2024',
    emp_deptid: 1,
    Email: `imported${place}@kestrova.example`,
  }))
  const [imported] = await timeRuns(1, async () => {
    const { failList } = (await send('PUT', '/api/Employee/ImportEmployee', rows)) as { failList: unknown[] }
    // A reply that is ok can still list refused rows, and a run that stored fewer would pass for a
    // fast one.
    if (failList.length) throw new Error(`${failList.length} rows were refused.`)
  })

  await service.inDatabase(async (client) => {
    // Other subjects find the employees as they were; what they have logged would lie before the million.
    await client.query(`delete from thp_employee where emp_code like 'IMP%'`)
    await client.query('truncate audit_header')
    // Row 5 is five minutes old, by clerk5, with a remark that begins with B5 and the module
    // Debtor, since 1 + 5 % 4 picks the second name.
    await client.query(`insert into audit_header (id_no, user_id, ah_time, business, remark, module)
      select n, '192.0.2.1:clerk' || n % 50, now() - n * interval '1 minute', 'Modify',
        'B' || n || ' : Bank (bank_name)', (array['Bank', 'Debtor', 'Product', 'Employee'])[1 + n % 4]
      from generate_series(1, 1000000) n`)
    await client.query('vacuum analyze audit_header')
  })
  const search = (fields: object) => send('POST', '/api/AuditHeader/', { limit: 10, ...fields })
  const firstPage = await timeSearches(100, () => search({}))
  // B12000 begins the remarks of rows 12000 and 120000 to 120009, so 11 rows in the million hold
  // it.
  const found = await timeSearches(100, (run) => search({ remark: `B${12_000 + run}` }))
  // Debtor stands in 250,000 of the rows, clerk17 in 20,000 and Modify in all of them.
  const broadly = [{ module: 'Debtor' }, { user_id: 'clerk17' }, { business: 'Modify' }, { q: 'product' }]
  const foundMany = await timeSearches(100, (run) => search(broadly[run % broadly.length]!))
  await service.inDatabase((client) => client.query(`delete from audit_header where user_id like '192.0.2.1:clerk%'`))
  return [
    ...tree,
    { name: 'Import of 5,000 employees', value: imported! / 1000, unit: 's', limit: { most: 5 } },
    { name: 'First page of a million audit rows', value: percentile95(firstPage), unit: 'ms', limit: { most: 50 } },
    { name: 'Search in a million audit rows', value: percentile95(found), unit: 'ms', limit: { most: 50 } },
    { name: 'A search that many of them meet', value: percentile95(foundMany), unit: 'ms', limit: { most: 75 } },
  ]
}

async function measureTree({ url }: BenchService): Promise<Figure[]> {
  const browser = await openBrowser()
  const page = await openPage(browser)
  await signIn(page, url)
  const opened: number[] = []
  for (let run = 0; run < 5; run++) {
    await open(page, '/SetupUtilities/UserSetup/Authorization/RoleAuthorizationListing')
    const edit = page.getByRole('row', { name: 'Staff' }).getByRole('button', { name: 'Edit' })
    await edit.waitFor()
    // The clock starts at the click event itself, so the time Playwright takes to reach the button
    // stays out.
    opened.push(await timeReaction(page, () => edit.click(), '#authTree input'))
  }
  const ticked: number[] = []
  // Each run ticks another box, from the fourth to the 23rd. Without a selector timeReaction takes
  // the next painted frame.
  for (let run = 0; run < 20; run++)
    ticked.push(
      await timeReaction(page, () =>
        page
          .locator('#authTree input')
          .nth(3 + run)
          .click(),
      ),
    )
  await browser.close()
  return [
    { name: 'Opening the whole route tree', value: percentile95(opened), unit: 'ms', limit: { most: 300 } },
    { name: 'A tick in the route tree', value: percentile95(ticked), unit: 'ms', limit: { most: 50 } },
  ]
}
