/*
 * Works through a supervisor's board of time sheets, with mouse and keyboard on a desktop and with
 * a finger on a phone. addSheets first creates an employee below the supervisor, with schedules
 * and clocks, through the API. The page then shows the days one card at a time, and saving,
 * approving, denying or skipping moves it on. The tests use different supervisors, so their cards
 * don't mix.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { findBarriers } from '../findBarriers.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

/**
 * Looks only inside the card, and by a part of the name, so '06 18:00' is enough to tell one time
 * from another.
 */
const slot = (page: Page, name: string) => page.getByRole('article').getByRole('button', { name })
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
/**
 * Joins the boxes for hours and minutes, so eight hours read '8:0'.
 */
const rounded = (page: Page) =>
  page.getByRole('spinbutton').evaluateAll((boxes) => boxes.map((box) => (box as HTMLInputElement).value).join(':'))

/** Days from nine to six with a lunch hour, older than all others on the supervisor's board. */
async function addSheets(supervisor: string, emp_code: string, days: Record<string, string[]>) {
  // HR creates the records, while the supervisor's own session is asked just for his employee
  // number, which puts the new employee below him.
  const office = await callAs('hr')
  const { user_emp_id } = (await (await callAs(supervisor)).get('/api/User/Info')).body
  const { emp_id } = (
    await office.put('/api/Employee/', {
      emp_code,
      emp_firstname: 'Board Tester',
      emp_parentid: user_emp_id,
    })
  ).body
  const times = { ws_normal_start1: '09:00', ws_normal_end1: '18:00', ws_rest_start: '13:00', ws_rest_end: '14:00' }
  const sheets: number[] = []
  for (const [ws_date, clocks] of Object.entries(days)) {
    await office.put('/api/WorkSchedule/', { ws_employee: emp_id, ws_date, ws_day_type1: 93, ...times })
    // The clocks are local times at +08:00: 01:20 on 6 February becomes 17:20 on the 5th in UTC.
    const instants = clocks.map((time) => new Date(`${ws_date}T${time}+08:00`).toISOString())
    const clocktimes = instants.map((datetime) => ({ data: { emp_code, datetime, clockfrom: 4 } }))
    const { body } = await office.put('/api/TimeSheet/Create', { type: 'approval', clocktimes })
    // The clocks of a day are sent together, and the sheet of the last one stands for that day.
    sheets.push(body.clocktimes.at(-1).data.time_id)
  }
  // Returns a function rather than the sheets, so that a test can read their state again after the
  // page has changed it. The results keep the order of the days.
  return () => Promise.all(sheets.map(async (id) => (await office.get(`/api/TimeSheet/${id}`)).body))
}

test('a supervisor drags times by mouse and keyboard, pulls a clock in, approves and denies', async () => {
  // The clock after midnight comes too long after the first in to be taken for its out.
  const readSheets = await addSheets('accounts', 'BRD1', {
    '2024-02-05': ['08:10'],
    '2024-02-06': ['01:20', '09:00', '18:00'],
    '2024-02-07': ['08:55', '18:05'],
  })
  // He came to work on a day of leave, which he has still used.
  const office = await callAs('hr')
  const [{ time_empid }] = await readSheets()
  await office.put('/api/ApprovalBudget/', { budget_emp_no: time_empid, budget_approval_no: 1, budget_number: 1 })
  const [day, leave] = ['2024-02-07', { aprdt_objective: 1, aprdt_description: 'Journey' }]
  const data = { aprq_emp_request: time_empid, ...leave, aprdt_start_date: day, aprdt_end_date: day }
  await office.put('/api/ApprovalRequest/Approver/Create', { data, weeks: [day, day] })
  const { page, faults } = await signIn('accounts')
  const markOfLeave = page.getByRole('article').getByText('Leave', { exact: true })
  await open(page, '/Approval/Transaction/TimeAttendanceApproval')
  await page.getByText('Mon, 5 Feb 2024').waitFor()
  // Only 7 February is a day of leave, so the mark must be absent here and appear with that card.
  // The wait for the date comes first because count() doesn't wait.
  expect(await markOfLeave.count()).toBe(0)
  expect(await findBarriers(page)).toEqual([])
  await slot(page, '08:10').dragTo(slot(page, 'No record'))
  await page.getByText('Forgot clock in - 08:10').waitFor()
  await slot(page, '08:10').focus()
  // Enter picks the time up, the arrow moves it to the other place and Enter drops it, which
  // undoes the drag by mouse.
  for (const key of ['Enter', 'ArrowLeft', 'Enter']) await page.keyboard.press(key)
  await page.getByText('08:10 - Forgot clock out').waitFor()

  const pullIn = async () => {
    await press(page, 'Edit')
    await page.getByRole('region', { name: 'Possible Check-out time' }).getByRole('button', { name: '01:20' }).click()
    await page.getByRole('menuitem', { name: 'Regular shift 1 end' }).click()
  }
  // The first time the dialog is closed without saving, and the card must then be as before. The
  // second time the change is kept.
  await pullIn()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click()
  await press(page, 'Yes')
  await page.getByText('08:10 - Forgot clock out').waitFor()
  await pullIn()
  // Whoever saves here approves these hours.
  await page.getByRole('dialog').getByText('16 Hr(s) 15 Min(s)').waitFor()
  await press(page, 'Save')
  await page.getByText('Tue, 6 Feb 2024').waitFor()

  // Swapped, the day would end at 09:00 and begin at 18:00. The refusal must leave the eight hours
  // as they were.
  await slot(page, '06 18:00').dragTo(slot(page, '06 09:00'))
  await page.getByText("These two times can't be swapped.").waitFor()
  expect(await rounded(page)).toBe('8:0')
  // The box keeps the focus after it is filled, so the arrow key goes to it as well. The day is
  // stored with 8.5 hours, so the key must leave the 30 minutes alone.
  await page.getByRole('spinbutton').last().fill('30')
  await page.keyboard.press('ArrowUp')
  // Whoever presses on as the next card appears means the one before.
  await page.evaluate(() => {
    // Clicks from within the page at the very moment the card appears, sooner than a step of the
    // test could. The sheet of 7 February must not be approved by it, as it is denied below.
    const observer = new MutationObserver(() => {
      if (!document.querySelector('article')?.textContent.includes('Wed, 7 Feb 2024')) return
      // Disconnected before the click, so that the changes which follow don't click again.
      observer.disconnect()
      for (const button of document.querySelectorAll('button')) if (button.textContent === 'Approve') button.click()
    })
    observer.observe(document.body, { subtree: true, childList: true, characterData: true })
  })
  await press(page, 'Approve')
  await page.getByText('Wed, 7 Feb 2024').waitFor()
  await markOfLeave.waitFor()
  await press(page, 'Deny')
  await press(page, 'Confirm')
  await page.getByText('DENY successful!').waitFor()
  // Hours are stored as decimals: 16 hours 15 minutes are 16.25. That is 08:10 to 01:20 less the
  // lunch hour, 16:10, brought to the quarter. Status 1 follows an approval and 2 a denial.
  expect(await readSheets()).toMatchObject([
    { time_approval_status: 1, time_checkout: '2024-02-05T17:20:00.000Z', time_roundedtime: 16.25 },
    { time_approval_status: 1, time_roundedtime: 8.5 },
    { time_approval_status: 2 },
  ])
  expect(faults).toEqual([])
})

test('a finger on a phone drags a time by its grip alone', async () => {
  await addSheets('sales', 'BRD2', { '2024-02-05': ['13:10'] })
  const { page, context, faults } = await signIn('sales', 'phone')
  await open(page, '/Approval/Transaction/TimeAttendanceApproval')
  // Hovering scrolls the target into view. The boxes are measured against the window, so scrolling
  // after they are taken would spoil the coordinates.
  await slot(page, 'No record').hover()
  const [from, to] = [(await slot(page, '13:10').boundingBox())!, (await slot(page, 'No record').boundingBox())!]
  // Playwright's own touchscreen offers taps but no drags, so the touches go through Chromium's
  // protocol.
  const screen = await context.newCDPSession(page)
  // x says how far from the left edge of the time the finger lands, and moved runs while it is
  // still down.
  const swipe = async (x: number, moved = async () => {}) => {
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
      screen.send('Input.dispatchTouchEvent', { type, touchPoints })
    await touch('touchStart', { x: from.x + x, y: from.y + from.height / 2 })
    await touch('touchMove', { x: to.x + to.width / 2, y: to.y + to.height / 2 })
    await moved()
    await touch('touchEnd')
  }
  // Near the right edge the finger misses the grip, so the time must stay where it is. At 20
  // pixels from the left it takes hold.
  await swipe(from.width - 30)
  expect(await page.getByText('Forgot clock out').count()).toBe(1)
  // The finger lifts only once a place is marked as the target, since a drop before that could
  // count for nothing.
  await swipe(20, () => page.locator('[data-over]').waitFor())
  await page.getByText('Forgot clock in - 13:10').waitFor()
  await press(page, 'Skip')
  await page.getByText('BRD2').waitFor({ state: 'detached' })
  expect(faults).toEqual([])
})
