/*
 * Walks a new company from registration to a decided request, in one test whose steps build on one
 * another. The master data goes in through calls as admin; schedules, budgets, the new user and
 * both leaves go through the screens. A budget of 10.5 days ties the parts together: the calendar
 * leave is refused before it exists and takes one day of it afterwards, so the staff member's
 * phone then offers 9.5. The faults of both visits are checked at the end.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { callIn } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, useBrowser } from '../openBrowser.ts'
import { activate, firstPassword, registerCompany } from '../registerCompany.ts'

useBrowser()

/**
 * Without exact, Playwright also accepts a part of the name, so CREATE would find CREATE AND
 * SENDMAIL as well.
 */
const press = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true }).click()
const box = (within: Page | Locator, name: string) => within.getByRole('textbox', { name, exact: true })
const days = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday']

test('a new company plans its first week, grants a leave in the calendar, and decides a request', async () => {
  const { id } = await registerCompany('Pandan Bakery', 'owner@pandan.example')
  const owner = await activate('owner@pandan.example', 'desktop')
  const { page } = owner
  const office = await callIn(id, 'admin', firstPassword)
  // Answers the stored record, because the numbers given there go into the records that follow.
  // This fixes the order of the calls below.
  const add = async (entity: string, record: object) => (await office.put(`/api/${entity}/`, record)).body
  const shift = { wpt_start_time_start: '06:00', wpt_start_time_end: '14:00' }
  const { wpt_id } = await add('TimePattern', { wpt_code: 'EARLY', wpt_name1: 'Early', ...shift })
  const week = Object.fromEntries(days.map((day) => [`wpd_${day}`, wpt_id]))
  const { wpd_id } = await add('WeeklyPattern', { wpd_code: 'ALL', wpd_name1: 'Every day', ...week })
  const { dept_id } = await add('Department', { dept_code: 'OVEN', dept_deptname: 'Ovens' })
  const { lshd_id } = await add('LeaveScheme', { lshd_code: 'STAFF', lshd_name: 'Staff' })
  // These 10.5 days for approval_no 1 come back further down as the budget of Annual Leave.
  await add('LeavePatternAdjustment', { lshd_id, approval_no: 1, lspt_adjustment: 10.5 })
  const baker = { emp_deptid: dept_id, emp_workpattern_day: wpd_id, emp_leavescheme: lshd_id }
  const dao = await add('Employee', { ...baker, emp_code: 'B1', emp_firstname: 'Dao' })
  const lek = await add('Employee', { ...baker, emp_code: 'B2', emp_firstname: 'Lek' })

  await open(page, '/HumanResource/Transaction/WorkScheduleGenerate')
  await choose(page, 'Period', 'This Quarter And Next Quarter')
  await choose(page, 'Department', 'Ovens')
  await page.getByRole('checkbox', { name: 'Lek' }).waitFor()
  await press(page, 'GENERATE')
  await page.getByText('Successful generated Work Schedule for 2 employees').waitFor()
  for (const menu of ['/HumanResource/Transaction', '/SetupUtilities/UserSetup']) {
    // A locator is looked up anew at each wait. On the second round the first calendar may still
    // show its 2 schedules, so they must be gone before the last wait can say anything about the
    // new page.
    const planned = page.getByText('2 schedules').first()
    await open(page, `${menu}/WorkScheduleCalendar`)
    await planned.waitFor({ state: 'detached' })
    await page.getByRole('button', { name: 'Today' }).waitFor()
    await choose(page, 'Department', 'Ovens')
    await planned.waitFor({ state: 'attached' })
  }
  await open(page, '/HumanResource/Transaction/FlexibleWorkScheduleCalendarByBranch')
  await page.getByText('You do not manage any branch.').click()

  // Runs twice with the same input: first without a budget, where saving is refused, then with
  // one. The detour over the start page keeps the second run from going on in the calendar that
  // the first has left open.
  const enterLeave = async () => {
    await open(page, '/')
    await page.getByText('Main Menus').waitFor()
    await open(page, '/HumanResource/Transaction/FlexibleWorkScheduleCalendar')
    await choose(page, 'Department', 'Ovens')
    await page.keyboard.press('Escape')
    await press(page, 'SEARCH')
    // The week's last day lies in the planned quarters, on whichever day they begin.
    await page.getByRole('row', { name: 'Lek' }).getByRole('button').last().click()
    const form = page.getByRole('form', { name: 'Lek' })
    // force skips Playwright's checks that the switch can be clicked, and uncheck does nothing if
    // it is already off.
    await form.getByRole('switch').uncheck({ force: true })
    await choose(form, 'Leave Type', 'Annual Leave')
    await box(form, 'Description').fill('Wedding <b>')
    await press(form, 'SAVE')
  }
  await enterLeave()
  await page.getByText('The employee has no budget of this leave type for these dates.').waitFor()
  await press(page.getByRole('form', { name: 'Lek' }), 'CLOSE')
  await press(page, 'Yes')
  await open(page, '/Approval/Master/ApprovalBudgetGenerate')
  // The span from 2020 to 2070 takes in both the calendar leave of the current week and the
  // request for March 2060.
  await box(page, 'Date To').fill('31/12/2070')
  await box(page, 'Date From').fill('01/01/2020')
  await box(page, 'Date From').press('Escape')
  for (const [name, text] of Object.entries({ Approval: 'Annual', Department: 'Ovens' })) {
    await choose(page, name, text)
    await page.keyboard.press('Escape')
  }
  await press(page, 'GENERATE')
  await page.getByRole('row', { name: 'B2 : Lek AL : Annual Leave 10.5 0 10.5' }).waitFor()
  await enterLeave()
  // The form stands in the row, and nobody leaves the page before it is saved.
  await page.getByRole('form', { name: 'Lek' }).waitFor({ state: 'detached' })
  await page.getByRole('row', { name: 'Lek' }).getByText('Annual Leave').waitFor()

  await open(page, '/SetupUtilities/UserSetup/UserByDepartment')
  await box(page, 'Login').fill('lek')
  await box(page, 'Display Name').fill('Lek')
  await box(page, 'Email').fill('lek@pandan.example')
  await choose(page, 'Employee', 'Lek')
  await choose(page, 'Roles', 'Staff')
  await page.keyboard.press('Escape')
  await press(page, 'CREATE AND SENDMAIL')
  const staff = await activate('lek@pandan.example', 'phone')
  await open(staff.page, '/Approval/Transaction/Leave')
  await staff.page.getByRole('combobox', { name: 'Leave Type' }).click()
  await staff.page.getByRole('option', { name: 'Annual Leave' }).click()
  await staff.page.getByRole('combobox', { name: 'Budget' }).click()
  // 10.5 days less the one day entered in the calendar.
  await staff.page.getByRole('option', { name: 'Balance : 9.5' }).click()
  // The end moves along with a start that is put behind it.
  await box(staff.page, 'Date To').fill('2060-03-04')
  // To stands at 4 March when From becomes 5 March. In the other order the end would be put before
  // the start, which is a different case.
  await box(staff.page, 'Date From').fill('2060-03-05')
  await box(staff.page, 'Date From').press('Escape')
  await box(staff.page, 'Description').fill('Journey')
  await press(staff.page, 'CREATE')
  await staff.page.getByText('This request has no approver yet. Please ask HR to set one.').click()

  // Dao becomes both the employee of user 1 and the parent of Lek, so the owner's page can decide
  // Lek's request. The form on the phone is still filled in, and a second CREATE is enough.
  await office.put('/api/User/1', { user_emp_id: dao.emp_id })
  await office.put(`/api/Employee/${lek.emp_id}`, { emp_parentid: dao.emp_id })
  await press(staff.page, 'CREATE')
  await staff.page.getByRole('button', { name: 'DELETE' }).waitFor()
  // DELETE has shown that the request is stored, so the address is now its own. Without its # the
  // hash is the path that open takes: '#/a/b' gives '/a/b'.
  await open(page, new URL(staff.page.url()).hash.slice(1))
  await press(page, 'APPROVE')
  await page.getByRole('main').getByText('Approved', { exact: true }).waitFor()
  await open(page, '/Approval/Transaction/TimeAttendanceApproval')
  await page.getByText('No Pending Approval').waitFor()
  expect([...owner.faults, ...staff.faults]).toEqual([])
})
