/*
 * Drives the planning screens (month calendar with its dialogs, generator, day editor, week
 * calendar and single entry) against the service that withRealService provides. A test builds a
 * team, opens a screen, acts on its methods and then compares the current notice, the state of the
 * screen and the plan read back by a separate caller. Requests run through `real`, which records
 * them and lets a test hold up or lose an answer. The screens share one current notice, so a text
 * left from an earlier step has to be closed or replaced before the same text can prove anything.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { notices, notyHelper } from '../../../core/notices.ts'
import { entityResource, type Row } from '../../../core/resource.ts'
import { observeScreen, type Screen, type ScreenContext } from '../../../core/screen.ts'
import { failed } from '../../../forms/validation.ts'
import { addTeam, type Caller, letStaffHold } from '../../../testing/planningFixtures.ts'
import { withRealService } from '../../../testing/withRealService.ts'
import EmployeeCreateWorkScheduleModalCtrl from './EmployeeCreateWorkScheduleModalCtrl.ts'
import EmployeeWorkScheduleModalCtrl from './EmployeeWorkScheduleModalCtrl.ts'
import FlexibleWorkScheduleCalendarByBranchCtrl from './FlexibleWorkScheduleCalendarByBranchCtrl.ts'
import FlexibleWorkScheduleCalendarCtrl from './FlexibleWorkScheduleCalendarCtrl.ts'
import FlexibleWorkScheduleCtrl from './FlexibleWorkScheduleCtrl.ts'
import { fillShift } from './formRanges.ts'
import { staysLeave } from './PlanningScreen.ts'
import { shiftLabels } from './shiftLabels.ts'
import WorkScheduleCalendarAdminCtrl from './WorkScheduleCalendarAdminCtrl.ts'
import WorkScheduleEntryCtrl from './WorkScheduleEntryCtrl.ts'
import WorkScheduleGenarateCtrl from './WorkScheduleGenarateCtrl.ts'

// Vitest hoists this call above the imports, so the screens imported above already get the store
// in memory.
vi.mock('idb-keyval', () => import('../../../testing/memoryKeyval.ts'))
const real = withRealService()

let admin: Caller
beforeEach(async () => {
  // The first sign-in of this caller is kept for the whole file, while the session that the
  // screens use is signed in again before each test.
  admin ??= await real.test.signIn('admin')
  await real.signIn('admin')
})

const screens = '/HumanResource/Transaction'
/**
 * Hands back what observeScreen returns, so that a test acts on the same object that was opened. A
 * dialog gets the calendar as its opener, and with empty path and params that is its one source
 * for the chosen day.
 */
async function open<S extends Screen>(Class: new (context: ScreenContext) => S, path: string, opener?: Screen) {
  const screen = observeScreen(new Class({ path, params: {}, keys: [], opener }))
  await screen.open()
  return screen
}

/** Monday, 31 March 2031, and the days after it. */
const [monday, tuesday, wednesday] = ['2031-03-31', '2031-04-01', '2031-04-02']
/**
 * Stores a day over the API, past the screens. Since `more` is spread last it wins over the
 * defaults: with { ws_normal_end1: '15:00' } the day runs from 08:05 to 15:00.
 */
const plan = (ws_employee: number | undefined, ws_date: string, more: Row = {}) =>
  admin.put('/api/WorkSchedule/', { ws_employee, ws_date, ws_normal_start1: '08:05', ws_normal_end1: '12:00', ...more })
/**
 * Times come back as "HH:mm:ss" although they are sent as "HH:mm". For a day without a plan the
 * fields are undefined, which is what the tests expect after a deletion.
 */
const planOf = async (id: number | undefined, date: string) => (await admin.get(`/api/WorkSchedule/${id}/${date}`)).body
const told = () => notices.current?.text
/**
 * In the questions asked here place 0 goes ahead and place 1 declines. Without an open notice that
 * has buttons this throws, so a question that fails to appear also fails the test.
 */
const answer = (place: number) => notyHelper.answer(notices.current!.buttons![place]!)
const askedFor = (part: string) => real.asked.filter(({ path }) => path.includes(part))

describe('a month calendar', () => {
  // The week from Monday, 31 March, to Sunday, 6 April, touches two months, which is what the
  // count of requests below relies on.
  async function openOn(deptId: number) {
    const screen = await open(WorkScheduleCalendarAdminCtrl, '/SetupUtilities/UserSetup/WorkScheduleCalendar')
    await screen.show(monday, 'week')
    screen.choice.deptId = deptId
    await screen.chooseDepartment()
    return screen
  }

  it('loads each month in view once, colours from brown on, and ends a night on the next day', async () => {
    const { deptId, ids } = await addTeam(admin, [{}, {}, {}])
    // A night is stored under the day on which it begins. Its end is counted from that day's
    // midnight, so 06:00 becomes 6 + 24 = 30 hours, or 1800 minutes.
    await plan(ids[1], monday, { ws_normal_start1: '22:00', ws_normal_end1: '06:00' })
    await plan(ids[2], monday)
    await plan(ids[2], tuesday)
    const screen = await openOn(deptId)
    const shown = () => [monday, tuesday].map((date) => screen.events.get(date)?.map(({ span }) => span.end / 60))
    // The morning stands before the night although its employee comes later in the team. Tuesday
    // has the one morning of the third employee.
    expect(shown()).toEqual([[12, 30], [12]])
    // Three employees but two colours, as two of them have a plan in view.
    expect([...screen.colors.values()].map(({ name }) => name)).toEqual(['brown', 'blue'])
    // The first click takes this employee's events out of the view: Monday keeps the night and
    // Tuesday loses its entry in the map altogether. The second click brings them back.
    await screen.clickEmployeeItem(screen.employees[2]!)
    expect(shown()).toEqual([[30], undefined])
    await screen.clickEmployeeItem(screen.employees[2]!)
    await screen.move(1)
    await screen.move(-1)
    // Two requests are one for March and one for April. Moving on and back must add none, and must
    // not double the events either.
    expect([shown(), askedFor('ByYearMonth').length]).toEqual([[[12, 30], [12]], 2])
  })

  it('drops an answer that a reload has overtaken', async () => {
    const { deptId, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    const screen = await openOn(deptId)
    // Takes itself out first, so that the reload started inside passes freely. The old answer is
    // fetched, the day is deleted, the second reload runs to its end, and only then does the first
    // reload get its outdated answer.
    real.intercept = async (_, pass) => {
      real.intercept = undefined
      const old = await pass()
      await admin.delete(`/api/WorkSchedule/${ids[0]}/${monday}`)
      await screen.updateEmployeeWorkSchedule()
      return old
    }
    await screen.updateEmployeeWorkSchedule()
    // The outdated answer still holds the deleted day, so the size would be 1 if it were applied.
    expect(screen.events.size).toBe(0)
  })

  it('creates a double shift on a date of its own, also at the second try', async () => {
    const { deptId, ids, branch } = await addTeam(admin, [{}])
    // Makes Tuesday a taken date, so that the first try to put the double shift there is refused.
    await plan(ids[0], tuesday)
    const modal = await open(EmployeeCreateWorkScheduleModalCtrl, '', await openOn(deptId))
    // Whatever their names say, these calls switch the double shift and its overtime on.
    // disableOT1 is not called, so the first overtime stays off, and its times typed below must
    // not reach the stored day.
    modal.disableDoubleShift()
    modal.disableOT2()
    const times = {
      ws_normal_start1: '08:00',
      ws_normal_end1: '12:00',
      ws_normal_start2: '14:00',
      ws_normal_end2: '18:00',
    }
    const overtime = { ws_ot_start1: '12:00', ws_ot_end1: '13:00', ws_ot_start2: '18:00', ws_ot_end2: '19:00' }
    Object.assign(modal.values, times, overtime, {
      subEmpId: ids[0],
      regularShiftDate: monday,
      doubleShiftDate: tuesday,
    })
    await modal.createEmployeeWorkSchedule()
    expect(told()).toBe('Employee already have Work Schedule on this day')
    // Nothing but the date is changed after the refusal. The dialog must still hold the other
    // values and be able to save both days.
    modal.values.doubleShiftDate = wednesday
    await modal.createEmployeeWorkSchedule()
    expect(told()).toBe('Record saved.')
    expect(await planOf(ids[0], monday)).toMatchObject({ ws_normal_start2: null, ws_ot_start1: null })
    // On a date of its own the second shift is stored in the fields of a first one:
    // ws_normal_start2 with 14:00 becomes ws_normal_start1, and ws_ot_end2 with 19:00 becomes
    // ws_ot_end1.
    expect(await planOf(ids[0], wednesday)).toMatchObject({
      ws_normal_start1: '14:00:00',
      ws_ot_end1: '19:00:00',
      ws_location1: branch,
    })
  })

  it('stores a day once when it is saved again after a lost answer', async () => {
    const { deptId, ids } = await addTeam(admin, [{}])
    const modal = await open(EmployeeCreateWorkScheduleModalCtrl, '', await openOn(deptId))
    const times = { ws_normal_start1: '08:00', ws_normal_end1: '12:00' }
    Object.assign(modal.values, times, { subEmpId: ids[0], regularShiftDate: monday })
    // The service has done its work by the time the answer is dropped, as when a connection breaks
    // after the write. Other requests keep their answers.
    real.intercept = ({ path }, pass) => pass().then((got) => (path.includes('WorkScheduleCreate') ? undefined : got))
    await modal.createEmployeeWorkSchedule()
    expect(told()).not.toBe('Record saved.')
    real.intercept = undefined
    // The day is already stored by the first try. The repetition has to count as a success and not
    // as a date that is taken.
    await modal.createEmployeeWorkSchedule()
    expect(told()).toBe('Record saved.')
    expect(await planOf(ids[0], monday)).toMatchObject({ ws_normal_end1: '12:00:00' })
  })

  it('moves the first shift away and leaves the second on the opened day', async () => {
    const { deptId, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday, { ws_normal_start2: '14:00', ws_normal_end2: '18:00' })
    const calendar = await openOn(deptId)
    // Chooses the day that the dialog will edit, so it has to come before the dialog is opened.
    calendar.editSchedule(calendar.events.get(monday)![0]!)
    const modal = await open(EmployeeWorkScheduleModalCtrl, '', calendar)
    // Moves the first shift to Tuesday but leaves it with a start and no end, so the save has to
    // stop before anything is moved.
    Object.assign(modal.values, { regularShiftDate: tuesday, ws_normal_end1: null })
    await modal.updateEmployeeWorkSchedule()
    expect(told()).toBe('Normal-shift Start, Normal-shift End: Please enter both "from time" and "to time".')
    modal.values.ws_normal_end1 = '11:00'
    await modal.updateEmployeeWorkSchedule()
    // Read from the calendar behind the dialog, which also shows that it was brought up to date.
    // On Monday the remaining shift moves up into the first place: it starts at 14:00 and there is
    // no second start.
    const rows = [monday, tuesday].map((date) => calendar.events.get(date)![0]!.data)
    expect(rows).toMatchObject([
      { start_time: '14:00:00', end_time: '18:00:00', start_time2: null },
      { start_time: '08:05:00', end_time: '11:00:00', start_time2: null },
    ])
  })

  it('replaces what a colleague has stored since the day was opened only knowingly', async () => {
    const { deptId, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    const calendar = await openOn(deptId)
    calendar.editSchedule(calendar.events.get(monday)![0]!)
    const modal = await open(EmployeeWorkScheduleModalCtrl, '', calendar)
    // Stored after the dialog has read the day, so the dialog still holds 12:00 as the end.
    await admin.put(`/api/WorkSchedule/${ids[0]}/${monday}`, { ws_normal_end1: '14:00' })
    modal.values.ws_normal_start1 = '09:00'
    await modal.updateEmployeeWorkSchedule()
    expect(told()).toBe('Someone else has changed this day in the meantime. Save again to replace it.')
    // The refused save stores nothing of the dialog, yet it refreshes the calendar, which now
    // shows the colleague's 14:00.
    expect(calendar.events.get(monday)![0]!.data).toMatchObject({ start_time1: '08:05:00', end_time1: '14:00:00' })
    // Saving again is the consent. The dialog's whole shift is written, so the end returns from
    // 14:00 to 12:00 although the user touched only the start.
    await modal.updateEmployeeWorkSchedule()
    expect(told()).toBe('Record saved.')
    expect(await planOf(ids[0], monday)).toMatchObject({ ws_normal_start1: '09:00:00', ws_normal_end1: '12:00:00' })
  })

  it('keeps the whole day when its double shift is sent to a taken date, and moves that with its rest', async () => {
    const { deptId, ids } = await addTeam(admin, [{}])
    // Written with seconds, because the same object is sent to the service and later compared with
    // what it returns.
    const double = { ws_normal_start2: '14:00:00', ws_normal_end2: '20:00:00', ws_rest_start2: '17:00:00' }
    await plan(ids[0], monday, { ...double, ws_rest_end2: '17:30' })
    await plan(ids[0], tuesday)
    const calendar = await openOn(deptId)
    calendar.editSchedule(calendar.events.get(monday)![0]!)
    const modal = await open(EmployeeWorkScheduleModalCtrl, '', calendar)
    // Two changes in one save: a new end for the first shift, which is fine in itself, and a date
    // for the double shift that is already taken.
    Object.assign(modal.values, { ws_normal_end1: '11:00', doubleShiftDate: tuesday })
    await modal.updateEmployeeWorkSchedule()
    expect(told()).toBe('Employee already have Work Schedule on this day')
    // The refusal counts for the whole save. The end is still 12:00, and the double shift is still
    // on Monday instead of being lost between two days.
    expect(await planOf(ids[0], monday)).toMatchObject({ ...double, ws_normal_end1: '12:00:00' })
    modal.values.doubleShiftDate = wednesday
    await modal.updateEmployeeWorkSchedule()
    // The rest travels with its shift and changes fields with it: ws_rest_start2 becomes
    // ws_rest_start, which has no digit. The new end of 11:00 is now stored too.
    expect([await planOf(ids[0], monday), await planOf(ids[0], wednesday)]).toMatchObject([
      { ws_normal_end1: '11:00:00', ws_normal_start2: null, ws_rest_start2: null },
      { ws_normal_start1: '14:00:00', ws_rest_start: '17:00:00', ws_rest_end: '17:30:00' },
    ])
  })
})

it('generates in hundreds, without the unticked, and tells when there was nothing to do', async () => {
  const { deptId } = await addTeam(
    admin,
    Array.from({ length: 102 }, () => ({ week: 'OFFICE' })),
  )
  const screen = await open(WorkScheduleGenarateCtrl, `${screens}/WorkScheduleGenerate`)
  // From 1 January to 30 June 2020, a leap year, there are 182 days with both ends counted, just
  // over the limit of 180.
  Object.assign(screen.values, { deptId, periodId: '5', dateFrom: '2020-01-01', dateTo: '2020-06-30' })
  await screen.chooseDepartment()
  await screen.genarateWorkSchedule()
  expect(told()).toBe('Date range too long! Maximum range is 180 days. Please choose another date to')
  screen.values.dateTo = '2020-01-02'
  // Leaves 101 of the 102 employees, one more than fits into a single request.
  screen.employees[0]!.isChecked = false
  await screen.genarateWorkSchedule()
  // Two requests carry 100 employees and 1. The try with the long range must not have sent any, or
  // the count would be higher.
  expect([askedFor('Genarate').length, screen.rowAffected, screen.empGenerated.length]).toEqual([2, 101, 101])
  // The same run again finds its days planned. The list of the first run has to be emptied, and no
  // notice may be left open.
  await screen.genarateWorkSchedule()
  expect([screen.emptyPeriod, screen.empGenerated.length, told()]).toEqual(['From date to date', 0, undefined])
})

it('the editor refuses who has left, and saves a double shift that was switched off without its rest', async () => {
  // The date of resignation is itself a refused day: with Monday as that date, nothing can be
  // planned for her on Monday.
  const { deptId, ids } = await addTeam(admin, [{}, { emp_firstname: 'Mina', emp_dateresigned: monday }])
  const double = { ws_normal_start2: '14:00', ws_normal_end2: '18:00', ws_rest_start2: '15:00', ws_rest_end2: '15:15' }
  await plan(ids[0], monday, double)
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: tuesday, department: deptId })
  // The month stands in the title of 1 April but not in that of 31 March.
  expect(screen.tabs.map(({ title }) => title)).toEqual(['Mo 31', 'Tu 1(Apr)'])
  screen.addEmptotab(screen.employees[1]!)
  // The one row is the stored plan of the first employee; the refused one has not been added.
  expect([told(), screen.tab!.rows.length]).toEqual(['Mina has resigned/ leaving on Mar, 31 2031', 1])
  // Takes the stored double shift off. Its rest and its day type have to go with it, or the day
  // would keep a rest from 15:00 to 15:15 without a shift around it.
  screen.toggleDouble(screen.tab!.rows[0]!)
  // Checks the rows and, when they pass, saves them as well.
  await screen.validation()
  expect(await planOf(ids[0], monday)).toMatchObject({
    ws_normal_start1: '08:05:00',
    ws_rest_start2: null,
    ws_day_type2: null,
  })
})

it('the editor keeps what was typed when another department is looked up, until its user gives it up', async () => {
  const { deptId } = await addTeam(admin, [{}])
  const other = await addTeam(admin, [{}])
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: monday, department: deptId })
  screen.addEmptotab(screen.employees[0]!)
  // Changes the search form alone. The tabs keep the old department and date until a search goes
  // through.
  Object.assign(screen.searches, { dateFrom: tuesday, dateTo: tuesday, department: other.deptId })
  // Declines first and agrees second. The expectation runs before each answer, so in the second
  // round it also proves that "No" left the tab and its row as they were.
  for (const yes of [false, true]) {
    screen.searchForUser()
    expect([told(), screen.tab!.wsDate, screen.tab!.rows.length]).toEqual(['Leave without saving?', monday, 1])
    answer(yes ? 0 : 1)
  }
  // The search goes on after the button is pressed, so its result has to be polled for.
  await expect.poll(() => [screen.tab?.wsDate, screen.employees[0]?.emp_id]).toEqual([tuesday, other.ids[0]])
})

it('the editor names who gets no mail of his plan, and says only then that all have theirs', async () => {
  const { deptId, ids } = await addTeam(admin, [{ emp_email: 'one@plans.example' }, { emp_firstname: 'Pia' }])
  for (const id of ids) await plan(id, monday)
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: monday, department: deptId })
  // With true the plans are also sent by mail after the save.
  await screen.validation(true)
  // Sending to the others succeeds, but the notice must name the one left out. It has its timeout
  // set to false.
  expect([told(), notices.current!.timeout]).toEqual([
    'Work schedule has been sent.\nNo e-mail address is known for: Pia',
    false,
  ])
  // Entered past the open editor, which is not searched again. The next sending therefore has to
  // notice an address that the screen had not loaded.
  await admin.put(`/api/Employee/${ids[1]}`, { emp_email: 'two@plans.example' })
  await screen.validation(true)
  expect(told()).toBe('Work schedule has been sent.')
})

it('the editor plans whom the service takes: on his first day, and once he is back', async () => {
  const rehired = { emp_firstname: 'Mina', emp_dateresigned: monday, emp_daterejoined: wednesday }
  const { deptId, ids } = await addTeam(admin, [{ emp_datejoined: tuesday }, rehired])
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: wednesday, department: deptId })
  // Tries both employees on all three days. The date is selected first because addEmptotab works
  // on the selected tab; a cell is true if a row is there and otherwise holds the refusal.
  const planned = screen.tabs.map(({ wsDate }) => {
    screen.selected = wsDate
    return screen.employees.map((employee) => {
      screen.addEmptotab(employee)
      return screen.tab!.rows.some(({ ws_employee }) => ws_employee === employee.emp_id) || told()
    })
  })
  // Lines are days and columns are employees. The first joins on Tuesday and can be planned from
  // that day on; Mina left on Monday and returns on Wednesday, so she is refused twice.
  expect(planned).toEqual([
    ['Member join when Apr, 1 2031', 'Mina has resigned/ leaving on Mar, 31 2031'],
    [true, 'Mina has resigned/ leaving on Mar, 31 2031'],
    [true, true],
  ])
  const rows = screen.tabs.flatMap((tab) => tab.rows)
  for (const row of rows) Object.assign(row, { ws_normal_start1: '08:00', ws_normal_end1: '12:00' })
  await screen.validation()
  expect(told()).toBe('Save successed.')
  await screen.dayOffGenerate()
  const types = [monday, tuesday].flatMap((date) => ids.map(async (id) => (await planOf(id, date)).ws_day_type1))
  // Monday for both, then Tuesday for both. The generator must not give a day off to someone not
  // employed on that day, so 93 from the shift saved above stands alone.
  expect(await Promise.all(types)).toEqual([undefined, undefined, 93, undefined])
})

it('the editor keeps what is typed while days off are generated, and its date while it saves', async () => {
  const { deptId, ids } = await addTeam(admin, [{}, {}, {}])
  await plan(ids[0], tuesday)
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: tuesday, department: deptId })
  screen.selected = tuesday
  screen.addEmptotab(screen.employees[1]!)
  // One row comes from the store and one was just added. Both get times that are not saved when
  // the days off are generated.
  const [stored, added] = screen.tab!.rows
  Object.assign(stored!, { ws_normal_end1: '13:00' })
  Object.assign(added!, { ws_normal_start1: '22:00', ws_normal_end1: '06:00' })
  await screen.dayOffGenerate()
  // The third employee had no plan on Tuesday and gets a row without times. The rows already there
  // keep what was typed, 13:00 and 06:00.
  expect([told(), screen.tab!.rows.map((row) => row.ws_normal_end1)]).toEqual([
    'Day off generate success.',
    ['13:00', '06:00', null],
  ])
  await screen.validation()
  // The save must leave the user on Tuesday and not send him back to the first tab.
  expect([told(), screen.selected, screen.tab!.rows.length]).toEqual(['Save successed.', tuesday, 3])
  expect(await planOf(ids[1], tuesday)).toMatchObject({ ws_normal_end1: '06:00:00' })
})

it('the editor saves only what was touched, so that two planners do not undo each other', async () => {
  const { deptId, ids } = await addTeam(admin, [{}, {}, {}])
  for (const id of ids) await plan(id, monday)
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: monday, department: deptId })
  // Stored after the editor has loaded, so its first row still shows the end at 12:00.
  await admin.put(`/api/WorkSchedule/${ids[0]}/${monday}`, { ws_normal_end1: '15:00' })
  // The first row is left out on purpose: it is the one that nobody touches here.
  const [, changed, switched] = screen.tab!.rows
  changed!.ws_normal_end1 = '13:00'
  // Switches the day to 254 and back to 93, so that in the end it equals what was loaded. The
  // switch takes effect some time after the answer, and the next one must wait for it.
  for (const dayType of [254, 93]) {
    screen.switchWorkDay(switched!)
    answer(0)
    await expect.poll(() => switched!.ws_day_type1).toBe(dayType)
  }
  await screen.validation()
  const plans = await Promise.all(ids.map((id) => planOf(id, monday)))
  // The untouched row is not sent, or its old 12:00 would have undone the colleague's 15:00.
  expect(plans.map(({ ws_day_type1, ws_normal_end1 }) => [ws_day_type1, ws_normal_end1])).toEqual([
    [93, '15:00:00'],
    [93, '13:00:00'],
    [93, '12:00:00'],
  ])
})

it('the editor names and marks the days that others planned meanwhile, and keeps all that is typed', async () => {
  const { deptId, ids } = await addTeam(admin, [{ emp_lastname: 'Zainal' }, {}, {}])
  await plan(ids[2], tuesday)
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: tuesday, department: deptId })
  // Adds the first two employees on Monday, the tab that is selected after the search.
  for (const employee of screen.employees.slice(0, 2)) screen.addEmptotab(employee)
  const typed = screen.tab!.rows
  for (const row of typed) Object.assign(row, { ws_normal_start1: '22:00', ws_normal_end1: '06:00' })
  screen.tabs[1]!.rows[0]!.ws_normal_end1 = '13:00'
  // Zainal's free Monday is planned by someone else after his row was added in the editor.
  await plan(ids[0], monday, { ws_normal_end1: '15:00' })
  // Puts Monday out of sight, so that the save has to bring the user back to the day it complains
  // about.
  screen.selected = tuesday
  await screen.validation()
  const isTaken = 'Employee already have Work Schedule on this day'
  expect([told(), screen.selected]).toEqual([`Member Zainal 31/03/2031: ${isTaken}`, monday])
  // The mark is set on the refused row and not on its neighbour, and both keep the typed 06:00.
  expect(typed.map((row) => [row.refusal, row.ws_normal_end1])).toEqual([
    [isTaken, '06:00'],
    ['', '06:00'],
  ])

  // Once the refused row is removed, the colleague's plan with its 15:00 appears in its stead,
  // after the row that stays.
  screen.removeTag(typed[0]!, screen.tab!)
  await expect.poll(() => screen.tab!.rows.map((row) => row.ws_normal_end1)).toEqual(['06:00', '15:00'])
  await screen.validation()
  expect(told()).toBe('Save successed.')
  // The colleague's day is left alone, while the other typed row and the change on Tuesday are
  // both stored.
  const ends = [planOf(ids[0], monday), planOf(ids[1], monday), planOf(ids[2], tuesday)]
  expect((await Promise.all(ends)).map((day) => day.ws_normal_end1)).toEqual(['15:00:00', '06:00:00', '13:00:00'])
})

it('the editor replaces a day that a colleague has changed or removed only knowingly, and stores no other until then', async () => {
  const { deptId, ids } = await addTeam(admin, [{ emp_lastname: 'Zainal' }, {}, {}])
  for (const id of ids) await plan(id, monday)
  const screen = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await screen.search({ dateFrom: monday, dateTo: monday, department: deptId })
  const { rows } = screen.tab!
  for (const row of rows) row.ws_normal_end1 = '16:00'
  // Two kinds of conflict with the typed rows: the first day has other times now, the second is
  // gone. The third is as it was loaded.
  await admin.put(`/api/WorkSchedule/${ids[0]}/${monday}`, { ws_normal_end1: '14:00' })
  await admin.delete(`/api/WorkSchedule/${ids[1]}/${monday}`)
  await screen.validation()
  const isChanged = 'Someone else has changed this day in the meantime. Save again to replace it.'
  expect(told()).toBe(`Member Zainal 31/03/2031, Member 31/03/2031: ${isChanged}`)
  // Typed values stay, while `seen` moves to what the store holds now: 14:00 for the changed day
  // and nothing for the removed one. The next save is measured against that.
  expect(rows.map((row) => [row.refusal, row.ws_normal_end1, row.seen.ws_normal_end1])).toEqual([
    [isChanged, '16:00', '14:00:00'],
    [isChanged, '16:00', undefined],
    ['', '16:00', '12:00:00'],
  ])
  const ends = async () => (await Promise.all(ids.map((id) => planOf(id, monday)))).map((day) => day.ws_normal_end1)
  // The third day had no conflict and still has its 12:00: one refused row holds back the whole
  // save.
  expect(await ends()).toEqual(['14:00:00', undefined, '12:00:00'])
  await screen.validation()
  // The second save replaces the changed day, creates the removed one again and stores the one
  // that was held back.
  expect([told(), await ends()]).toEqual(['Save successed.', ['16:00:00', '16:00:00', '16:00:00']])
})

it('every screen says so when a work day that it saved stays leave', async () => {
  const { deptId, branch, ids } = await addTeam(admin, [{}])
  await plan(ids[0], monday)
  const [{ approval_no }] = (await admin.post('/api/Approval/', { approval_code: 'AL' })).body.data.rows
  // Without a budget the service turns the leave down, as the test of entering a leave shows.
  await admin.put('/api/ApprovalBudget/', { budget_emp_no: ids[0], budget_approval_no: approval_no, budget_number: 5 })
  // Covers Monday and Tuesday, so the editor can meet the same leave on a second day below.
  const leave = { aprdt_objective: approval_no, aprdt_start_date: monday, aprdt_end_date: tuesday }
  const week = await open(FlexibleWorkScheduleCalendarCtrl, `${screens}/FlexibleWorkScheduleCalendar`)
  Object.assign(week.fields, { weeks: [monday, '2031-04-06'], branch })
  await week.search()
  const openDay = () => week.openScheduleForm(week.calendar!.department[0]!.employees[0]!, week.calendar!.days[0]!)
  openDay()
  week.form!.toggleDayType(false)
  Object.assign(week.form!.dataSet, leave, { aprdt_description: 'Away' })
  await week.save()
  expect(told()).toBe('Saved')

  openDay()
  // Turns the day back into a work day although the leave was entered. The save goes through, but
  // the notice must not be a plain "Saved".
  week.form!.toggleDayType(true)
  await week.save()
  expect(told()).toBe(staysLeave)

  const month = await open(WorkScheduleCalendarAdminCtrl, '/SetupUtilities/UserSetup/WorkScheduleCalendar')
  await month.show(monday, 'week')
  month.choice.deptId = deptId
  await month.chooseDepartment()
  month.editSchedule(month.events.get(monday)![0]!)
  const modal = await open(EmployeeWorkScheduleModalCtrl, '', month)
  modal.values.dayType = 93
  await modal.updateEmployeeWorkSchedule()
  expect(told()).toBe(staysLeave)

  const editor = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await editor.search({ dateFrom: tuesday, dateTo: tuesday, department: deptId })
  editor.addEmptotab(editor.employees[0]!)
  Object.assign(editor.tab!.rows[0]!, { ws_normal_start1: '08:00', ws_normal_end1: '12:00' })
  await editor.validation()
  // This screen saves many rows at once, so it puts the employee and the date before the message.
  expect(told()).toBe(`Member 01/04/2031: ${staysLeave}`)

  const context = { path: `${screens}/WorkSchedule`, params: { ws_employee: `${ids[0]}`, ws_date: monday } }
  // Built by hand, as this screen needs params and keys, which the helper leaves empty.
  const entry = new WorkScheduleEntryCtrl({ ...context, keys: ['ws_employee', 'ws_date'] })
  await entry.open()
  entry.record.ws_day_type1 = 93
  await entry.update(entry.record)
  expect(told()).toBe(staysLeave)
})

it('every screen says how many approved days keep their hours, in one line', async () => {
  const days = ['2025-03-10', '2025-03-11'] as const
  const overtime = { ws_normal_start1: '09:00', ws_normal_end1: '16:00', ws_ot_start1: '16:00', ws_ot_end1: '18:00' }
  const { code, deptId, branch, ids } = await addTeam(admin, [{}, {}, {}])
  await plan(ids[2], days[0], overtime)
  // Three employees, two days and two clock times give twelve entries. The offset +08:00 fixes the
  // moment whatever the time zone of the machine that runs the test.
  const clocktimes = ids.flatMap((_, place) =>
    days.flatMap((date) =>
      ['09:00', '18:00'].map((time) => ({
        data: { emp_code: `${code}-${place + 1}`, datetime: new Date(`${date}T${time}+08:00`).toISOString() },
      })),
    ),
  )
  await admin.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  const hr = await real.test.signIn('hr')
  const board = await hr.put('/api/TimeAttendance/GetTimeAttendance', { afterDate: '2025-03-09' })
  // The board may list other employees too, so it is narrowed to this team.
  const waiting = (board.body.data as Row[]).filter(({ emp_id }) => ids.includes(emp_id as number))
  const sheets = waiting.flatMap(({ TimeSheets }) => TimeSheets as Row[])
  // One sheet for each of the three employees on each of the two days. All of them are approved
  // below, and the counts that follow depend on it.
  expect(sheets).toHaveLength(6)
  for (const { time_id } of sheets)
    await hr.put('/api/TimeAttendance/ApprovalTimeAttendance', { type: 'approve', data: { time_id } })
  // The dot after the count keeps 1 from matching 12, and the rest of the pattern allows no line
  // break, so the notice has to stay on one line.
  const keep = (count: number) =>
    expect.stringMatching(
      new RegExp(`^Time sheets that keep the hours with which they were approved: ${count}\\.[^\n]*$`),
    )

  const month = await open(WorkScheduleCalendarAdminCtrl, '/SetupUtilities/UserSetup/WorkScheduleCalendar')
  month.choice.deptId = deptId
  await month.chooseDepartment()
  const modal = await open(EmployeeCreateWorkScheduleModalCtrl, '', month)
  modal.disableDoubleShift()
  modal.disableOT1()
  modal.disableOT2()
  // Gives the double shift the same times by renaming the fields, for example ws_ot_start1 to
  // ws_ot_start2. They do not clash because it goes to the second date.
  const second = Object.entries(overtime).map(([field, time]) => [field.replace('1', '2'), time])
  const [regularShiftDate, doubleShiftDate] = days
  const chosen = { subEmpId: ids[0], regularShiftDate, doubleShiftDate }
  Object.assign(modal.values, overtime, Object.fromEntries(second), chosen)
  await modal.createEmployeeWorkSchedule()
  // Both dates have an approved sheet of the first employee, hence 2.
  expect(told()).toEqual(keep(2))

  // The week is copied to the one after it, so this shift of 3 March lands on 10 March, where the
  // second employee has an approved sheet.
  await plan(ids[1], '2025-03-03', overtime)
  const week = await open(FlexibleWorkScheduleCalendarCtrl, `${screens}/FlexibleWorkScheduleCalendar`)
  Object.assign(week.fields, { weeks: ['2025-03-03', '2025-03-09'], branch })
  await week.search()
  await week.copyWeekSelection()
  expect(told()).toEqual(keep(1))

  // The next expected notice reads the same as this one. Left open, it would let the poll below
  // succeed before the day is removed.
  notyHelper.close()
  const editor = await open(FlexibleWorkScheduleCtrl, `${screens}/FlexibleWorkSchedule`)
  await editor.search({ dateFrom: days[0], dateTo: days[0], department: deptId })
  // Removing a stored day asks first and then deletes it; the approved sheet of the third employee
  // for that day is the one counted.
  editor.removeTag(editor.tab!.rows.find(({ ws_employee }) => ws_employee === ids[2])!, editor.tab!)
  answer(0)
  await expect.poll(told).toEqual(keep(1))
})

describe('a week calendar', () => {
  async function openOn(branch: number, weeks: [string, string] = [monday, '2031-04-06']) {
    const screen = await open(FlexibleWorkScheduleCalendarCtrl, `${screens}/FlexibleWorkScheduleCalendar`)
    // The pair holds the first and last day of the week and has to be set before the search, which
    // builds the calendar from it.
    Object.assign(screen.fields, { weeks, branch })
    await screen.search()
    return { screen, employee: screen.calendar!.department[0]!.employees[0]!, days: screen.calendar!.days }
  }

  it('saves into the week on show, the schedule and not a leave chosen before', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    const { screen, employee, days } = await openOn(branch)
    // Changed without a new search. The save must go by the calendar on show, or the shift would
    // land in May.
    screen.fields.weeks = ['2031-05-05', '2031-05-11']
    screen.openScheduleForm(employee, days[1]!)
    const form = screen.form!
    form.toggleDayType(false)
    // Leaves a chosen kind of leave behind in the form, which must not be saved once the day is a
    // work day again.
    form.dataSet.aprdt_objective = 1
    form.toggleDayType(true)
    // Fills the double shift with its times, rest and pattern, so that the step after it has all
    // of them to move up.
    fillShift(
      form.dataSet,
      1,
      screen.timePatterns.find(({ wpt_code }) => wpt_code === 'NIGHT'),
    )
    form.doubleShiftMoveUp()
    await screen.save()
    // Strips what stands before the times in a label, so that the two shifts can be compared by
    // their hours alone.
    expect(employee.shift.flatMap(shiftLabels).map(({ text }) => text.replace(/^.*: /, ''))).toEqual([
      '8.05 a.m. - 12 p.m.',
      '10 p.m. - 6 a.m.',
    ])
    // The rest and the pattern have moved up with the shift and now stand in the fields of the
    // regular one.
    expect(employee.shift[1]).toMatchObject({ ws_rest_end: '02:30:00', ws_timepattern_regular: expect.any(Number) })
    expect(screen.form).toBeUndefined()
  })

  it('sends only what was touched, and replaces what a colleague stored meanwhile only knowingly', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    const rest = { ws_rest_start: '10:00', ws_rest_end: '10:15' }
    await plan(ids[0], monday, rest)
    const { screen, employee, days } = await openOn(branch)
    const night = { ws_normal_start2: '22:00:00', ws_normal_end2: '06:00:00' }
    // The calendar has been loaded before this, so the form opens without knowing the night shift.
    await admin.put(`/api/WorkSchedule/${ids[0]}/${monday}`, night)
    screen.openScheduleForm(employee, days[0]!)
    screen.form!.dataSet.ws_normal_end1 = '13:00'
    await screen.save()
    // The two changes concern different shifts, so both survive without a question: the night
    // stays and the first shift ends at 13:00.
    expect(await planOf(ids[0], monday)).toMatchObject({ ...night, ws_normal_end1: '13:00:00' })
    expect(employee.shift[0]).toMatchObject(night)

    // The view is old again, and this time both have changed the same shift, or planned the same free day.
    const meanwhile = [
      () => admin.put(`/api/WorkSchedule/${ids[0]}/${monday}`, { ws_normal_end1: '14:00' }),
      () => plan(ids[0], tuesday, { ws_normal_end1: '14:00' }),
    ]
    // Monday is a planned day with a newer end, Tuesday a free day that has been planned. Both
    // must lead to the same refusal.
    for (const [place, change] of meanwhile.entries()) {
      await change()
      const day = days[place]!
      screen.openScheduleForm(employee, day)
      const { dataSet } = screen.form!
      Object.assign(dataSet, { ws_normal_start1: '09:00', ws_normal_end1: '16:00' })
      await screen.save()
      expect([told(), dataSet.ws_normal_end1]).toEqual([
        'Someone else has changed this day in the meantime. Save again to replace it.',
        '16:00',
      ])
      // The refusal renews the form's view of the store to 14:00 and leaves the typed 16:00 alone.
      // That is why the second save is accepted.
      expect(screen.form!.stored!.ws_normal_end1).toBe('14:00:00')
      expect((await planOf(ids[0], day.date)).ws_normal_end1).toBe('14:00:00')
      await screen.save()
      expect([told(), (await planOf(ids[0], day.date)).ws_normal_end1]).toEqual(['Saved', '16:00:00'])
    }
  })

  it('asks before anything takes the place of a day that is half entered', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    const { screen, employee, days } = await openOn(branch)
    screen.openScheduleForm(employee, days[0]!)
    // Only looked at, it gives way at once.
    screen.openScheduleForm(employee, days[1]!)
    const form = screen.form!
    // A start without an end is incomplete, so the save below is refused, and the form stays open
    // with its mark set.
    form.dataSet.ws_normal_start1 = '08:15'
    await screen.save()
    const others = [
      () => screen.openScheduleForm(employee, days[2]!),
      () => screen.closeForm(),
      () => screen.search(),
      () => screen.copyWeekSelection(),
    ]
    for (const take of others) {
      // All four questions have the same text, so the one before must be gone for the next to
      // count.
      notyHelper.close()
      take()
      expect([told(), screen.form, screen.hasChanges]).toEqual(['Leave without saving?', form, true])
      answer(1)
    }
    // Without the typed time the form equals what was loaded. The mark is still set, but a mark is
    // not an entry and does not count as a change.
    form.dataSet.ws_normal_start1 = null
    expect([screen.hasChanges, form.dataSet.reghasError]).toEqual([false, true])
    // Switching to a day off is a change in itself, so opening another day asks again, and this
    // time the answer lets it go.
    form.toggleDayType(false)
    screen.openScheduleForm(employee, days[2]!)
    answer(0)
    expect([screen.form!.day, screen.hasChanges]).toEqual([days[2], false])
  })

  it('names the kinds of leave that only older plans have', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday, { ws_day_type1: 96 })
    const { screen, employee, days } = await openOn(branch)
    expect(employee.shift.flatMap(shiftLabels)).toEqual([{ text: 'Medical Leave', tone: 'warning' }])
    screen.openScheduleForm(employee, days[0]!)
    expect(screen.form!.dayOffTitle).toBe('Medical Leave')
  })

  it('enters a leave, which then opens with its name and can not be saved', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    const [leave] = (await admin.post('/api/Approval/', { approval_code: 'AL' })).body.data.rows
    const { screen, employee, days } = await openOn(branch)
    screen.openScheduleForm(employee, days[0]!)
    screen.form!.toggleDayType(false)
    const entered = { aprdt_objective: leave.approval_no, aprdt_end_date: monday, aprdt_description: 'Wedding' }
    // Each round first restores the good values and then spoils one field: an unreadable end, an
    // end one day before the start, or no description. The named field must be the spoiled one,
    // and no request may have gone out.
    for (const wrong of [{ aprdt_end_date: '5/3' }, { aprdt_end_date: '2031-03-30' }, { aprdt_description: '' }]) {
      Object.assign(screen.form!.dataSet, entered, wrong)
      await screen.save()
      expect([failed.get()?.field, askedFor('Approver/Create')]).toEqual([...Object.keys(wrong), []])
    }
    Object.assign(screen.form!.dataSet, entered)
    await screen.save()
    // The entries are valid now, but there is no budget for this leave. The form stays open, so
    // that it can be saved again without typing.
    expect([notices.current?.type, screen.form]).toEqual(['warning', expect.anything()])
    const budget = { budget_emp_no: ids[0], budget_approval_no: leave.approval_no, budget_number: 5, budget_balance: 5 }
    await admin.put('/api/ApprovalBudget/', budget)
    await screen.save()
    expect(told()).toBe('Saved')
    screen.openScheduleForm(employee, days[0]!)
    expect(screen.form).toMatchObject({ dayOffTitle: 'Annual Leave', canSave: false })
  })

  it('offers half a day only where that is switched on, and keeps it only for a leave of one day', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    const [{ approval_no }] = (await admin.post('/api/Approval/', { approval_code: 'AL' })).body.data.rows
    const budget = { budget_emp_no: ids[0], budget_approval_no: approval_no, budget_number: 5 }
    const { budget_no } = (await admin.put('/api/ApprovalBudget/', budget)).body
    const { screen, employee, days } = await openOn(branch)
    screen.openScheduleForm(employee, days[0]!)
    const form = screen.form!
    form.toggleDayType(false)
    Object.assign(form.dataSet, { aprdt_objective: approval_no, aprdt_description: 'Dentist' })
    const isOffered = [false, true].map((displayFeatures) =>
      Object.assign(form, { displayFeatures }).leaveColumns.some(({ id }) => id === 'aprdt_time_options'),
    )
    // Tuesday as the end makes two days and clears the half day; Monday makes one day and keeps
    // it. Monday comes last so that the form is ready for the save below.
    const kept = [tuesday, monday].map((aprdt_end_date) => {
      Object.assign(form.dataSet, { aprdt_end_date, aprdt_time_options: 2 })
      form.changeLeave()
      return form.dataSet.aprdt_time_options
    })
    expect({ isOffered, kept }).toEqual({ isOffered: [false, true], kept: [null, 2] })
    await screen.save()
    // Half a day is taken from the budget of 5, which leaves 4.5.
    expect((await admin.get(`/api/ApprovalBudget/${budget_no}`)).body.budget_balance).toBe(4.5)
  })

  it('takes the mark off a rest when its shift is moved around it', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    const { screen, employee, days } = await openOn(branch)
    screen.openScheduleForm(employee, days[0]!)
    const { dataSet } = screen.form!
    // A rest from 13:00 to 14:00 lies outside the shift, which ends at 12:00, so the save marks
    // it.
    Object.assign(dataSet, { ws_rest_start: '13:00', ws_rest_end: '14:00' })
    await screen.save()
    expect(dataSet.regReshasError).toBe(true)
    dataSet.ws_normal_end1 = '17:00'
    // The rest itself is not touched. With the shift now ending at 17:00 it lies inside, and a
    // change to shift 0 has to check its rest again.
    screen.form!.changeTime(0)
    expect(dataSet.regReshasError).toBe(false)
  })

  it('asks before it replaces, stays on "Cancel", and copies no holiday', async () => {
    const { branch, ids } = await addTeam(admin, [{}])
    await plan(ids[0], monday)
    await plan(ids[0], tuesday, { ws_day_type1: 98 })
    // Monday is copied onto this day, so the first copy has something to replace and asks.
    await plan(ids[0], '2031-04-07', { ws_day_type1: 254 })
    // Its source, Tuesday, is a holiday and is not copied, so the copy into this week replaces
    // nothing and runs without a question.
    await plan(ids[0], '2031-04-22', { ws_day_type1: 254 })
    const { screen } = await openOn(branch)
    await screen.copyWeekSelection()
    answer(1)
    // After "Cancel" both the search field and the calendar still show the old week.
    expect([screen.fields.weeks[0], screen.calendar!.days[0]!.date]).toEqual([monday, monday])
    await screen.copyWeekSelection(['2031-04-21', '2031-04-27'])
    // The service reads 250,000 values at once: a week of a thousand employees.
    const { data } = JSON.parse(String(askedFor('Calendar/Copy')[0]!.body)) as { data: Row[] }
    // A thousand employees with seven days make 7,000 rows, and 250,000 values divided by 7,000
    // leave about 35 for each.
    expect(Object.keys(data[0]!).length).toBeLessThan(35)
    expect(screen.calendar!.department[0]!.employees[0]!.shift).toMatchObject([
      { ws_date: '2031-04-21', ws_day_type1: 93 },
      { ws_date: '2031-04-22', ws_day_type1: 254 },
    ])
    expect((await planOf(ids[0], '2031-04-07')).ws_day_type1).toBe(254)
  })

  it('copies the shift beneath a leave, and names who has no plan where the week had a holiday', async () => {
    const { branch, ids } = await addTeam(admin, [
      { emp_lastname: 'Aziz' },
      { emp_lastname: 'Lim' },
      { emp_lastname: 'Tan', emp_dateresigned: '2031-04-08' },
    ])
    // The day counts as leave, but the shift planned for it is still stored beneath.
    const leave = { ws_day_type1: 258, ws_normal_start1: '22:00', ws_normal_end1: '06:00' }
    for (const id of ids) {
      await plan(id, monday, leave)
      await plan(id, tuesday, { ws_day_type1: 98 })
    }
    await plan(ids[0], '2031-04-08')
    const { screen } = await openOn(branch)
    await screen.copyWeekSelection()
    // Aziz already has a plan for 8 April and Tan resigns on that day, so Lim alone is named.
    expect(told()).toBe('Still without a plan: 08/04/2031: Member Lim')
    const shifts = screen.calendar!.department[0]!.employees.map(({ shift }) =>
      shift.map((day) => [day.ws_date, day.ws_day_type1, day.ws_normal_start1]),
    )
    // The copy takes the hours of the night but not the leave: the day arrives as 93 instead of
    // 258.
    const night = ['2031-04-07', 93, '22:00:00']
    expect(shifts).toEqual([[night, ['2031-04-08', 93, '08:05:00']], [night], [night]])
  })

  it('offers and copies for a manager who holds no other screen only his branches', async () => {
    // The second employee shares the department but belongs to branch 1, so a list or copy that
    // went by department alone would include him.
    const { branch, deptId, ids } = await addTeam(admin, [{}, { emp_branchid: 1 }])
    const [self] = (await admin.post('/api/Employee/', { emp_code: 'E022' })).body.data.rows
    // Gives the signed-in manager the new branch, which is the one the lists below may offer him.
    await admin.put('/api/EmployeeBranchMap/', { cb_no: branch, emp_id: self.emp_id })
    await plan(ids[0], monday)
    const path = `${screens}/FlexibleWorkScheduleCalendarByBranch`
    await letStaffHold(real.test, path)
    await real.signIn('staff')
    const screen = await open(FlexibleWorkScheduleCalendarByBranchCtrl, path)
    Object.assign(screen.fields, { weeks: [monday, '2031-04-06'], depart: [deptId] })
    // Leaves out the first column, the week, and reads the other lists as the form does, with
    // their own conditions and under the manager's session.
    const offered = screen.columns.slice(1).map(async ({ options: { model, optId, where, join } }) => {
      const { data } = await entityResource(model as string, []).getSelectOptions({ where, join })
      return data.map((row) => row[optId as string])
    })
    expect(await Promise.all(offered)).toEqual([[branch], [deptId], [ids[0]]])
    await screen.search()
    await screen.copyWeekSelection()
    // The colleague from branch 1 is missing from the copied week as well.
    expect(screen.calendar!.department[0]!.employees).toMatchObject([
      { empId: ids[0], shift: [{ ws_date: '2031-04-07' }] },
    ])
  })
})
