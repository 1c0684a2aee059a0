import { type DayPlan, timedShifts } from './timedShifts.ts'

const hour = 3_600_000

/**
 * Whether an instant lies more than an hour before the planned times of each of some days, or more than two after them,
 * overtime included. People stay longer more often than they come earlier, and who stays until six may type "6:00". Days
 * without planned times don't count; with no others nothing lies far.
 */
export function isFarFromPlan(at: number, plans: readonly DayPlan[], zone: string): boolean {
  const days = plans.map((plan) => timedShifts(plan, zone)).filter((shifts) => shifts.length)
  return (
    days.length > 0 &&
    days.every((shifts) => {
      const start = Math.min(...shifts.map(({ early, work }) => (early ?? work).start))
      const end = Math.max(...shifts.map(({ overtime, work }) => (overtime ?? work).end))
      return at < start - hour || at > end + 2 * hour
    })
  )
}
