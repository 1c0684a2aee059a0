import { attendanceScreens } from '../../../../common/dictionary/people/screens.ts'
import type { Call } from '../../../core/call.ts'
import { raw, type Sql, sql } from '../../../database/sql.ts'
import { managedBranches } from '../schedules/reach.ts'

/** Whose clocks a screen shows. With his branches a user always reaches himself too. */
export type Reach = 'everyone' | 'branches' | 'himself'

/** Condition on a row of `thp_employee`: he is within that reach of the user. */
export function reachBy(call: Call, reach: Reach): Sql {
  if (reach === 'everyone') return raw('true')
  const isUser = sql`emp_id = ${call.session.employeeId}`
  return reach === 'himself' ? isUser : sql`(${isUser} or emp_branchid in ${managedBranches(call)})`
}

/** The two histories show only what is the user's or his device's own. */
const overseeing = attendanceScreens.filter((route) => !route.includes('TimeClockHistory'))

/** Only these show single clocks with their positions and photos; a report of plans or hours opens none. */
export const showingClocks: readonly string[] = overseeing.filter((route) => /RawTimesheet|Adjustment/.test(route))

/** The widest reach that the user holds among some screens; without them, among all that oversee attendance. */
export function widestReach({ session }: Call, screens: readonly string[] = overseeing): Reach {
  const held = screens.filter((route) => session.rights.has(route))
  if (held.some((route) => !route.endsWith('ByBranch'))) return 'everyone'
  return held.length ? 'branches' : 'himself'
}
