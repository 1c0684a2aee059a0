import type { Page } from 'playwright-core'
import { inject } from 'vitest'
import { callAs } from '../../callAs.ts'
import { signIn, type Visit } from '../../openBrowser.ts'
import { runSql } from '../../runSql.ts'

/** A statement on the tables of the first demo company, whose schema is written as "own". */
export async function inCompany(text: string, values: unknown[] = []) {
  const [company] = await runSql("select schema from kestrova.companies where name = 'Kestrova Trading'")
  return runSql(text.replaceAll('own.', `${String(company!.schema)}.`), values)
}

/** A new employee without plans; answers his number. */
export async function hire(emp_code: string): Promise<number> {
  const hr = await callAs('hr')
  const { body } = await hr.put('/api/Employee/', {
    emp_code,
    emp_firstname: `Clocker ${emp_code}`,
    emp_lastname: 'Lee',
  })
  if (!body.emp_id) throw new Error(JSON.stringify(body))
  return body.emp_id
}

/** An employee's raw clocks in their order. */
export const clocksOf = (employee: number) =>
  inCompany('select * from own.thp_rawtimesheet where clock_empid = $1 order by clock_date, clock_time', [employee])

/** A new member of staff, signed in on the simulated phone that is bound to him. */
export async function hireWithPhone(code: string): Promise<Visit & { employee: number }> {
  const employee = await hire(code)
  await inCompany(
    `with added as (
      insert into own.usermst (user_login, user_login_name, user_emp_id, user_password, user_device, user_active)
      select $1, $1, $2, user_password, $1, 1 from own.usermst where user_login = 'staff' returning user_no)
    insert into own.roleusermap (role_no, user_no) select role_no, user_no from added, own.rolemst
      where role_name1 = 'Staff'`,
    [code, employee],
  )
  const visit = await signIn(code, 'phone')
  await visit.page.evaluate(async (serial) => {
    const opening = indexedDB.open('qel')
    await new Promise((done) => (opening.onsuccess = done))
    const writing = opening.result.transaction('values', 'readwrite')
    writing.objectStore('values').put(serial, 'VSN')
    await new Promise((done) => (writing.oncomplete = done))
  }, code)
  await simulateDevice(visit.page)
  return { ...visit, employee }
}

/** Starts the application again inside the simulated device shell. */
export async function simulateDevice(page: Page): Promise<void> {
  await page.evaluate(() => localStorage.setItem('device', 'simulated'))
  await page.reload()
  await page.waitForFunction(() => 'simulatedDevice' in window)
  await page.getByText('Main Menus').waitFor()
}

/** Sets what the simulated device will see or say. */
export const tellDevice = (page: Page, facts: object): Promise<void> =>
  page.evaluate((given) => void Object.assign((window as any).simulatedDevice, given), facts)

/** Lets no call of a page reach the service; answers the way back. */
export async function cutService(page: Page): Promise<() => Promise<void>> {
  const calls = `${inject('url')}/{api,oauth}/**`
  await page.context().route(calls, (route) => route.abort())
  return () => page.context().unroute(calls)
}
