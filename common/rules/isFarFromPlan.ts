import { type DayPlan, timedShifts } from './timedShifts.ts'

const near = 2 * 3_600_000

/**
 * Whether an instant lies more than two hours outside the planned times of each of some days, overtime included. Days
 * without planned times don't count; with no others nothing lies far.
 */
export function isFarFromPlan(at: number, plans: readonly DayPlan[], zone: string): boolean {
  const days = plans.map((plan) => timedShifts(plan, zone)).filter((shifts) => shifts.length)
  return (
    days.length > 0 &&
    days.every((shifts) => {
      const start = Math.min(...shifts.map(({ early, work }) => (early ?? work).start))
      const end = Math.max(...shifts.map(({ overtime, work }) => (overtime ?? work).end))
      return at < start - near || at > end + near
    })
  )
}
