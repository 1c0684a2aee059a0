import dayjs from 'dayjs'
import type { Page } from 'playwright-core'
import { beforeAll, expect, inject, test } from 'vitest'
import { addDays, showDay, todayIn } from '../../common/rules/businessDays.ts'
import type { Team } from '../../service/testing/addTeam.ts'
import { addWorkedDays } from '../../service/testing/addWorkedDays.ts'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { findBarriers } from '../findBarriers.ts'
import { open, signIn, submitSignIn, useBrowser, visit } from '../openBrowser.ts'

useBrowser()

let team: Team
beforeAll(async () => {
  team = await addWorkedDays(await callAs('hr'))
})

const reports = '/Reports/HumanResource'
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
/** The heading names people, too. */
const lineOf = (page: Page, text: string) =>
  page
    .getByRole('row')
    .filter({ has: page.getByRole('cell') })
    .filter({ hasText: text })
    .first()
const textsOf = async (page: Page, text: string) => {
  await lineOf(page, text).waitFor()
  return (await lineOf(page, text).getByRole('cell').allTextContents()).filter(Boolean).join(' ')
}

async function searchTeam(page: Page) {
  for (const [name, date] of Object.entries({ 'Date From': '04/03/2024', 'Date To': '14/03/2024' })) {
    await page.getByLabel(name).first().fill(date)
    await page.keyboard.press('Tab')
  }
  await choose(page, 'Department', team.code)
  await page.getByRole('heading', { level: 1 }).click()
  await press(page, 'SEARCH')
}

/** The rows of the table that PRINT hands the browser; a marked cell begins with its mark. */
async function printed(page: Page): Promise<string[]> {
  await page.evaluate(() => (window.print = () => undefined))
  await press(page, 'Print or export')
  await page.getByRole('menuitem', { name: 'PRINT' }).click()
  const rows = page.locator('body > div > p:text-is("Kestrova Trading") + h1 + table tr')
  await rows.first().waitFor({ state: 'attached' })
  const texts = await rows.evaluateAll((lines) =>
    lines.map((line) => [...line.children].map((cell) => cell.className + cell.textContent).join('')),
  )
  await page.evaluate(() => window.dispatchEvent(new Event('afterprint')))
  return texts
}

test('a manager in New York reads punctuality, overtime and the plan, and takes them along', async () => {
  const { page, faults } = await signIn('hr', 'desktop', undefined, 'America/New_York')
  await open(page, `${reports}/DailyPunctualityChart`)
  await searchTeam(page)
  expect(await textsOf(page, '22:05')).toContain('Noor <b>Aziz Nu Team')
  expect(await textsOf(page, '22:05')).toContain('Working 22:00 06:00 22:05 05:30 00:05 00:30 07:00')
  expect(await textsOf(page, '14:20')).toContain('14:20 17:30 00:20 00:30 03:15')
  await page.locator('#dailyPunctualityListing').evaluate((t) => {
    t.parentElement!.scrollLeft = 700
  })
  expect(await findBarriers(page)).toEqual([])
  const paper = await printed(page)
  expect([paper.length, paper.find((line) => line.includes('22:05'))]).toEqual([
    24,
    expect.stringContaining('05:30warning00:05danger00:3007:00'),
  ])

  await open(page, `${reports}/OTAnalysis`)
  await page.getByText('Approval Status').waitFor()
  await searchTeam(page)
  await lineOf(page, 'Noor').getByRole('cell').last().click()
  await lineOf(page, '2024-03-09').waitFor()
  await page.locator('canvas').waitFor()
  await choose(page, 'Approval Status', 'Denied')
  await page.getByRole('paragraph').getByText('Data not found').waitFor()

  await open(page, `${reports}/PlanningAnalysis`)
  await page.getByText('Group by').waitFor()
  await searchTeam(page)
  await lineOf(page, '61.67').waitFor()
  const saving = page.waitForEvent('download')
  await press(page, 'Print or export')
  await page.getByRole('menuitem', { name: 'SPREADSHEET' }).click()
  expect((await saving).suggestedFilename()).toMatch(/^Planning Analysis Report.*xlsx$/)
  await page.getByRole('checkbox', { name: 'Noor' }).uncheck()
  expect(await textsOf(page, 'Total Planned')).toBe('Total Planned Working Hours 0')
  expect(faults).toEqual([])
})

test('the map works on a phone with the network cut, and asks no outsider', async () => {
  const { page, context, faults } = await signIn('hr', 'phone')
  const outside: string[] = []
  await context.route(
    (url) => url.origin !== inject('url'),
    (route) => (outside.push(route.request().url()), route.abort()),
  )
  await open(page, `${reports}/Whereabouts`)
  await searchTeam(page)
  const map = page.getByRole('group', { name: 'Map' })
  const marker = map.getByRole('button', { name: '5.41413, 100.32875' })
  await Promise.all([marker.waitFor(), map.locator('canvas').waitFor()])
  // What is still on its way would ask whether to try again.
  await page.waitForLoadState('networkidle')
  await context.setOffline(true)
  await page.getByText('lost internet connection').waitFor()

  await marker.tap()
  await map.getByText('Mar 4, 2024 08:10 Noor <b>Aziz').waitFor()
  await page.getByRole('button', { name: 'Mar 6, 2024 08:00' }).tap()
  await map.getByText('500 m').waitFor()
  await press(page, 'Zoom out')
  await map.getByText('1 km').waitFor()
  await page.getByRole('checkbox', { name: 'Noor' }).uncheck()
  await marker.waitFor({ state: 'detached' })
  expect([outside, faults]).toEqual([[], []])
})

test('streets that fail leave the outlines, and their credit as text', async () => {
  const { page, context } = await signIn('hr')
  const json = { url: 'https://streets.invalid/{z}/{x}/{y}.png', credit: '<i>Street Makers' }
  await context.route('**/MapTiles', (route) => route.fulfill({ json }))
  await context.route('https://streets.invalid/**', (route) => route.abort())
  await Promise.all([page.waitForEvent('requestfailed'), open(page, `${reports}/Whereabouts`)])
  await page.getByText('<i>Street Makers').waitFor()
  await page.getByRole('group', { name: 'Map' }).locator('canvas').waitFor()
})

/** Signs in and opens a screen that has no route, at the address of the own clock history. */
async function openUnrouted(login: string, template: string, screen: string) {
  const visited = await visit('desktop', '/Login/DEMO')
  const { page, context } = visited
  await context.route('**/assets/*.js', async (route) => {
    const response = await route.fetch()
    const row = /reports\/hr\/MyTimeClockHistory(\W+)MyTimeClockHistoryCtrl/
    await route.fulfill({ response, body: (await response.text()).replace(row, `reports/${template}$1${screen}`) })
  })
  await page.reload()
  await submitSignIn(page, login)
  await page.getByText('Main Menus').waitFor()
  await open(page, `${reports}/MyTimeClockHistory`)
  return visited
}

test.each(['PunctualityChartEss', 'OTAnalysisEss'])(
  '%s shows a manager the department that she picks',
  async (name) => {
    const { page, faults } = await openUnrouted('accounts', `ess/hr/${name}`, `${name}Ctrl`)
    await page.getByLabel('Date From').first().fill(dayjs().subtract(12, 'day').format('DD/MM/YYYY'))
    await choose(page, 'Department', 'Accounts')
    if (name === 'PunctualityChartEss') await page.getByRole('checkbox', { name: 'Izzati' }).waitFor()
    await press(page, 'SEARCH')
    expect(await textsOf(page, 'Izzati')).toContain('Izzati Kamal (Zati) ')
    expect([await findBarriers(page), faults]).toEqual([[], []])
  },
)

test('the punctuality table, which no route opens, filters, totals and keeps its choice', async () => {
  const name = 'WorkScheduleDailyPunctualityChart'
  const { page, faults } = await openUnrouted('hr', `hr/${name}`, `${name}Ctrl`)
  await searchTeam(page)
  await page.getByRole('link', { name: 'Work Pattern not found' }).waitFor()
  await choose(page, 'Filter By', 'Late in')
  await press(page, 'Settings')
  for (const name of ['Regular Early', 'Regular OT', 'Double Early', 'Double Shift', 'Double OT'])
    await page.getByRole('menuitemcheckbox', { name }).click()
  await page.keyboard.press('Escape')
  expect(await page.locator('tfoot td').allTextContents()).toEqual(['', '', '15m', '14h 45m', '30m'])
  await lineOf(page, '08:10').getByRole('button').click()
  await page.getByRole('dialog').getByText('08:10 - 5.41413, 100.32875').waitFor()
  expect((await printed(page)).join()).toContain('08:10 - 5.41413, 100.32875')

  await page.reload()
  await page.getByRole('columnheader', { name: 'Regular Shift' }).waitFor()
  expect(await page.getByRole('columnheader', { name: 'Planned' }).count()).toBe(1)
  expect(faults).toEqual([])
})

test('a long report that is printed by the browser is on the paper to its last line', async () => {
  const { page, faults } = await signIn('hr')
  await open(page, `${reports}/ActualAnalysis`)
  const longAgo = addDays(todayIn('Asia/Kuala_Lumpur'), -60)
  await page.getByLabel('Date From').first().fill(showDay(longAgo))
  await page.keyboard.press('Tab')
  await choose(page, 'Department', 'Warehouse')
  await page.getByRole('heading', { level: 1 }).click()
  await press(page, 'SEARCH')
  const table = page.locator('#actualAnalysisReport')
  await table.locator('td').nth(99).waitFor({ state: 'attached' })
  const [drawn, all] = await table.evaluate((report) => {
    dispatchEvent(new Event('beforeprint'))
    return [report.querySelectorAll('tr').length, Number(report.getAttribute('aria-rowcount'))]
  })
  expect(all).toBeGreaterThan(100)
  expect(drawn).toBe(all)
  expect(faults).toEqual([])
})
