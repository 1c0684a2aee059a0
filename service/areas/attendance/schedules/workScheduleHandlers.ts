/*
 * Gathers the handlers of the month, the editor and the week, and adds searching, importing from a
 * sheet and generating plans. Generating turns the period asked for into a first and a last date,
 * checks that the employees are within reach, and reports who got plans and who has no pattern.
 */
import { dateRangeLimit } from '../../../../common/actions/attendance/schedules/workSchedule.ts'
import { workSchedule } from '../../../../common/dictionary/people/workSchedule.ts'
import { addDays, daysBetween, firstOfMonth, mondayBefore, todayIn } from '../../../../common/rules/businessDays.ts'
import { employeeDisplayName } from '../../../../common/rules/employeeNames.ts'
import { badRequest } from '../../../core/appError.ts'
import { Beforehand } from '../../../core/call.ts'
import { search } from '../../../entities/read.ts'
import { workOnSheets } from '../../files/workBeside.ts'
import { editorHandlers } from './editorHandlers.ts'
import { generatePlans, type Worker } from './generatePlans.ts'
import { importPlans } from './importPlans.ts'
import { monthHandlers } from './monthHandlers.ts'
import { type Period, readMonth, readPeriod } from './periods.ts'
import { demandReach } from './reach.ts'
import type { ScheduleHandlers } from './ScheduleHandlers.ts'
import { weekHandlers } from './weekHandlers.ts'

export const workScheduleHandlers: ScheduleHandlers = {
  ...monthHandlers,
  ...editorHandlers,
  ...weekHandlers,

  searchByRole: (call, fields) => search(call, workSchedule, fields),

  async importWorkSchedule({ session }, { excel }) {
    const { bytes } = (excel ?? {}) as { bytes?: unknown }
    // A request without a file ends here too, as its `bytes` are undefined.
    if (!Buffer.isBuffer(bytes)) throw badRequest('Wrong Format Excel')
    // The sheet is read first, with the session alone; its rows then go to `importPlans` together
    // with the call. No result counts as no rows.
    return new Beforehand(
      async () => (await workOnSheets(session, 'readSheet', bytes)) ?? [],
      (call, rows) => importPlans(call, rows),
    )
  },

  async genarateWorkSchedule(call, { workSchedules: { data } }) {
    const period = findPeriod(data, todayIn(call.session.company.timeZone))
    // Only an explicit false leaves somebody out: an employee sent without the mark is generated
    // for.
    const ids = data.employees.filter(({ isChecked }) => isChecked !== false).map(({ emp_id }) => emp_id)
    await demandReach(call, ids)
    const { generated, withoutPattern, told } = await generatePlans(call, ids, ...period)
    return {
      rowAffected: generated.length,
      empGenerated: generated.map(show),
      empNoPattern: withoutPattern.map(show),
      ...told,
    }
  },
}

const show = (worker: Worker) => ({
  emp_id: worker.emp_id,
  emp_code: worker.emp_code,
  text: employeeDisplayName(worker),
})

type Asked = Parameters<ScheduleHandlers['genarateWorkSchedule']>[1]['workSchedules']['data']

/**
 * On Wednesday the 14th, '1' gives the 12th to the 18th and '2' the 19th to the 25th.
 */
function findPeriod({ periodId, year, startMonth, conditions }: Asked, today: string): Period {
  if (periodId === '1' || periodId === '2') {
    const monday = addDays(mondayBefore(today), periodId === '1' ? 0 : 7)
    return [monday, addDays(monday, 6)]
  }
  if (periodId === '3' || periodId === '4') {
    const first = readMonth(year ?? 0, startMonth ?? 0)
    // The day before the first of a later month ends the period whatever the length of its months:
    // from March, '3' runs to 30 April and '4' to 31 August.
    return [first, addDays(firstOfMonth(first, periodId === '3' ? 2 : 6), -1)]
  }
  if (periodId !== '5') throw badRequest('There is no such period.')
  const period = readPeriod([conditions.dateFrom, conditions.dateTo])
  // Only free ranges are held to this limit; six months from July are 184 days and pass.
  if (daysBetween(...period) > dateRangeLimit) throw badRequest('The period is longer than 180 days.')
  return period
}
