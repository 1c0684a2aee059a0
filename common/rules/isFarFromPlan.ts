import { type DayPlan, timedShifts } from './timedShifts.ts'

const hour = 3_600_000

/**
 * Whether an instant lies more than an hour before the planned times of each of some days, or more than two after them,
 * overtime included. People stay longer more often than they come earlier, and who stays until six may type "6:00". Days
 * without planned times don't count. With no others it lies far if somebody had been there for more than 13 hours, by the
 * `times` of his sheet.
 */
export function isFarFromPlan(
  at: number,
  plans: readonly DayPlan[],
  zone: string,
  times: readonly number[] = [],
): boolean {
  const days = plans.map((plan) => timedShifts(plan, zone)).filter((shifts) => shifts.length)
  if (!days.length) return times.some((other) => Math.abs(at - other) > 13 * hour)
  return days.every((shifts) => {
    const start = Math.min(...shifts.map(({ early, work }) => (early ?? work).start))
    const end = Math.max(...shifts.map(({ overtime, work }) => (overtime ?? work).end))
    return at < start - hour || at > end + 2 * hour
  })
}
