/*
 * Drives the screens that plan work schedules: generation and month calendar, week calendar, day
 * editor, and spreadsheet import with its listing. Each test makes its own team through the shared
 * admin client, then signs in as a planner and works in the page. What the page claims is checked
 * against the plan stored in the service, read back by employee and date. The steps within a test
 * build on each other, since later ones count on the plans that earlier ones saved, moved or
 * refused.
 */
import { readFile } from 'node:fs/promises'
import { read, utils, write } from '@e965/xlsx'
import type { Locator, Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { addDays, firstOfMonth, mondayBefore, todayIn } from '../../../common/rules/businessDays.ts'
import { addTeam } from '../../../service/testing/addTeam.ts'
import { callAs } from '../../callAs.ts'
import { choose } from '../../choose.ts'
import { findBarriers } from '../../findBarriers.ts'
import { open, signIn, useBrowser } from '../../openBrowser.ts'

useBrowser()

let admin: Awaited<ReturnType<typeof callAs>>
beforeAll(async () => {
  admin = await callAs('admin')
})

/**
 * Taken in the zone whose +08:00 offset the page's clock is set with below, so that test and page
 * agree on the month.
 */
const today = todayIn('Asia/Kuala_Lumpur')
const screens = '/HumanResource/Transaction'
/**
 * Reads the stored plan past the page. It uses the client that beforeAll signs in, so it can be
 * called inside tests but not while the file loads.
 */
const planOf = async (id: number | undefined, date: string) => (await admin.get(`/api/WorkSchedule/${id}/${date}`)).body
const press = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true }).click()

/** Waits for a notice and takes it away. */
async function told(page: Page, text: string) {
  await page.getByText(text, { exact: true }).waitFor()
  // Shift types nothing into a field. A notice left standing would satisfy the next wait for the
  // same text, as with the two "Record saved." below.
  await page.keyboard.press('Shift')
}

/**
 * Expects two-digit hours: "07:30" is cut into "07" for the hour list and "30" for the minute
 * list.
 */
async function pickTime(within: Locator, name: string, time: string) {
  await within.getByLabel(`${name} Hour`, { exact: true }).selectOption(time.slice(0, 2))
  await within.getByLabel(`${name} Minute`, { exact: true }).selectOption(time.slice(3))
}

test('a planner generates two months, gives a missing pattern on the spot, then edits, moves and creates a day', async () => {
  // Without a scheme they would work on holidays, and a notice would say so.
  const { body } = await admin.put('/api/HolidayScheme/', { schem_code: 'NONE', schem_name: 'No holidays' })
  const { code, ids } = await addTeam(admin, [
    { emp_firstname: 'Ann', emp_lastname: '<b>Lee</b>', week: 'OFFICE', emp_holiday_scheme: body.schem_id },
    { emp_firstname: 'Ben', emp_holiday_scheme: body.schem_id },
  ])
  const { page, faults } = await signIn('hr')
  // The month must not turn between the generation and the calendar.
  await page.clock.setSystemTime(`${today}T00:00:00+08:00`)
  await open(page, `${screens}/WorkScheduleGenerate`)
  await press(page, 'GENERATE')
  await told(page, 'Period cannot be blank!')
  // The refusal must also put the focus into the field that is missing.
  await page.getByLabel('Period').and(page.locator(':focus')).waitFor()
  await choose(page, 'Period', 'This Month And Next Month')
  await choose(page, 'Department', code)
  await page.getByRole('checkbox', { name: 'Ben' }).waitFor()
  await press(page, 'GENERATE')
  // Locators are looked up anew at each use. Ann is found here first; Ben, generated later on his
  // own, is found under the same name, because that run again covers one employee.
  const generated = page.getByRole('region', { name: 'Successful generated Work Schedule for 1 employees' })
  const failed = page.getByRole('region', { name: 'Failed to generate' })
  // The tags in the last name must appear as plain characters. Were they taken as markup, this
  // text would not be found.
  await generated.getByText('Ann <b>Lee</b>').waitFor()
  expect(await findBarriers(page)).toEqual([])
  // Ben was added without a weekly pattern, so he is the one who fails and can be edited here.
  await failed.getByRole('button', { name: 'Edit' }).click()
  const slide = page.getByRole('dialog').first()
  await choose(slide, 'Weekly Pattern', 'NIGHT')
  await press(slide, 'Save')
  await generated.getByText('Ben').waitFor()
  await failed.waitFor({ state: 'detached' })

  // The 15th of next month, then back to a Monday: from 10 May 2025 that is 15 June and so 9 June.
  // It and the day after lie well inside the generated months.
  const monday = mondayBefore(addDays(firstOfMonth(today, 1), 14))
  // Two months are generated, this one and the next, so the first day of the third month ahead
  // holds no plan yet.
  const free = firstOfMonth(today, 3)
  await open(page, `${screens}/WorkScheduleCalendar`)
  await choose(page, 'Department', code)
  await press(page, 'Next')
  await page.locator(`[data-day="${monday}"]`, { hasText: '2 schedules' }).click()
  const ann = page.getByRole('listitem').filter({ hasText: '(09:00-18:00)' })
  await page.getByText('(22:00-06:00)').waitFor()
  expect(await findBarriers(page)).toEqual([])
  await press(ann, 'Edit')
  const regular = slide.getByRole('group', { name: 'Regular Shift' })
  await regular.getByLabel('Start Time').fill('08:05')
  // Tuesday already has a plan of Ann's, so this move must be refused; the free day below is then
  // accepted from the same open form.
  await regular.getByLabel('Date', { exact: true }).fill(addDays(monday, 1))
  expect(await findBarriers(page)).toEqual([])
  await press(slide, 'Save')
  await told(page, 'Employee already have Work Schedule on this day')
  await regular.getByLabel('Date', { exact: true }).fill(free)
  await press(slide, 'Save')
  await told(page, 'Record saved.')
  // The move must take the plan away from its old day, not copy it: of the two schedules only
  // Ben's stays.
  await page.locator(`[data-day="${monday}"]`, { hasText: '1 schedules' }).waitFor()
  expect(await planOf(ids[0], free)).toMatchObject({ ws_normal_start1: '08:05:00', ws_rest_start: '13:00:00' })

  // Ann's Monday is empty since the move, which is why a new plan can be created there without the
  // refusal seen above.
  await press(page, 'NEW WORK SCHEDULE')
  await choose(slide, 'Employee', 'Ann')
  await choose(slide, 'Day Type', 'Day Off')
  await slide.getByLabel('Date', { exact: true }).fill(monday)
  await press(slide, 'Save')
  await told(page, 'Record saved.')
  await page.getByRole('button', { name: 'Day off' }).click()
  await page
    .getByRole('button', { name: /Ben 22:00-06:00/ })
    .nth(1)
    .click()
  // Tuesday shows the end of Monday's night above its own.
  await expect.poll(() => page.getByText('22:00-06:00').allInnerTexts()).toEqual(['Mon 22:00-06:00', '22:00-06:00'])
  expect(faults).toEqual([])
})

test.each(['desktop', 'phone'] as const)(
  'on a %s a planner plans a night into a week and copies it over what the next week holds',
  async (window) => {
    const { code, ids } = await addTeam(admin, [{ emp_firstname: 'Nok' }, { emp_firstname: 'Omar' }])
    const { page, faults } = await signIn('hr', window)
    await open(page, `${screens}/FlexibleWorkScheduleCalendar`)
    await choose(page, 'Branch', code)
    await press(page, 'SEARCH')
    await press(page, 'Hide Search')
    const nok = page.getByRole('row', { name: 'Nok' }).first()
    const monday = (await nok.getByRole('button').first().getAttribute('data-day'))!
    // Day 8 after this Monday is the Tuesday of next week: from 2 June it is 10 June. The plan put
    // there collides with the copied Tuesday and brings up the question about replacing.
    await admin.put('/api/WorkSchedule/', { ws_employee: ids[0], ws_date: addDays(monday, 8), ws_day_type1: 254 })
    // Opens Tuesday by keyboard alone: focus on Monday, one step right, Enter.
    await nok.getByRole('button').first().focus()
    await page.keyboard.press('ArrowRight')
    await page.keyboard.press('Enter')
    const form = page.getByRole('form', { name: 'Nok, Tue' })
    await choose(form, 'Time Pattern', 'NIGHT')
    await form.getByLabel('OT In', { exact: true }).check()
    // The night shift lasts until 06:00, so overtime from 05:00 overlaps its last hour and is
    // refused. From 06:00 it begins just where the shift ends, and is accepted.
    await pickTime(form, 'OT In, from time', '05:00')
    await pickTime(form, 'OT In, to time', '07:30')
    await press(form, 'SAVE')
    await form.getByText('Invalid data.').waitFor()
    await pickTime(form, 'OT In, from time', '06:00')
    expect(await findBarriers(page)).toEqual([])
    await press(form, 'SAVE')
    await nok.getByText('Regular: 10 p.m. - 6 a.m.').waitFor()
    await form.waitFor({ state: 'detached' })

    await press(page, 'Copy Week')
    await press(page, 'APPLY')
    await page.getByText('Duplicate data, Do you want to replace?').waitFor()
    await press(page, 'OK')
    await page
      .locator(`[data-day="${addDays(monday, 8)}"]`)
      .getByText('OT: 6 a.m. - 7.30 a.m.')
      .waitFor()
    // The copy has replaced the plan made above and brought the night's rest along, but it stores
    // no reference to a regular time pattern.
    expect(await planOf(ids[0], addDays(monday, 8))).toMatchObject({
      ws_day_type1: 93,
      ws_rest_start: '02:00:00',
      ws_timepattern_regular: null,
    })

    await nok.getByRole('button').first().click()
    await press(page, 'Print or export')
    // The wait is set up before the click, since a download that starts sooner would be missed.
    const [download] = await Promise.all([page.waitForEvent('download'), page.getByText('SPREADSHEET').click()])
    const [sheet] = Object.values(read(await readFile(await download.path())).Sheets)
    // With header 1 each row comes as an array of cells, the first one carrying the caption of the
    // calendar.
    const [days, ...rows] = utils.sheet_to_json<string[]>(sheet!, { header: 1 })
    expect(days![0]).toBe(await page.getByRole('caption').innerText())
    // Dropping the empty cells leaves a name and the planned days: one for Nok, none for Omar.
    expect(rows.map((row) => row.filter(Boolean))).toEqual([
      [`Team ${code}`],
      ['Nok', 'Regular: 10 p.m. - 6 a.m. OT: 6 a.m. - 7.30 a.m.'],
      ['Omar'],
    ])
    // The page must not scroll sideways, which matters most in the phone window.
    expect(await page.evaluate(() => document.documentElement.scrollWidth <= innerWidth)).toBe(true)
    expect(faults).toEqual([])
  },
)

test('a planner plans a day of a department in the editor, gives the others a day off and switches one', async () => {
  const { code, ids } = await addTeam(admin, [{ emp_firstname: 'Pia' }, { emp_firstname: 'Raj' }])
  const { page, faults } = await signIn('hr')
  await open(page, `${screens}/FlexibleWorkSchedule`)
  // Dates are entered day first: this is 2 March, read back below as 2031-03-02.
  await page.getByLabel('Date to').fill('02/03/2031')
  await page.getByLabel('Date from').fill('02/03/2031')
  await choose(page, 'Department', code)
  await press(page, 'SEARCH')
  await press(page, 'Add: Pia')
  await press(page, 'SAVE')
  // Adding Pia gives her a day without a shift, and saving that must be refused with her name in
  // the message.
  await page.getByText(/Pia \]: Regular shift cannot be blank/).waitFor()
  await page.keyboard.press('Shift')
  const pia = page.getByRole('region', { name: 'Pia' })
  await choose(pia, 'Time Pattern', 'SHOP-AM')
  await pia.getByRole('checkbox', { name: 'Double Shift' }).check()
  await choose(pia.getByRole('group', { name: 'Double Shift' }), 'Time Pattern', 'SHOP-PM')
  expect(await findBarriers(page)).toEqual([])
  await press(page, 'SAVE & SENDMAIL')
  await page.getByText('These employees get no e-mail, because they have no e-mail address: Pia').click()
  await pia.getByRole('button', { name: 'Switch Work Day' }).waitFor()
  await press(page, 'Generate Day Off')
  await told(page, 'Day off generate success.')
  await page.getByRole('region', { name: 'Raj' }).getByRole('img', { name: 'Day Off' }).waitFor()
  // Generating days off gave one to Raj, who had no plan, and must leave Pia's double shift as it
  // was saved.
  expect(await planOf(ids[0], '2031-03-02')).toMatchObject({ ws_day_type2: 93, ws_rest_start2: '19:00:00' })

  // Changes the stored day behind the open editor, which still holds the end at 16:00. The next
  // save therefore meets a plan it has not seen.
  await admin.put(`/api/WorkSchedule/${ids[0]}/2031-03-02`, { ws_normal_end1: '15:00' })
  await pia.getByRole('checkbox', { name: 'Double Shift' }).uncheck()
  await press(page, 'SAVE')
  const isChanged = 'Someone else has changed this day in the meantime. Save again to replace it.'
  await told(page, `Pia 02/03/2031: ${isChanged}`)
  await pia.getByRole('alert').getByText('Regular: 8 a.m. - 3 p.m.').waitFor()
  expect(await findBarriers(page)).toEqual([])
  // The refused save has written nothing: the end set through the API and the second shift are
  // both still there.
  expect(await planOf(ids[0], '2031-03-02')).toMatchObject({ ws_normal_end1: '15:00:00', ws_day_type2: 93 })
  await press(page, 'SAVE')
  await told(page, 'Save successed.')
  // The second save replaces the stored day with the editor's: the end is back at 16:00 and the
  // unchecked second shift is gone.
  expect(await planOf(ids[0], '2031-03-02')).toMatchObject({ ws_normal_end1: '16:00:00', ws_day_type2: null })
  await pia.getByRole('button', { name: 'Switch Work Day' }).click()
  await press(page, 'Ok')
  await pia.getByRole('img', { name: 'Day Off' }).waitFor()
  expect(await planOf(ids[0], '2031-03-02')).toMatchObject({ ws_day_type1: 254, ws_normal_start2: null })
  expect(faults).toEqual([])
})

test('a sheet is imported with its three faulty rows named, put right by another, and a day of it opens from the listing', async () => {
  const { code, ids } = await addTeam(admin, [{ emp_firstname: 'Sam' }])
  // Puts the heading row above the given rows, so callers pass data rows alone.
  const sheetOf = (...rows: string[][]): Buffer =>
    write(utils.book_new(utils.aoa_to_sheet([['Code', 'Date', 'Name', 'Pattern'], ...rows])), { type: 'buffer' })
  const { page, faults } = await signIn('hr')
  await open(page, `${screens}/WorkScheduleImport`)
  const upload = async (buffer: Buffer) => {
    // By its key: it stands where "Upload" was just now, and so takes no quick second press.
    const button = page.getByRole('button', { name: 'Choose File' })
    // A key doesn't wait until the page can be used again.
    await button.click({ trial: true })
    // The chooser is awaited before the key is pressed, or its event could pass unheard.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button.press('Enter')])
    await chooser.setFiles({ name: 'plans.xlsx', mimeType: 'application/octet-stream', buffer })
    await press(page, 'Upload')
  }
  // Plain text with the right headings is still no workbook, so the whole file is refused.
  await upload(Buffer.from('Code,Date,Name,Pattern'))
  await told(page, 'Wrong Format Excel')
  // The first row is good, and the other three each have one fault: an unknown code, a 31
  // February, and an unknown pattern. Both day-first and year-first dates are used.
  await upload(
    sheetOf(
      [`${code}-1`, '05/01/2031', 'Sam', 'NIGHT'],
      ['NOBODY', '2031-01-06', 'Who', 'WHS'],
      [`${code}-1`, '31/02/2031', 'Sam', 'WHS'],
      [`${code}-1`, '2031-01-07', 'Sam', 'LATE'],
    ),
  )
  await page.getByText('Unknown employee').waitFor()
  // The slice drops the heading row. A date that could be read is written out, while the
  // impossible one is shown as it was typed.
  expect((await page.getByRole('row').allInnerTexts()).slice(1).map((row) => row.replace(/\s+/g, ' ').trim())).toEqual([
    'NOBODY 06 January 2031 Who WHS Unknown employee',
    `${code}-1 31/02/2031 Sam WHS The date can't be read`,
    `${code}-1 07 January 2031 Sam LATE Unknown time pattern`,
  ])
  // Faulty rows don't hold back the good one: Sam's night of 5 January is imported.
  expect(await page.getByRole('region', { name: 'IMPORTED' }).innerText()).toMatch(/IMPORTED\s+1$/)
  expect(await findBarriers(page)).toEqual([])
  // Names the same employee and day as the row already imported, now with another pattern, so it
  // has to replace that plan.
  await upload(sheetOf([`${code}-1`, '05/01/2031', 'Sam', 'WHS']))
  await page.getByText('Unknown employee').waitFor({ state: 'detached' })

  await open(page, `${screens}/WorkScheduleListing`)
  await page.getByRole('button', { name: 'Search' }).first().click()
  await choose(page, 'Employee', `${code}-1`)
  await press(page, 'SEARCH')
  await page.getByRole('row', { name: '05/01/2031' }).getByLabel('Edit').click()
  await expect.poll(() => new URL(page.url()).hash).toBe(`#${screens}/WorkSchedule/${ids[0]}/2031-01-05`)
  // The start shows which import won: the night pattern of the first sheet would begin at 22:00.
  await expect.poll(() => page.getByLabel('Normal-shift Start').inputValue()).toBe('07:30')
  expect(faults).toEqual([])
})
