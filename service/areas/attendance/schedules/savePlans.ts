import { workSchedule } from '../../../../common/dictionary/people/workSchedule.ts'
import type { Plan } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { join, name, names, sql } from '../../../database/sql.ts'
import { followPlans } from './followPlans.ts'
import { type Origin, origins, settlePlans } from './settlePlans.ts'
import { type Day, planFields, selectDays, stamped } from './storedPlans.ts'

const values = join(
  planFields.map((field) =>
    workSchedule.columns[field]!.type === 'flag' ? sql`coalesce(${name(field)}, 0)` : name(field),
  ),
)
const replaced = join(
  [...planFields, ...stamped.slice(1)].map((field) => sql`${name(field)} = excluded.${name(field)}`),
)

/**
 * Stores whole plans in the place of what their days had, each day once. The caller has checked the reach and holds
 * the days (`holdDays`), and hands those on that a planner may have left as they were.
 */
export const savePlans = (
  call: Call,
  plans: readonly Plan[],
  origin: Origin = origins.byHand,
  held?: ReadonlyMap<string, Plan>,
): Promise<void> => storePlans(call, plans, origin, held)

async function storePlans(call: Call, plans: readonly Plan[], origin?: Origin, held?: ReadonlyMap<string, Plan>) {
  if (!plans.length) return
  const settled = JSON.stringify(await settlePlans(call, plans, origin, held))
  await call.db.run(sql`insert into thp_workschedule as stored (${names([...planFields, ...stamped])})
    select ${values}, now(), now(), ${call.session.userNo}::integer, 0
    from json_populate_recordset(null::thp_workschedule, ${settled})
    on conflict (ws_employee, ws_date) do update set ${replaced},
      ws_first_add_date = case stored.ws_sys_delete_flag when ${deleted} then now() else stored.ws_first_add_date end`)
  await followPlans(call, plans)
}

const deleted = 1

/** Mark plans that are deleted only for now: since their employee has left by their date, or while he is inactive. */
export const setAside = { left: 2, inactive: 3 } as const

/** Brings plans back as they were, save for the leave that was approved since. */
export const restorePlans = (call: Call, plans: readonly Plan[]): Promise<void> => storePlans(call, plans)

/** Deletes the plans of some days, which can then be planned again. */
export async function removePlans(call: Call, days: readonly Day[], mark: number = deleted): Promise<void> {
  if (!days.length) return
  await call.db.run(sql`update thp_workschedule
    set ws_sys_delete_flag = ${mark}, ws_sys_last_mod_date = now(), ws_sys_last_mod_user = ${call.session.userNo}
    where (ws_employee, ws_date) in ${selectDays(days)}`)
  await followPlans(call, days)
}
