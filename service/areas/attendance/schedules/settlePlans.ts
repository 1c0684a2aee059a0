import { findLeave } from '../../../../common/rules/findLeave.ts'
import { dayTypes, type Plan, shiftFields, timeFieldsOf } from '../../../../common/rules/plan.ts'
import { badRequest } from '../../../core/appError.ts'
import type { Call } from '../../../core/call.ts'
import { hasChanged } from './demandOrder.ts'
import { readApprovedLeave } from './readApprovedLeave.ts'
import { employeesOf, keyOf, planFields } from './storedPlans.ts'

/**
 * Values of `ws_pattern`. A generation renews what weeks have made, and an import also what an earlier one has; what a
 * planner has changed stays, and leave that he set outlasts requests for the same day.
 */
export const origins = { generated: 'w', byHand: 'd', leaveByHand: 'l' } as const
export type Origin = (typeof origins)[keyof typeof origins]

/** Whether a week made the day, and no import or planner. */
export const isMade = (day: Plan): boolean => day.ws_pattern === origins.generated && Boolean(day.ws_schedule)

const ranges = shiftFields.flatMap((shift) => Object.values(shift.ranges))
const noShifts = Object.fromEntries(
  shiftFields.flatMap((shift) => [shift.pattern, ...timeFieldsOf(shift)]).map((field) => [field, null]),
)
const decided = planFields.filter((field) => field !== 'ws_pattern')

/**
 * Plans as they are stored, whoever sends them. A work day under approved leave becomes leave, keeps its times and is a
 * work day again without that leave. Without an `origin` each plan keeps its own; made by hand is only what differs from
 * the day that is stored.
 */
export async function settlePlans(
  call: Call,
  plans: readonly Plan[],
  origin?: Origin,
  stored: ReadonlyMap<string, Plan> = new Map(),
): Promise<Plan[]> {
  const dates = [...new Set(plans.map((plan) => plan.ws_date))].sort()
  const leaves = await readApprovedLeave(call, employeesOf(plans), dates[0]!, dates.at(-1)!)
  return plans.map((sent) => {
    const isFree = sent.ws_day_type1 === dayTypes.dayOff || sent.ws_day_type1 === dayTypes.holiday
    const plan: Plan = { ...sent, ...(isFree && noShifts), ...(origin && { ws_pattern: origin }) }
    if (origin) check(plan)
    plan.ws_day_type2 = plan.ws_normal_start2 ? dayTypes.work : null
    const before = stored.get(keyOf(plan))
    if (origin === origins.byHand && isLeaveByHand(plan, before)) plan.ws_pattern = origins.leaveByHand
    const isAsked = plan.ws_pattern !== origins.leaveByHand && plan.ws_normal_start1
    if (plan.ws_day_type1 === dayTypes.leave && isAsked) plan.ws_day_type1 = dayTypes.work
    if (plan.ws_day_type1 === dayTypes.work && findLeave(leaves, plan)) plan.ws_day_type1 = dayTypes.leave
    if (origin === origins.byHand && before && !hasChanged(decided, plan, before)) plan.ws_pattern = before.ws_pattern
    return plan
  })
}

const isLeaveByHand = (plan: Plan, before?: Plan) =>
  plan.ws_day_type1 === dayTypes.leave &&
  (before?.ws_day_type1 !== dayTypes.leave || before.ws_pattern === origins.leaveByHand)

/**
 * A plan with some fields changed. A shift with other times loses its time pattern, unless the change names one; a
 * shift that is taken away takes its rest and overtime along.
 */
export function changePlan(stored: Plan, change: Partial<Plan>): Plan {
  const plan = { ...stored, ...change }
  for (const shift of shiftFields) {
    const [start] = shift.ranges.regular
    if (stored[start] && !plan[start]) for (const field of timeFieldsOf(shift)) plan[field] = change[field] ?? null
    const isChanged = timeFieldsOf(shift).some((field) => plan[field]?.slice(0, 5) !== stored[field]?.slice(0, 5))
    if (isChanged && !(shift.pattern in change)) plan[shift.pattern] = null
  }
  return plan
}

function check(plan: Plan) {
  if (!plan.ws_day_type1) throw badRequest('Data can not be blank.', ['ws_day_type1'])
  const half = ranges.find(([start, end]) => !plan[start] !== !plan[end])
  if (half) throw badRequest('Please enter both "from time" and "to time".', [...half])
  if (plan.ws_day_type1 === dayTypes.work && !plan.ws_normal_start1)
    throw badRequest('Regular shift cannot be blank', [...shiftFields[0].ranges.regular])
}
