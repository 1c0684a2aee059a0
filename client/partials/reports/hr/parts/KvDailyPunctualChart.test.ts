/*
 * Renders the chart to static markup and checks the escaping of names and the size of a bar.
 */
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, it } from 'vitest'
import { KvDailyPunctualChart } from './KvDailyPunctualChart.tsx'

it('draws a pixel for each minute, and names as text', () => {
  const day = '2024-03-05T00:00:00.000Z'
  const plan = { ws_employee: 1, ws_date: day, ws_day_type1: 93, ws_day_type2: 0 }
  // There is no check-out, so the bar has to end at the planned 17:00.
  const employee = {
    emp_id: 1,
    emp_code: 'A',
    emp_firstname: '<b>',
    emp_lastname: null,
    emp_nicname: null,
    emp_workpattern_day: 1,
    time_zone: '+00:00',
    WorkSchedules: [{ ...plan, ws_normal_start1: '08:00:00', ws_normal_end1: '17:00:00' }],
    TimeSheets: [{ time_checkdate: day, time_checkin: '2024-03-05T07:55:00Z' }],
  }
  const page = renderToStaticMarkup(
    createElement(KvDailyPunctualChart, { timesheets: [employee], groupBy: 'Employee' }),
  )
  expect(page).toContain('<h2>&lt;b&gt;</h2>')
  // From 07:55 to 17:00 are 545 minutes, and 55 minutes lie between 07:00 and the check-in.
  expect(page).toContain('data-event="default" style="margin-left:55px;width:545px"')
})
