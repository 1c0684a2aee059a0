import type { Row } from '../core/call.ts'
import { addTeam, type Team } from './addTeam.ts'
import type { Caller } from './openTestService.ts'

const span = (field: string, times: string) => {
  const [start, end] = times.split('-')
  return { [field.replace('*', 'start')]: start, [field.replace('*', 'end')]: end }
}
const office = { ...span('ws_normal_*1', '08:00-17:00'), ...span('ws_rest_*', '12:00-13:00') }

/** Days of March 2024 on the company's walls: plan and clocks. The night is the one in which New York skips an hour. */
const days: Record<string, [Row, ...string[]]> = {
  '04': [office, '04T08:10', '04T12:05', '04T12:55', '04T17:00'],
  '05': [office, '05T07:55', '05T16:45:30'],
  '06': [
    { ...office, ...span('ws_ot_*1', '17:30-20:00'), ...span('ws_ot_rest_*', '18:00-18:20') },
    '06T08:00',
    '06T19:30',
  ],
  '07': [office, '07T08:00'],
  '08': [office],
  '09': [{ ...span('ws_normal_*1', '22:00-06:00'), ...span('ws_rest_*', '23:45-00:15') }, '09T22:05', '10T05:30'],
  '11': [
    { ...span('ws_normal_*1', '06:00-10:00'), ...span('ws_normal_*2', '14:00-18:00') },
    '11T06:00',
    '11T10:00',
    '11T14:20',
    '11T17:30',
  ],
  '12': [office],
  '13': [office, '13T13:00', '13T17:00'],
  '14': [{ ws_day_type1: 98 }],
}

export const workedDays = { dateFrom: '2024-03-04', dateTo: '2024-03-14' }

/**
 * A team whose first member was late, left early, worked overtime, forgot to clock out, was absent, worked a night and
 * a double shift, took a day and half a day of leave, and had a holiday. The second has neither plans nor clocks.
 */
export async function addWorkedDays(hr: Pick<Caller, 'get' | 'put'>): Promise<Team> {
  const team = await addTeam(hr, [{ emp_firstname: 'Noor', emp_lastname: '<b>Aziz', emp_nicname: 'Nu' }, {}])
  const [employee] = team.ids
  const put = async (path: string, record: Row) => {
    const { status, body } = await hr.put(path, record)
    if (status !== 200 || body.status === false) throw new Error(`${path}: ${JSON.stringify(body)}`)
  }
  for (const [day, [plan]] of Object.entries(days))
    await put('/api/WorkSchedule/', { ws_employee: employee, ws_date: `2024-03-${day}`, ws_day_type1: 93, ...plan })
  const period = { budget_start_date: '2024-01-01', budget_end_date: '2024-12-31' }
  await put('/api/ApprovalBudget/', { budget_emp_no: employee, budget_approval_no: 3, budget_number: 5, ...period })
  for (const [date, aprdt_time_options] of Object.entries({ '2024-03-12': null, '2024-03-13': 1 })) {
    const leave = { aprdt_objective: 3, aprdt_start_date: date, aprdt_end_date: date, aprdt_time_options }
    const data = { ...leave, aprq_emp_request: employee, aprdt_description: 'Urgent' }
    await put('/api/ApprovalRequest/Approver/Create', { data, weeks: [date, date] })
  }
  const clocktimes = Object.values(days)
    .flatMap(([, ...clocks]) => clocks)
    .map((time) => ({
      data: {
        emp_code: `${team.code}-1`,
        datetime: new Date(`2024-03-${time}+08:00`).toISOString(),
        clockfrom: 4,
        ...(time < '06' ? { latitude: 5.41413, longitude: 100.32875 } : { latitude: 2.18959, longitude: 102.25009 }),
      },
    }))
  await put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  return team
}
