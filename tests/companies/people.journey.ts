import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, useBrowser } from '../openBrowser.ts'
import { addRecord, box, foundCompany, press, readRows } from './foundCompany.ts'

useBrowser()

// The story plays in a month that is over, so that no figure depends on the hour or the weekday of the run.
const march = ['01/03/2025', '31/03/2025'] as const

const people = [
  { code: 'E1', name: 'Mali', role: 'Human Resource' },
  { code: 'E2', name: 'Niran', role: 'Staff' },
]

test('a new company hires, plans a month, takes clocks and grants a leave, and its reports agree', async () => {
  const { owner, join } = await foundCompany('Kedai Roti')
  await setUp(owner.page)
  const [hr, staff] = [await join('Mali@new.example', 'desktop'), await join('Niran@new.example', 'phone')]
  const { page } = hr

  await open(page, '/HumanResource/Transaction/WorkScheduleGenerate')
  await choose(page, 'Period', 'From date to date')
  await enterDates(page, ...march)
  await choose(page, 'Department', 'Ovens')
  await page.getByRole('checkbox', { name: 'Niran' }).waitFor()
  await press(page, 'GENERATE')
  await page.getByText('Successful generated Work Schedule for 2 employees').waitFor()

  // On Monday Mali stays for the overtime; Niran comes late and leaves early.
  await clockAtStation(owner.page, [
    ['E1', '2025-03-03T09:00'],
    ['E2', '2025-03-03T09:30'],
    ['E2', '2025-03-03T17:00'],
    ['E1', '2025-03-03T20:30'],
  ])
  await grantLeave(page, staff.page)

  await open(page, '/Reports/HumanResource/DailyPunctualityChart')
  await enterDates(page, '03/03/2025', '04/03/2025')
  await press(page, 'SEARCH')
  await expect
    .poll(() => readRows(page))
    .toEqual([
      'Mon 03/03/2025',
      // Planned, clocked, then late, early out, worked and overtime as far as there are any, and the station's number.
      '1. E1 : Mali Ovens Working 09:00 18:00 09:00 20:30 08:00 02:00 1 1',
      '2. E2 : Niran Ovens Working 09:00 18:00 09:30 17:00 00:30 01:00 06:30 1 1',
      'Tue 04/03/2025',
      '1. E1 : Mali Ovens Absence 09:00 18:00',
      '2. E2 : Niran Ovens Annual Leave',
    ])

  await open(page, '/Reports/HumanResource/OTAnalysis')
  await page.getByText('Approval Status').waitFor()
  await enterDates(page, ...march)
  await choose(page, 'Department', 'Ovens')
  await press(page, 'SEARCH')
  // Regular hours without the lunch, overtime, and their sum.
  await expect.poll(() => readRows(page)).toEqual(['E1 : Mali 8.00 2.00 10.00', 'E2 : Niran 6.50 0.00 6.50'])
  expect([owner, hr, staff].flatMap(({ faults }) => faults)).toEqual([])
})

async function enterDates(page: Page, from: string, to: string) {
  for (const [name, date] of Object.entries({ 'Date From': from, 'Date To': to })) {
    await box(page, name).fill(date)
    await box(page, name).press('Escape')
  }
}

/** A five-day week from nine to six with lunch and overtime, and two employees who are invited as users. */
async function setUp(page: Page) {
  const master = '/HumanResource/Master'
  await addRecord(page, `${master}/Department`, { typed: { dept_code: 'OVEN', dept_deptname: 'Ovens' } })
  const shift = { wpt_start_time_start: '09:00', wpt_start_time_end: '18:00' }
  const lunch = { wpt_rest_time_start: '13:00', wpt_rest_time_end: '14:00' }
  await addRecord(
    page,
    `${master}/TimePattern`,
    { typed: { wpt_code: 'DAY', wpt_name1: 'Day', ...shift, ...lunch } },
    { title: 'Overtime', typed: { wpt_ot_time_start: '18:30', wpt_ot_time_end: '20:30' } },
  )
  const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday']
  await addRecord(
    page,
    `${master}/WeeklyPattern`,
    { typed: { wpd_code: 'FIVE', wpd_name1: 'Five days' } },
    { title: 'Shifts of the Week', chosen: Object.fromEntries(weekdays.map((day) => [day, 'DAY'])) },
  )
  for (const { code, name, role } of people) {
    await addRecord(
      page,
      `${master}/Employee`,
      { typed: { emp_code: code, emp_firstname: name }, chosen: { Department: 'Ovens' } },
      { title: 'Work Time', chosen: { 'Weekly Pattern (Normal Shift)': 'FIVE' } },
    )
    await open(page, '/SetupUtilities/UserSetup/User')
    await box(page, 'Login').fill(name)
    await box(page, 'Display Name').fill(name)
    await box(page, 'Email').fill(`${name}@new.example`)
    await choose(page, 'Employee', name)
    await choose(page, 'Roles', role)
    await page.keyboard.press('Escape')
    await press(page, 'CREATE AND SENDMAIL')
    await page.getByRole('button', { name: 'UPDATE AND SENDMAIL' }).waitFor()
  }
}

/** Keys codes in at the given times. Only a station that is cut off goes by its own clock, and so can be in the past. */
async function clockAtStation(page: Page, clocks: [code: string, time: string][]) {
  const pulled = page.waitForResponse('**/EmployeeList')
  await open(page, '/HumanResource/Transaction/TimeAttendanceQRStation')
  await pulled
  await page.getByText('*Online').waitFor()
  const keyIn = async (code: string) => {
    await box(page, 'Employee Code').fill(code)
    await box(page, 'Employee Code').press('Enter')
    await page.getByText('Successfully record time').waitFor()
  }
  await keyIn('E1')

  await page.route('**/api/**', (route) => route.abort())
  // One that is running would notice that its clock is set back.
  await page.clock.setFixedTime(`${clocks[0]![1]}+08:00`)
  await page.reload()
  for (const [code, time] of clocks) {
    await page.clock.setFixedTime(`${time}+08:00`)
    await keyIn(code)
  }
  await page.clock.setSystemTime(Date.now())
  await page.unrouteAll()
  await page.reload()
  await press(page, 'CLEAR LOGS')
  await page.getByText('Save offline data and, Clear logs.').click()
}

/** Niran has no supervisor, so the chain names Mali; he gets a budget and takes Tuesday off. */
async function grantLeave(hr: Page, staff: Page) {
  await open(hr, '/Approval/Master/ApproverManagementListing')
  await hr.getByRole('row', { name: 'Leave' }).getByRole('button', { name: 'Edit' }).click()
  await hr.getByRole('switch').uncheck({ force: true })
  await hr.getByRole('combobox', { name: 'By Employee Defines' }).click()
  await hr.getByRole('option', { name: 'Mali' }).click()
  await press(hr, 'UPDATE')
  await hr.getByText('Record saved.').waitFor()
  await addRecord(hr, '/Approval/Master/ApprovalBudget', {
    typed: { budget_number: '10.5' },
    chosen: { 'Employee No': 'Niran', 'Approval No': 'Annual Leave' },
  })

  await open(staff, '/Approval/Transaction/Leave')
  await staff.getByRole('combobox', { name: 'Leave Type' }).click()
  await staff.getByRole('option', { name: 'Annual Leave' }).click()
  await staff.getByRole('combobox', { name: 'Budget' }).click()
  await staff.getByRole('option', { name: 'Balance : 10.5' }).click()
  await enterDates(staff, '04/03/2025', '04/03/2025')
  await box(staff, 'Description').fill('Wedding')
  await press(staff, 'CREATE')
  await staff.getByRole('button', { name: 'DELETE' }).waitFor()

  await open(hr, '/Approval/Transaction/ApproverLeaveListing')
  await hr.getByRole('heading', { name: 'Leave By Approver' }).waitFor()
  await press(hr, 'Edit')
  await press(hr, 'APPROVE')
  await hr.getByRole('main').getByText('Approved', { exact: true }).waitFor()
  await open(hr, '/Approval/Master/ApprovalBudgetListing')
  await expect.poll(() => readRows(hr)).toEqual(['Niran Annual Leave 10.5 1 9.5'])
}
